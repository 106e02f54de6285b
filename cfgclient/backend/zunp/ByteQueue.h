#pragma once

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <memory>

namespace opt_net {

// Bytes that are added at the end and dropped from the front. New bytes are not cleared, and
// dropping moves nothing.
class ByteQueue {
  public:
    char* data() { return m_bytes.get() + m_begin; }
    size_t size() const { return m_end - m_begin; }

    // Adds `count` bytes to be filled by the caller and returns the first; never null.
    char* extend(size_t count) {
        if (m_end + count >= m_capacity) makeRoom(count);
        char* added = m_bytes.get() + m_end;
        m_end += count;
        return added;
    }
    void append(const void* bytes, size_t count) {
        if (count) memcpy(extend(count), bytes, count);
    }

    void dropFront(size_t count) {
        m_begin += count;
        if (m_begin == m_end) clear();
    }
    void dropBack(size_t count) { m_end -= count; }
    void clear() { m_begin = m_end = 0; }

  private:
    void makeRoom(size_t count) {
        size_t used = size();
        if (used + count >= m_capacity || m_begin < used) {
            size_t capacity = std::max(used + count + 1, 2 * m_capacity);
            auto bytes = std::make_unique_for_overwrite<char[]>(capacity);
            if (used) memcpy(bytes.get(), data(), used);
            m_bytes = std::move(bytes);
            m_capacity = capacity;
        } else if (used) {
            memcpy(m_bytes.get(), data(), used);
        }
        m_begin = 0;
        m_end = used;
    }

    std::unique_ptr<char[]> m_bytes;
    size_t m_capacity = 0;
    size_t m_begin = 0, m_end = 0;
};

}  // namespace opt_net
