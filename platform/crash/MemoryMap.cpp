#include "platform/crash/MemoryMap.h"

#include <elf.h>
#include <errno.h>
#include <fcntl.h>
#include <limits.h>
#include <string.h>
#include <unistd.h>

#include <charconv>
#include <string_view>

namespace crash {
namespace {

constexpr size_t kMaxRegions = 65000;  // as many as an ELF file can list
MemoryRegion regions[kMaxRegions];

// One line: "begin-end rwxp offset device inode   path".
MemoryRegion parseLine(std::string_view line) {
    MemoryRegion region{};
    const char* end = line.data() + line.size();
    const char* next = std::from_chars(line.data(), end, region.begin, 16).ptr;
    next = std::from_chars(next + 1, end, region.end, 16).ptr;
    std::string_view rest(next + 1, static_cast<size_t>(end - next - 1));
    if (rest[0] == 'r') region.access |= PF_R;
    if (rest[1] == 'w') region.access |= PF_W;
    if (rest[2] == 'x') region.access |= PF_X;

    size_t pathBegin = rest.find_first_of("/[");
    std::string_view path = pathBegin == rest.npos ? "" : rest.substr(pathBegin);
    bool device = path.starts_with("/dev/") && !path.starts_with("/dev/shm/") &&
                  !path.starts_with("/dev/zero");
    bool systems = path.starts_with("[v");  // [vdso] and its data are the system's pages
    region.anonymous = !path.starts_with('/') && !systems;
    region.content = (region.access & PF_R) && !device;
    return region;
}

}  // namespace

std::span<const MemoryRegion> readMemoryMap() {
    static char buffer[PATH_MAX + 16384];
    int file = open("/proc/self/maps", O_RDONLY | O_CLOEXEC);
    if (file < 0) return {};
    size_t count = 0;
    size_t kept = 0;  // the begin of a line that is still incomplete
    for (;;) {
        ssize_t got = read(file, buffer + kept, sizeof buffer - kept);
        if (got < 0 && errno == EINTR) continue;
        if (got <= 0) break;
        std::string_view text(buffer, kept + static_cast<size_t>(got));
        for (size_t end; (end = text.find('\n')) != text.npos; text.remove_prefix(end + 1))
            if (count < kMaxRegions) regions[count++] = parseLine(text.substr(0, end));
        kept = text.size();
        memmove(buffer, text.data(), kept);
    }
    close(file);
    return {regions, count};
}

}  // namespace crash
