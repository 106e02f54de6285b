#include "storage/protocol/runtime/Log.h"

#include <cstdarg>
#include <cstdio>

#include "storage/base/infra/Log.h"

namespace Norvale::ZELK {
namespace {

// Formats the line and hands it to the base runtime's log, as text that is not formatted again.
int forward(Infra::LogLevel level, int (*log)(const char*, ...), const char* format, va_list args) {
    if (!Infra::isLevelPrinted(level)) return 0;
    char line[8192];
    vsnprintf(line, sizeof line, format, args);
    return log("%s", line);
}

}  // namespace

#define LEVEL_FUNCTION(name, level, log)                \
    int name(const char* format, ...) {                 \
        va_list args;                                   \
        va_start(args, format);                         \
        int length = forward(level, log, format, args); \
        va_end(args);                                   \
        return length;                                  \
    }

LEVEL_FUNCTION(zelkLogFatal, Infra::logLevelFatal, Infra::logFatal)
LEVEL_FUNCTION(zelkLogError, Infra::logLevelError, Infra::logError)
LEVEL_FUNCTION(zelkLogWarn, Infra::logLevelWarn, Infra::logWarn)
LEVEL_FUNCTION(zelkLogInfo, Infra::logLevelInfo, Infra::logInfo)
LEVEL_FUNCTION(zelkLogTrace, Infra::logLevelTrace, Infra::logTrace)
LEVEL_FUNCTION(zelkLogDebug, Infra::logLevelDebug, Infra::logDebug)

void setZelkPrintLogLevel(int level) {
    Infra::setPrintLogLevel(level);
}

}  // namespace Norvale::ZELK
