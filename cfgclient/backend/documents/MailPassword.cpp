#include "cfgclient/backend/documents/MailPassword.h"

#include <cstdio>
#include <cstdlib>

namespace zunp_client {
namespace {

// Whoever reads Mail.xml needs the same two numbers. A byte and an offset stay below 10000.
constexpr size_t kAddend = 17;
constexpr size_t kModulus = 1009;

int offset(size_t position) {
    return static_cast<int>((position * position + kAddend) % kModulus);
}

}  // namespace

std::string ScrambleMailPassword(std::string_view password) {
    std::string result;
    for (size_t i = 0; i < password.size(); ++i) {
        char digits[16];
        snprintf(digits, sizeof digits, "%04d",
                 static_cast<unsigned char>(password[i]) + offset(i));
        result += digits;
    }
    return result;
}

std::string UnscrambleMailPassword(std::string_view scrambled) {
    std::string result;
    for (size_t i = 0; i * 4 < scrambled.size(); ++i) {
        std::string digits(scrambled.substr(i * 4, 4));
        result += static_cast<char>(atoi(digits.c_str()) - offset(i));
    }
    return result;
}

}  // namespace zunp_client
