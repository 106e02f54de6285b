#pragma once

#include <cstdint>

#include "media/common/Checks.h"

namespace Norvale::Avsplit {

// The check values that frame heads carry, over `length` bytes.
struct CSPVerify {
    static uint32_t GetCRC32(const void* data, int length) {
        return Media::crc32(bytes(data, length));
    }
    static uint32_t GetSum32(const void* data, int length) {
        return Media::sum32(bytes(data, length));
    }
    static uint8_t GetSum8(const void* data, int length) {
        return Media::sum8(bytes(data, length));
    }
    static uint32_t GetXor32(const void* data, int length) {
        return Media::xor8(bytes(data, length));
    }

  private:
    static std::span<const uint8_t> bytes(const void* data, int length) {
        if (!data || length <= 0) return {};
        return {static_cast<const uint8_t*>(data), static_cast<size_t>(length)};
    }
};

}  // namespace Norvale::Avsplit
