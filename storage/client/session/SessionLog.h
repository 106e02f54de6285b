#pragma once

#include "storage/protocol/runtime/Log.h"

// A log line of a session, in the name of its client.
#define SESSION_LOG(level, code, text, ...)                                                      \
    ::Norvale::ZELK::zelkLog##level("#%d,%s::%s %d, " text "\n", code, m_texts.client, __func__, \
                                    __LINE__ __VA_OPT__(, ) __VA_ARGS__)
