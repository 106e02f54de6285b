#include "storage/protocol/runtime/PathUtil.h"

#include <sys/stat.h>

#include <cstdio>

namespace Norvale::ZELK {

std::string strings::remove(const std::string& text, const std::string& part, Mode mode) {
    if (mode == Prefix) return text.starts_with(part) ? text.substr(part.size()) : text;
    if (mode == Suffix)
        return text.ends_with(part) ? text.substr(0, text.size() - part.size()) : text;
    std::string rest = text;
    for (size_t at; (at = rest.find(part)) != std::string::npos;) rest.erase(at, part.size());
    return rest;
}

std::string path::join(const std::string& a, const std::string& b) {
    return strings::remove(a, "/", strings::Suffix) + "/" +
           strings::remove(b, "/", strings::Prefix);
}

static bool isDir(const std::string& path) {
    struct stat status;
    return stat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

int path::mkDir(const std::string& path) {
    const std::string whole = path + "/";
    for (size_t end = whole.find_first_not_of("/."); end != std::string::npos; end++) {
        end = whole.find('/', end);
        if (end == std::string::npos) break;
        const std::string above = whole.substr(0, end);
        // Another process may make it at the same time.
        if (!isDir(above) && mkdir(above.c_str(), 0755) != 0 && !isDir(above)) {
            fprintf(stderr, "make dir %s error\r\n", above.c_str());
            return -1;
        }
    }
    return 0;
}

}  // namespace Norvale::ZELK
