#include "media/avsplit/io/System.h"

#include <dlfcn.h>

namespace Norvale::Avsplit {

std::string CSPSystem::GetModulePath() {
    Dl_info self{};
    if (!dladdr(reinterpret_cast<void*>(&CSPSystem::GetModulePath), &self) || !self.dli_fname)
        return "./";
    std::string path = self.dli_fname;
    size_t slash = path.find_last_of("/\\");
    return slash == std::string::npos ? "./" : path.substr(0, slash + 1);
}

void* CSPSystem::Load(const char* name) {
    return dlopen((GetModulePath() + name).c_str(), RTLD_LAZY);
}

void* CSPSystem::GetProcAddress(void* library, const char* name) {
    return dlsym(library, name);
}

}  // namespace Norvale::Avsplit
