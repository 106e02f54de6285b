#pragma once

#include <string>

#include "platform/infra/Md5.h"

// What a login must send to show that it knows the secret.
inline std::string proof(const std::string& user, const std::string& realm,
                         const std::string& secret, const std::string& randomKey) {
    auto digest = [](const std::string& text) {
        Norvale::Utils::CMd5 md5;
        md5.update(reinterpret_cast<const uint8_t*>(text.data()), text.size());
        std::string digits(32, 0);
        md5.hex(digits.data());
        return digits;
    };
    return digest(digest(user + ":" + realm + ":" + secret) + ":" + randomKey);
}
