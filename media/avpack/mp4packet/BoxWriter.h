#pragma once

#include <span>

#include "media/common/Bytes.h"

namespace Norvale::Avpack::Mp4 {

// Lays boxes out one behind another. Without a place to write to it only counts, so that what
// writes a box is also what sizes it.
class BoxWriter {
  public:
    explicit BoxWriter(uint8_t* to = nullptr) : m_to(to) {}
    size_t size() const { return m_size; }

    void put8(uint32_t value) { put(1, Media::write8, static_cast<uint8_t>(value)); }
    void put16(uint32_t value) { put(2, Media::writeBe16, static_cast<uint16_t>(value)); }
    void put32(uint32_t value) { put(4, Media::writeBe32, value); }
    void put64(uint64_t value) { put(8, Media::writeBe64, value); }
    void put(std::span<const uint8_t> bytes) {
        if (m_to) Media::writeBytes(m_to + m_size, bytes.data(), bytes.size());
        m_size += bytes.size();
    }
    void putCode(const char* fourCharacters) {
        put({reinterpret_cast<const uint8_t*>(fourCharacters), 4});
    }
    void zeros(size_t count) {
        if (m_to) std::memset(m_to + m_size, 0, count);
        m_size += count;
    }

    // A box lasts from open to close, which is given what open returned.
    size_t open(const char* code) {
        const size_t box = m_size;
        put32(0);
        putCode(code);
        return box;
    }
    void close(size_t box) {
        if (m_to) Media::writeBe32(m_to + box, static_cast<uint32_t>(m_size - box));
    }

    // The same for the descriptors of MPEG-4, whose length is spread over four bytes.
    size_t openDescriptor(uint8_t tag) {
        put8(tag);
        put32(0);
        return m_size;
    }
    void closeDescriptor(size_t begin) {
        const auto length = static_cast<uint32_t>(m_size - begin);
        if (m_to)
            Media::writeBe32(m_to + begin - 4,
                             0x80808000 | (length & 0x7F) | (length << 1 & 0x7F00) |
                                 (length << 2 & 0x7F0000) | (length << 3 & 0x7F000000));
    }

  private:
    template <class T>
    void put(size_t size, uint8_t* (*write)(uint8_t*, T), T value) {
        if (m_to) write(m_to + m_size, value);
        m_size += size;
    }

    uint8_t* const m_to;
    size_t m_size = 0;
};

}  // namespace Norvale::Avpack::Mp4
