#pragma once

#include "storage/protocol/runtime/Log.h"

// A log line of an object, which tells whose it is. Needs the object's lock.
#define OBJECT_LOG(level, code, text, ...)                                                    \
    ::Norvale::ZELK::zelkLog##level("#%d,CObject::%s %d, %p:fileId(%lu):state(%d)" text "\n", \
                                    code, __func__, __LINE__, static_cast<void*>(this),       \
                                    m_located_obj.fileId, int{m_state} __VA_OPT__(, ) __VA_ARGS__)
