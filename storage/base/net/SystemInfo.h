#pragma once

#include <unistd.h>

namespace Norvale::NetFramework {

struct CSystemInfo {
    static int GetCpuNum() { return static_cast<int>(sysconf(_SC_NPROCESSORS_ONLN)); }
};

}  // namespace Norvale::NetFramework
