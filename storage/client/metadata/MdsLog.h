#pragma once

#include "storage/client/ClassLog.h"

#define MDS_LOG(level, code, text, ...) \
    CLASS_LOG(level, code, "CMDSClient::", text __VA_OPT__(, ) __VA_ARGS__)
