#pragma once

#include "platform/infra/Log.h"

// The reactor's log lines; the STATIC forms are for functions without an object.
#define NET_ERROR(format, ...) \
    LOG_OBJECT(::Norvale::Infra::logLevelError, "NetFramework", format "\n", ##__VA_ARGS__)
#define NET_STATIC_ERROR(format, ...) \
    LOG_STATIC(::Norvale::Infra::logLevelError, "NetFramework", format "\n", ##__VA_ARGS__)
#define NET_STATIC_WARN(format, ...) \
    LOG_STATIC(::Norvale::Infra::logLevelWarn, "NetFramework", format "\n", ##__VA_ARGS__)
