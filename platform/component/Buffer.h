#pragma once

#include <cstddef>
#include <cstdint>
#include <new>
#include <vector>

namespace Norvale::Memory {

// Bytes that are collected until somebody takes them all.
class CBuffer {
  public:
    uint8_t* getBuffer() { return m_bytes.data(); }
    size_t size() const { return m_bytes.size(); }

    // Appends; false, with nothing added, when memory runs out.
    bool putBuffer(const void* bytes, size_t count) {
        auto* from = static_cast<const uint8_t*>(bytes);
        try {
            m_bytes.insert(m_bytes.end(), from, from + count);
            return true;
        } catch (const std::bad_alloc&) {
            return false;
        }
    }

    // Cuts the bytes or adds zeros; false when memory runs out.
    bool resize(size_t size) {
        try {
            m_bytes.resize(size);
            return true;
        } catch (const std::bad_alloc&) {
            return false;
        }
    }

    // Empties it; the storage stays.
    void reset() { m_bytes.clear(); }

  private:
    std::vector<uint8_t> m_bytes;
};

}  // namespace Norvale::Memory
