#include "platform/infra/FileSystem.h"

#include <cstring>

#include "platform/infra/FileDefaultOpt.h"

namespace Norvale::Infra {
namespace {

struct Route {
    char prefix[256];  // empty: free
    IFileSystem* fileSystem;
};
constinit Route fsOpt[31] = {};

}  // namespace

long IFileSystem::writev(int, const io_vec*, int) {
    return 0;
}

int IFileSystem::fseek64(void*, int64_t, int) {
    return -1;
}

int64_t IFileSystem::ftell64(void*) {
    return -1;
}

void hookFileSystem(const char* prefix, IFileSystem* fileSystem) {
    for (Route& route : fsOpt) {
        if (fileSystem && !route.prefix[0]) {
            std::strncpy(route.prefix, prefix, sizeof route.prefix - 1);
            route.fileSystem = fileSystem;
            return;
        }
        if (!fileSystem && route.prefix[0] && !std::strncmp(route.prefix, prefix, 256)) {
            route = {};
            return;
        }
    }
}

IFileSystem* findFileSystem(const char* path) {
    for (const Route& route : fsOpt)
        if (route.prefix[0] && !std::strncmp(path, route.prefix, std::strlen(route.prefix)))
            return route.fileSystem;
    return FileDefaultOpt::instance();
}

}  // namespace Norvale::Infra
