#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

namespace Norvale::Memory {

// Room that a caller provides for output. Its capacity never changes; size tells how much of it
// the last writer used.
class CPacket {
  public:
    CPacket() = default;
    explicit CPacket(size_t capacity)
        : m_storage(capacity ? new uint8_t[capacity] : nullptr), m_capacity(capacity) {}

    uint8_t* getBuffer() { return m_storage.get(); }
    size_t capacity() const { return m_capacity; }
    size_t size() const { return m_size; }

    // At most the capacity.
    void resize(size_t size) { m_size = size < m_capacity ? size : m_capacity; }

    // False for a packet without storage.
    bool valid() const { return m_storage != nullptr; }

  private:
    std::unique_ptr<uint8_t[]> m_storage;
    size_t m_capacity = 0;
    size_t m_size = 0;
};

}  // namespace Norvale::Memory
