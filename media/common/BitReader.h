#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <span>

#include "media/common/Bytes.h"

namespace Norvale::Media {

// Reads bytes as a string of bits, most significant bit first. Bits behind the end read as 0,
// so a header that is cut short ends in zeros; position() tells that the end was passed.
class BitReader {
  public:
    BitReader() = default;
    explicit BitReader(std::span<const uint8_t> data) : m_data(data) {}

    // The next 0 to 32 bits, without moving on.
    uint32_t peek(unsigned count) const {
        if (count == 0) return 0;
        return static_cast<uint32_t>(window() << (m_position & 7) >> (64 - count));
    }
    void skip(uint64_t count) { m_position += count; }
    uint32_t read(unsigned count) {
        uint32_t value = peek(count);
        skip(count);
        return value;
    }
    bool flag() { return read(1) != 0; }

    // Exp-Golomb codes, ue(v) and se(v) of H.264 and H.265. 32 zero bits are no valid code:
    // they are skipped and give 0.
    uint32_t ue() {
        uint32_t next = peek(32);
        unsigned zeros = static_cast<unsigned>(std::countl_zero(next));
        skip(zeros);
        return zeros == 32 ? 0 : read(zeros + 1) - 1;
    }
    int32_t se() {
        uint32_t code = ue();
        int32_t half = static_cast<int32_t>(code >> 1);
        return code & 1 ? half + 1 : -half;
    }

    // Bits read and skipped so far; may lie behind the end.
    uint64_t position() const { return m_position; }
    uint64_t size() const { return uint64_t{m_data.size()} * 8; }
    bool atEnd() const { return m_position >= size(); }

  private:
    // The eight bytes from the current one on: at least 57 bits are still to be read.
    uint64_t window() const {
        uint64_t first = m_position / 8;
        if (first + 8 <= m_data.size()) return readBe64(m_data.data() + first);
        uint8_t bytes[8] = {};
        if (first < m_data.size())
            std::memcpy(bytes, m_data.data() + first, m_data.size() - static_cast<size_t>(first));
        return readBe64(bytes);
    }

    std::span<const uint8_t> m_data;
    uint64_t m_position = 0;
};

}  // namespace Norvale::Media
