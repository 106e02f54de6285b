#pragma once

#include "storage/protocol/runtime/Log.h"

#define MANAGER_LOG(level, code, text, ...)                                                       \
    ::Norvale::ZELK::zelkLog##level("#%d,CObjectManager::%s %d, %p:fileId(%lu)]" text "\n", code, \
                                    __func__, __LINE__, static_cast<const void*>(this),           \
                                    m_collection.ObjectCollectionId __VA_OPT__(, ) __VA_ARGS__)
