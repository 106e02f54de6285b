#pragma once

#include "storage/client/ClassLog.h"

#define MGR_LOG(level, code, text, ...) \
    CLASS_LOG(level, code, "CSmallFileContainerMgr::", text __VA_OPT__(, ) __VA_ARGS__)
