#include "storage/client/session/LoginDigest.h"

#include "platform/infra/Md5.h"

namespace Norvale::ZELK {

std::string md5Encrypt(const std::string& text) {
    Utils::CMd5 md5;
    md5.init();
    md5.update(reinterpret_cast<const uint8_t*>(text.data()), text.size());
    std::string digits(32, '0');
    md5.hex(digits.data());
    return digits;
}

}  // namespace Norvale::ZELK
