#pragma once

#include "platform/infra/Log.h"
#include "storage/protocol/runtime/Log.h"

// A line of the storage log in the form that all classes of the client share:
//     CLASS_LOG(Warn, -10003, "CMDSClient::", "state %d is not connected", state);
// writes "#-10003,CMDSClient::function line, state 3 is not connected". The code is 0 for none.
// The arguments are evaluated only when the level is printed.
#define CLASS_LOG(level, code, owner, text, ...)                                             \
    (::Norvale::ZELK::isZelkLogPrinted(::Norvale::Infra::logLevel##level)                    \
         ? ::Norvale::ZELK::zelkLog##level("#%d," owner "%s %d, " text "\n", code, __func__, \
                                           __LINE__ __VA_OPT__(, ) __VA_ARGS__)              \
         : 0)
