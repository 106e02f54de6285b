#pragma once

#include <algorithm>
#include <climits>
#include <cstddef>
#include <cstdint>
#include <span>

#include "media/avpack/include/sg_api.h"

namespace Norvale::Avpack {

// Where a writer lays out one piece of output: storage from the creator's allocation hooks. It
// grows when a frame needs more, and each block goes back with the size it was taken with.
class WorkBuffer {
  public:
    // Takes the room for common frames at once, so that only larger ones cost time later.
    WorkBuffer(SGMalloc_t take, SGFree_t giveBack, uint64_t size = 0)
        : m_take(take), m_giveBack(giveBack) {
        room(size);
    }
    ~WorkBuffer() {
        if (m_data) m_giveBack(m_data, m_size);
    }
    WorkBuffer(const WorkBuffer&) = delete;
    WorkBuffer& operator=(const WorkBuffer&) = delete;

    // At least `size` bytes, what they held before being lost; null when they cannot be had.
    uint8_t* room(uint64_t size) {
        if (size <= static_cast<uint64_t>(m_size)) return m_data;
        if (size > INT_MAX) return nullptr;
        auto* fresh = static_cast<uint8_t*>(m_take(static_cast<int>(size)));
        if (!fresh) return nullptr;
        if (m_data) m_giveBack(m_data, m_size);
        m_data = fresh;
        m_size = static_cast<int>(size);
        return m_data;
    }

    // Lays a frame out by write(room), which gives an SG_ERR_TYPE; for as long as that says that
    // the frame can't be held, it gets more room. Refuses frames that are longer than readers take.
    template <class Write>
    int layOut(uint64_t frameSize, Write write) {
        constexpr uint64_t kLongestFrame = 20 << 20;
        if (frameSize > kLongestFrame) return SG_ERR_MEMORY_OUT;
        // The usual overhead is a few hundredths; tiny packets can have many times their payload.
        uint64_t size = std::max<uint64_t>(1 << 20, frameSize + frameSize / 8);
        for (const uint64_t most = 8 * size; size <= most; size *= 2) {
            if (!room(size)) break;
            const int error = write(std::span(m_data, this->size()));
            if (error != SG_ERR_MEMORY_OUT) return error;
        }
        return SG_ERR_MEMORY_OUT;
    }

    uint8_t* data() const { return m_data; }
    size_t size() const { return static_cast<size_t>(m_size); }

  private:
    const SGMalloc_t m_take;
    const SGFree_t m_giveBack;
    uint8_t* m_data = nullptr;
    int m_size = 0;
};

}  // namespace Norvale::Avpack
