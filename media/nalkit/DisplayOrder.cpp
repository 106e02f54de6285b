#include "media/nalkit/DisplayOrder.h"

#include <algorithm>

#include "media/nalkit/SequenceSet.h"
#include "media/nalkit/SliceHeader.h"

namespace Norvale::Nalkit {
namespace {

// The count of an IDR picture begins at 0, in a frame that of the field which is shown first: the
// header has the top one's. The second field of such a picture counts on.
bool beginsAnew(const SliceHeader& idrPicture) {
    const int64_t top = idrPicture.pic_order_cnt_lsb;
    return top == 0 || (idrPicture.pictureStructure == kFrame &&
                        top + idrPicture.delta_pic_order_cnt_bottom == 0);
}

}  // namespace

void DisplayOrder::add(const SequenceSet& sequence, const SliceHeader& picture, bool isIdr) {
    constexpr int kStep = 2;
    const uint32_t lowBits = picture.pic_order_cnt_lsb;
    const unsigned bits = sequence.orderCountBits();
    m_place.reset();
    if (sequence.pic_order_cnt_type != 0 || bits > 16) return;
    if ((isIdr && beginsAnew(picture)) || picture.dropsReferences) {
        m_idr = (m_last & ~int64_t{1}) + kStep;
        m_reference = 0;
    }
    const uint32_t step = lowBits - static_cast<uint32_t>(m_reference);
    const int64_t place = m_reference + (static_cast<int32_t>(step << (32 - bits)) >> (32 - bits));
    if (picture.picture_nal_ref_idc) m_reference = place;
    m_place = m_idr + place;
    m_last = std::max(m_last, *m_place);
}

}  // namespace Norvale::Nalkit
