#pragma once

/* The log of Log.h for C callers. */
#ifdef __cplusplus
extern "C" {
#endif

int logFatal(const char* format, ...) __attribute__((format(printf, 1, 2)));
int logError(const char* format, ...) __attribute__((format(printf, 1, 2)));
int logWarn(const char* format, ...) __attribute__((format(printf, 1, 2)));
int logInfo(const char* format, ...) __attribute__((format(printf, 1, 2)));
int logTrace(const char* format, ...) __attribute__((format(printf, 1, 2)));
int logDebug(const char* format, ...) __attribute__((format(printf, 1, 2)));
int logLibName(int level, const char* library, const char* format, ...)
    __attribute__((format(printf, 3, 4)));
void DumpHex(const void* bytes, unsigned long length);

#ifdef __cplusplus
}
#endif
