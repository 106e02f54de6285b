#pragma once

#include <new>

#include "media/avpack/include/AvpackComponents.h"
#include "platform/infra/LastError.h"

// What both components do alike.
namespace Norvale::Avpack {

using CAvpackDataImpl = Component::CComponentData;

inline bool fail(int code) {
    Infra::setLastError(code);
    return false;
}

// Whether a writer's operations succeed, each of which gives an SG_ERR_TYPE.
template <class Call>
bool succeeds(Call call) {
    try {
        return call() == SG_ERR_NOERR;
    } catch (const std::bad_alloc&) {
        return false;
    }
}

inline Infra::CVersion componentVersion() {
    return {"Application", 1, 0, 0, "$Rev: 23572 $", "Nov  6 2015"};
}

}  // namespace Norvale::Avpack
