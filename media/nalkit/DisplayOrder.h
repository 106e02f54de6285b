#pragma once

#include <cstdint>
#include <optional>

namespace Norvale::Nalkit {

struct SequenceSet;
struct SliceHeader;

// Counts in which order pictures are shown, two for a frame. Headers have the lower bits, which go
// on from the last reference picture, and begin anew with an IDR picture or one that drops all
// references. That one is shown behind all before it.
class DisplayOrder {
  public:
    void add(const SequenceSet& sequence, const SliceHeader& picture, bool isIdr);
    // Of the last picture; none where the stream tells it in another way.
    std::optional<int64_t> place() const { return m_place; }

  private:
    std::optional<int64_t> m_place;
    int64_t m_last = 0;  // the highest so far
    int64_t m_idr = 0;
    int64_t m_reference = 0;  // of the last reference picture, from there on
};

}  // namespace Norvale::Nalkit
