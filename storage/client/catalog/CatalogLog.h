#pragma once

#include "storage/client/ClassLog.h"

#define CATALOG_LOG(level, code, text, ...) \
    CLASS_LOG(level, code, "CCatalogClient::", text __VA_OPT__(, ) __VA_ARGS__)
