#pragma once

#include <algorithm>
#include <span>
#include <vector>

#include "media/common/Bytes.h"

namespace Norvale::Avpack::Mp4 {

// A growing table of 32-bit or 64-bit numbers, held as the file stores them: to write it out at any
// time is one copy.
class EntryTable {
  public:
    explicit EntryTable(size_t entrySize = 4) : m_entrySize(entrySize) {}

    // Takes the room for one more entry; throws when there is none.
    void prepare() {
        const size_t needed = m_bytes.size() + m_entrySize;
        if (needed > m_bytes.capacity()) m_bytes.reserve(2 * needed);
    }
    void add(uint64_t value) noexcept {
        m_bytes.resize(m_bytes.size() + m_entrySize);
        uint8_t* entry = m_bytes.data() + m_bytes.size() - m_entrySize;
        if (m_entrySize == 8)
            Media::writeBe64(entry, value);
        else
            Media::writeBe32(entry, static_cast<uint32_t>(value));
    }

    uint64_t operator[](uint32_t index) const {
        const uint8_t* entry = m_bytes.data() + index * m_entrySize;
        return m_entrySize == 8 ? Media::readBe64(entry) : Media::readBe32(entry);
    }
    void clear(uint32_t index) {
        std::fill_n(m_bytes.begin() + static_cast<ptrdiff_t>(index * m_entrySize), m_entrySize, 0);
    }

    uint32_t count() const { return static_cast<uint32_t>(m_bytes.size() / m_entrySize); }
    std::span<const uint8_t> bytes() const { return m_bytes; }

  private:
    size_t m_entrySize;
    std::vector<uint8_t> m_bytes;
};

}  // namespace Norvale::Avpack::Mp4
