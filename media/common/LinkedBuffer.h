#pragma once

#include <cstdint>
#include <cstring>
#include <memory>
#include <new>
#include <vector>

namespace Norvale::Media {

// Owned copies of frames that were handed out; all live until Clear.
class LinkedBuffer {
  public:
    // The copy; null for no data or when memory runs out.
    uint8_t* InsertBuffer(const void* data, int size) {
        uint8_t* copy = data ? InsertRoom(size) : nullptr;
        if (copy) std::memcpy(copy, data, static_cast<size_t>(size));
        return copy;
    }
    // Room for a frame that the caller writes; null as above.
    uint8_t* InsertRoom(int size) {
        if (size <= 0) return nullptr;
        std::unique_ptr<uint8_t[]> room(new (std::nothrow) uint8_t[static_cast<size_t>(size)]);
        return room ? m_listBuffer.emplace_back(std::move(room)).get() : nullptr;
    }
    void Clear() { m_listBuffer.clear(); }

  private:
    std::vector<std::unique_ptr<uint8_t[]>> m_listBuffer;
};

}  // namespace Norvale::Media
