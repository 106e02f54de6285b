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
        if (!data || size <= 0) return nullptr;
        std::unique_ptr<uint8_t[]> copy(new (std::nothrow) uint8_t[static_cast<size_t>(size)]);
        if (!copy) return nullptr;
        std::memcpy(copy.get(), data, static_cast<size_t>(size));
        return m_listBuffer.emplace_back(std::move(copy)).get();
    }
    void Clear() { m_listBuffer.clear(); }

  private:
    std::vector<std::unique_ptr<uint8_t[]>> m_listBuffer;
};

}  // namespace Norvale::Media
