// Stands in for the storage cluster's C interface: one file "bucket/file" of 10,000 bytes, which
// comes in small pieces and now and then not at once.
#include <algorithm>
#include <cstdint>
#include <cstring>

namespace {
struct Config {
    const char* address;
    uint32_t port;
    const char* userName;
    const char* password;
    uint8_t reserved[120];
};
constexpr int64_t kSize = 10'000;
int g_system, g_file, g_calls;
int64_t g_position;
}  // namespace

#define ZELK_API extern "C" __attribute__((visibility("default")))

ZELK_API void* zelkCreate(Config* config) {
    bool known = !std::strcmp(config->address, "10.0.0.1") && config->port == 9000 &&
                 !std::strcmp(config->userName, "admin") && !std::strcmp(config->password, "a:b@c");
    return known ? &g_system : nullptr;
}
ZELK_API int zelkClose(void*) {
    return 1;
}
ZELK_API void* zelkOpenFile(void*, const char* name, int mode) {
    g_position = 0;
    return mode == 1 && !std::strcmp(name, "bucket/file") ? &g_file : nullptr;
}
ZELK_API int zelkRead(void*, char* buffer, uint32_t length) {
    if (g_position == kSize) return -2;
    if (++g_calls % 5 == 0) return 0;
    int got = static_cast<int>(std::min<int64_t>({length, 999, kSize - g_position}));
    for (int i = 0; i < got; ++i) buffer[i] = static_cast<char>(g_position++);
    return got;
}
ZELK_API int zelkSeek(void*, int64_t offset, int from) {
    g_position = offset + (from == 0 ? 0 : from == 1 ? g_position : kSize);
    return 1;
}
ZELK_API int64_t zelkTell(void*) {
    return g_position;
}
ZELK_API int zelkCloseFile(void*) {
    return 1;
}
ZELK_API int isZELKHandleValid(void* system) {
    return system == &g_system;
}
ZELK_API int isZELKFileHandleValid(void* file) {
    return file == &g_file;
}
