#include "platform/infra/LogC.h"

#include "platform/infra/Log.h"
#include "platform/infra/LogLine.h"

using namespace Norvale;

int logFatal(const char* format, ...) {
    PRINT_PIECE(Infra::logLevelFatal, nullptr);
}
int logError(const char* format, ...) {
    PRINT_PIECE(Infra::logLevelError, nullptr);
}
int logWarn(const char* format, ...) {
    PRINT_PIECE(Infra::logLevelWarn, nullptr);
}
int logInfo(const char* format, ...) {
    PRINT_PIECE(Infra::logLevelInfo, nullptr);
}
int logTrace(const char* format, ...) {
    PRINT_PIECE(Infra::logLevelTrace, nullptr);
}
int logDebug(const char* format, ...) {
    PRINT_PIECE(Infra::logLevelDebug, nullptr);
}

int logLibName(int level, const char* library, const char* format, ...) {
    PRINT_PIECE(level, library);
}

void DumpHex(const void* bytes, unsigned long length) {
    Infra::dumpHex(bytes, length);
}
