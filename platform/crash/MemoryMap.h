#pragma once

#include <stdint.h>

#include <span>

namespace crash {

// A stretch of the process's memory.
struct MemoryRegion {
    uint64_t begin;
    uint64_t end;
    uint32_t access;  // PF_R, PF_W, PF_X
    bool content;     // worth storing: readable, and no device's
    bool anonymous;   // pages never touched hold zeros
};

// The memory as it is now, in order of addresses. Nothing is allocated: the list is valid
// until the next call. Empty when it can't be read.
std::span<const MemoryRegion> readMemoryMap();

}  // namespace crash
