#pragma once

#include <string>

namespace Norvale::ZELK {

// The MD5 digest of a text, as 32 lower-case digits.
std::string md5Encrypt(const std::string& text);

// What proves the knowledge of a secret without sending it: a login's second step.
inline std::string loginDigest(const std::string& user, const std::string& realm,
                               const std::string& secret, const std::string& randomKey) {
    return md5Encrypt(md5Encrypt(user + ":" + realm + ":" + secret) + ":" + randomKey);
}

}  // namespace Norvale::ZELK
