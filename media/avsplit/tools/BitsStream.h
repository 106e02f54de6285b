#pragma once

#include "media/common/BitReader.h"

namespace Norvale::Avsplit {

// Reads headers bit by bit, most significant bit first. Behind the end all bits are 0.
class CBitsStream {
  public:
    void Init(const void* buffer, unsigned length) {
        m_reader = Media::BitReader({static_cast<const uint8_t*>(buffer), length});
        m_nLength = length;
    }
    unsigned ShowBits(unsigned n) const { return m_reader.peek(n); }  // 0 to 32
    void Skip(unsigned n) { m_reader.skip(n); }
    unsigned GetBits(unsigned n) { return m_reader.read(n); }
    unsigned GetOneBit() { return m_reader.read(1); }
    unsigned GetUeGolomb() { return m_reader.ue(); }
    int GetSeGolomb() { return m_reader.se(); }
    void ByteAlign() { m_reader.skip(-m_reader.position() & 7); }
    uint64_t Pos() const { return m_reader.position(); }
    unsigned Length() const { return m_nLength; }

  private:
    Media::BitReader m_reader;
    unsigned m_nLength = 0;
};

struct CBitsOperate {
    // Bits start to end - 1, counted from the most significant one, of a value that was read as it
    // stands in a big-endian buffer.
    static int GetBitsFromShort(unsigned short value, int nStartBit, int nEndBit) {
        unsigned bits = __builtin_bswap16(value) & 0xFFFFU >> nStartBit;
        return static_cast<int>(bits >> (16 - nEndBit));
    }
};

}  // namespace Norvale::Avsplit
