#pragma once

#include <cstdint>

#include "media/nalkit/BitWriter.h"

namespace Norvale::Nalkit {

// What a syntax element has looked like so far, from which its next bin is foretold.
struct CabacContext {
    uint8_t state;  // how surely the next bin is the likely one
    bool likelyBin;

    // For the parameters m and n of the standard's tables.
    CabacContext(int m, int n, int qp);
};

// The arithmetic coder of H.264. Writes to a writer that stands at a byte boundary.
class CabacEncoder {
  public:
    explicit CabacEncoder(BitWriter& out) : m_out(out) {}

    void encode(CabacContext& context, bool bin);

    // A bin that ends the slice when it is set; the payload is then complete.
    void encodeEnd(bool bin);

    // Decoders need not take more bins from a picture than its bytes allow for.
    size_t minimumBytes() const { return m_bins / 8; }

  private:
    void renormalise();
    void putBit(bool bit);

    BitWriter& m_out;
    uint32_t m_low = 0;
    uint32_t m_range = 510;
    bool m_first = true;         // the first bit says nothing
    unsigned m_outstanding = 0;  // bits that wait for a carry
    size_t m_bins = 0;
};

}  // namespace Norvale::Nalkit
