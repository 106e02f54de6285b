#pragma once

#include "storage/protocol/runtime/Log.h"

// A log line of a collection stream, with m_mutex held.
#define STREAM_LOG(level, code, text, ...)                                                         \
    ::Norvale::ZELK::zelkLog##level("#%d,%s::%s %d, %p:fileId(%lu):state(%d)]" text "\n", code,    \
                                    m_logName, __func__, __LINE__, static_cast<const void*>(this), \
                                    m_info.ObjectCollectionId, m_state __VA_OPT__(, ) __VA_ARGS__)
