#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <span>
#include <vector>

// H.264 and H.265 as a byte stream, in which each NAL unit stands behind a start code
// (00 00 01, or 00 00 00 01), and as length-prefixed units.
namespace Norvale::Media {

// The position of the first 00 00 01 at or behind `from`; data.size() when there is none.
size_t findStartCode(std::span<const uint8_t> data, size_t from = 0);

// The position of the first 00 00 with a byte below 4 behind it: there a unit ends, or holds an
// emulation-prevention byte. data.size() when there is none.
size_t findZeroPair(std::span<const uint8_t> data, size_t from = 0);

struct NalUnit {
    size_t offset;                   // of the start code in the stream
    size_t prefix;                   // length of the start code, 3 or 4
    std::span<const uint8_t> bytes;  // the unit, header byte first; may be empty

    int h264Type() const { return bytes.empty() ? 0 : bytes[0] & 0x1F; }
    int h265Type() const { return bytes.empty() ? 0 : bytes[0] >> 1 & 0x3F; }
};

// The units of a stream, found in one pass:
//     for (const NalUnit& unit : NalUnits(stream)) ...
// Bytes before the first start code belong to no unit. A unit ends at the next start code or at
// the end of the stream; 00 00 01 as the very last bytes is no start code.
class NalUnits {
  public:
    explicit NalUnits(std::span<const uint8_t> stream) : m_stream(stream) {}

    class Iterator {
      public:
        explicit Iterator(std::span<const uint8_t> stream);
        const NalUnit& operator*() const { return m_unit; }
        const NalUnit* operator->() const { return &m_unit; }
        Iterator& operator++();
        bool operator==(std::default_sentinel_t) const { return m_unit.prefix == 0; }

      private:
        // The start code at or behind `from` becomes the next one; prefix 0 when there is none.
        void findNext(size_t from);

        std::span<const uint8_t> m_stream;
        NalUnit m_unit{};
        size_t m_next = 0;
        size_t m_nextPrefix = 0;
    };

    Iterator begin() const { return Iterator(m_stream); }
    std::default_sentinel_t end() const { return {}; }

  private:
    std::span<const uint8_t> m_stream;
};

// The first H.264 unit of a type, header byte first; empty when there is none.
std::span<const uint8_t> findH264Unit(std::span<const uint8_t> stream, int type);

// Writes every unit of a stream behind its length, a 32-bit big-endian number. Leaves out empty
// units, whose length no reader accepts, and stops before the first unit that does not fit.
// Returns the bytes written.
size_t toLengthPrefixed(std::span<const uint8_t> stream, std::span<uint8_t> out);

// The room that suffices for any stream of a size: short start codes become lengths of four bytes.
constexpr size_t lengthPrefixedRoom(size_t streamSize) {
    return streamSize + streamSize / 3;
}

// Overwrites the 32-bit length in front of every unit with a start code. Stops at a length that
// is 0 or reaches behind the end; returns the bytes converted.
size_t toStartCodes(std::span<uint8_t> units);

// Copies a unit's payload without its emulation-prevention bytes: 00 00 03 becomes 00 00.
void unescapePayload(std::span<const uint8_t> payload, std::vector<uint8_t>& rbsp);

}  // namespace Norvale::Media
