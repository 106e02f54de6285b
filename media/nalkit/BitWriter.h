#pragma once

#include <bit>
#include <cstdint>
#include <span>
#include <vector>

namespace Norvale::Nalkit {

// Puts the codes of H.264 headers together, most significant bit first.
class BitWriter {
  public:
    // The low `count` bits of a value, up to 32.
    void u_v(unsigned count, uint32_t value) {
        m_pending = m_pending << count | (value & ((uint64_t{1} << count) - 1));
        for (m_count += count; m_count >= 8; m_count -= 8)
            m_bytes.push_back(static_cast<uint8_t>(m_pending >> (m_count - 8)));
    }
    void u_1(bool value) { u_v(1, value); }

    // Exp-Golomb codes; values up to 2^32 - 2.
    void ue_v(uint32_t value) {
        const unsigned bits = static_cast<unsigned>(std::bit_width(value + 1));
        u_v(bits - 1, 0);
        u_v(bits, value + 1);
    }
    void se_v(int32_t value) {
        const uint32_t magnitude = static_cast<uint32_t>(value);
        ue_v(value > 0 ? 2 * magnitude - 1 : -2 * magnitude);
    }

    void alignWith(bool value) {
        while (m_count != 0) u_1(value);
    }
    void trailingBits() {
        u_1(true);
        alignWith(false);
    }

    // What was written up to the last whole byte.
    std::span<const uint8_t> bytes() const { return m_bytes; }

  private:
    std::vector<uint8_t> m_bytes;
    uint64_t m_pending = 0;  // its low m_count bits, fewer than 8, wait for their byte
    unsigned m_count = 0;
};

}  // namespace Norvale::Nalkit
