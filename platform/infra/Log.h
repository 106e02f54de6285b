#pragma once

#include <unistd.h>

#include "platform/infra/Function.h"

// The printing path of the base runtime and the reactor. A piece of text that begins a line gets
// time, library and level in front; a line may be built from several calls, the last of which
// ends with "\n". Pieces go to the printer (standard output unless one is set), then to the
// hooks. LogC.h has the same functions for C callers.
namespace Norvale::Infra {

enum LogLevel {
    logLevelFatal = 1,
    logLevelError = 2,
    logLevelWarn = 3,
    logLevelInfo = 4,
    logLevelTrace = 5,
    logLevelDebug = 6,
};

// What the front of a line leaves out. Aligned so that it is loaded and stored in one piece.
struct alignas(4) PrintOptions {
    bool noTimeStamp = false;
    bool noColor = false;
    bool noLibName = false;
    bool noLevelTag = false;
};

using LogPrinter = TFunction1<void, const char*>;
using LogHook = TFunction1<bool, const char*>;  // the result is ignored

// Each returns the length of the formatted piece, 0 when its level is not printed. Pieces are
// cut to 8190 characters.
[[gnu::format(printf, 1, 2)]] int logFatal(const char* format, ...);
[[gnu::format(printf, 1, 2)]] int logError(const char* format, ...);
[[gnu::format(printf, 1, 2)]] int logWarn(const char* format, ...);
[[gnu::format(printf, 1, 2)]] int logInfo(const char* format, ...);
[[gnu::format(printf, 1, 2)]] int logTrace(const char* format, ...);
[[gnu::format(printf, 1, 2)]] int logDebug(const char* format, ...);
[[gnu::format(printf, 3, 4)]] int logLibName(int level, const char* library, const char* format,
                                             ...);

// Prints the bytes at trace level, 16 to a row.
void dumpHex(const void* bytes, unsigned long length);

// The highest level that is printed; warn at first.
void setPrintLogLevel(int level);
bool isLevelPrinted(int level);
void setPrintOptions(PrintOptions options);

// A printer or hook may log itself. A thread that prints right now may call a replaced or
// detached one once more.
int setLogPrinter(const LogPrinter& printer);  // empty: standard output
bool attachPrint(const LogHook& hook);         // false when it is attached already
bool detachPrint(const LogHook& hook);

}  // namespace Norvale::Infra

// A line of a library ("libInfra", "NetFramework") with its place in the source and the thread;
// LOG_OBJECT, for member functions, adds the object. The arguments are evaluated only when the
// level is printed.
#define LOG_OBJECT(level, library, format, ...)                                                  \
    (::Norvale::Infra::isLevelPrinted(level)                                                     \
         ? ::Norvale::Infra::logLibName(level, library, "[%s:%d] this:%p tid:%d, " format,       \
                                        __FILE_NAME__, __LINE__, static_cast<const void*>(this), \
                                        static_cast<int>(gettid()) __VA_OPT__(, ) __VA_ARGS__)   \
         : 0)
#define LOG_STATIC(level, library, format, ...)                                                   \
    (::Norvale::Infra::isLevelPrinted(level)                                                      \
         ? ::Norvale::Infra::logLibName(level, library, "[%s:%d] tid:%d, " format, __FILE_NAME__, \
                                        __LINE__,                                                 \
                                        static_cast<int>(gettid()) __VA_OPT__(, ) __VA_ARGS__)    \
         : 0)
