#pragma once

#include "storage/client/ClassLog.h"

#define FS_LOG(level, code, text, ...) \
    CLASS_LOG(level, code, "CZFileSystemInternal:", text __VA_OPT__(, ) __VA_ARGS__)
