#include "storage/protocol/runtime/Log.h"

#include <atomic>
#include <cstdarg>
#include <cstdio>

#include "platform/infra/KeepErrno.h"
#include "platform/infra/Log.h"
#include "storage/protocol/runtime/LineStamp.h"
#include "storage/protocol/runtime/LogWriter.h"

namespace Norvale::ZELK {
namespace {

struct Level {
    int number;  // printed when the print level is at least this
    const char* word;
    const char* colour;  // escape of a terminal
    int (*infraLog)(const char*, ...);
};

constinit std::atomic<int> s_printLevel{Infra::logLevelInfo};
// The last text ended its line; the next one begins a new line, with time and level in front.
constinit std::atomic<bool> s_lineComplete{true};

int print(const Level& level, const char* format, va_list args) {
    const Infra::KeepErrno keep;  // callers log a failed call and then act on its error number
    constexpr size_t kLineSize = 8192;
    char line[kLineSize];
    CLog& log = *CLog::instance();
    if (!isZelkLogPrinted(level.number)) return 0;
    if (log.getUseInfroLog()) {
        vsnprintf(line, kLineSize, format, args);
        return level.infraLog("%s", line);
    }

    const bool isShown = log.isOnStdout();
    size_t length = 0;
    if (s_lineComplete.load(std::memory_order_relaxed)) {
        if (isShown) fputs(level.colour, stdout);
        length = snprintf(line, kLineSize, "%s|%s", currentLineStamp().time, level.word);
    }
    const int textLength = vsnprintf(line + length, kLineSize - length, format, args);
    if (textLength < 0) line[length] = '\0';  // the text cannot be expressed in this locale
    length += textLength < 0 ? 0 : textLength;
    log.logMessage(line);

    const bool complete = length >= kLineSize || (length > 0 && line[length - 1] == '\n');
    s_lineComplete.store(complete, std::memory_order_relaxed);
    if (complete && isShown) fputs("\033[0m", stdout);
    return static_cast<int>(length);
}

}  // namespace

#define LEVEL_FUNCTION(name, ...)                              \
    int name(const char* format, ...) {                        \
        va_list args;                                          \
        va_start(args, format);                                \
        const int length = print({__VA_ARGS__}, format, args); \
        va_end(args);                                          \
        return length;                                         \
    }

LEVEL_FUNCTION(zelkLogFatal, Infra::logLevelFatal, "fatal ", "\033[35;40m", Infra::logFatal)
LEVEL_FUNCTION(zelkLogError, Infra::logLevelError, "error ", "\033[31;40m", Infra::logError)
LEVEL_FUNCTION(zelkLogWarn, Infra::logLevelWarn, "warn  ", "\033[33;40m", Infra::logWarn)
LEVEL_FUNCTION(zelkLogInfo, Infra::logLevelInfo, "info  ", "\033[32;40m", Infra::logInfo)
LEVEL_FUNCTION(zelkLogTrace, Infra::logLevelTrace, "trace ", "\033[37;40m", Infra::logTrace)
LEVEL_FUNCTION(zelkLogDebug, Infra::logLevelDebug, "debug ", "\033[36;40m", Infra::logDebug)

bool isZelkLogPrinted(int level) {
    if (CLog::instance()->getUseInfroLog()) return Infra::isLevelPrinted(level);
    return s_printLevel.load(std::memory_order_relaxed) >= level;
}

void setZelkPrintLogLevel(int level) {
    s_printLevel = level;
    if (CLog::instance()->getUseInfroLog()) Infra::setPrintLogLevel(level);
}

}  // namespace Norvale::ZELK
