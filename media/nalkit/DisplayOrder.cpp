#include "media/nalkit/DisplayOrder.h"

#include <algorithm>

#include "media/nalkit/SequenceSet.h"
#include "media/nalkit/SliceHeader.h"

namespace Norvale::Nalkit {

void DisplayOrder::add(const SequenceSet& sequence, const SliceHeader& picture, bool isIdr) {
    constexpr int kFrame = 2;
    const uint32_t lowBits = picture.pic_order_cnt_lsb;
    const unsigned bits = sequence.orderCountBits();
    m_place.reset();
    if (sequence.pic_order_cnt_type != 0 || bits > 16) return;
    if (lowBits == 0 && isIdr) {
        m_idr = m_last + kFrame;
        m_reference = 0;
    }
    const uint32_t step = lowBits - static_cast<uint32_t>(m_reference);
    const int64_t place = m_reference + (static_cast<int32_t>(step << (32 - bits)) >> (32 - bits));
    if (picture.picture_nal_ref_idc) m_reference = place;
    m_place = m_idr + place;
    m_last = std::max(m_last, *m_place);
}

}  // namespace Norvale::Nalkit
