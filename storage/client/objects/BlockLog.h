#pragma once

#include "storage/protocol/runtime/Log.h"

// A log line of a block, which tells whose it is. Needs the block's lock.
#define BLOCK_LOG(level, code, text, ...)                                                     \
    ::Norvale::ZELK::zelkLog##level(                                                          \
        "#%d,CBlock::%s %d, %p:fileId(%lu):ip(%s):port(%d):id(%d):state(%d)" text "\n", code, \
        __func__, __LINE__, static_cast<void*>(this), m_place.index.fileId,                   \
        m_place.dataNode.addr.c_str(), m_place.dataNode.port, m_place.id,                     \
        int{m_state} __VA_OPT__(, ) __VA_ARGS__)
