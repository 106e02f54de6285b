#pragma once

#include <string>

namespace Norvale::Avsplit {

// This library's own place in the process, and what is loaded from beside it.
class CSPSystem {
  public:
    static void SetModuleHandle(void* handle) { s_hModule = handle; }
    static void* GetModuleHandle() { return s_hModule; }

    // The folder this library was loaded from, with its last "/"; "./" when that isn't known.
    static std::string GetModulePath();
    // Loads a library from that folder, for the rest of the process; null on failure.
    static void* Load(const char* name);
    static void* GetProcAddress(void* library, const char* name);

  private:
    static inline void* s_hModule = nullptr;  // given by the host
};

}  // namespace Norvale::Avsplit
