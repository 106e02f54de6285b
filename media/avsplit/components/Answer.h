#pragma once

#include <climits>
#include <string_view>

#include "media/avsplit/components/ParamsAdapter.h"
#include "platform/infra/LastError.h"

// What both components do alike.
namespace Norvale::Avsplit {

// An operation's answer for an SP_RESULT code, which also becomes the thread's last error.
inline bool answer(int code) {
    Infra::setLastError(CParamsAdapter::TransErrorID(code));
    return CParamsAdapter::TransRetVal(code);
}

inline Infra::CVersion componentVersion() {
    return {"Application", 1, 0, 0, "$Rev: 23572 $", __DATE__};
}

// Extra information that nobody knows is taken without effect.
template <class Parser>
bool forwardKey(Parser& parser, const char* type, const void* data, unsigned length) {
    constexpr unsigned kAes = 1;
    if (!type || !data || length > INT_MAX) return answer(SP_ERROR_PARAMETER);
    if (std::string_view(type) != "encryptkey_aes") return true;
    return answer(
        parser.SetExtInfo(kAes, static_cast<const unsigned char*>(data), static_cast<int>(length)));
}

}  // namespace Norvale::Avsplit
