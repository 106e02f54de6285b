#include "media/avremux/core/EarlySets.h"

#include <span>
#include <utility>

#include "media/avpack/core/VideoCodecs.h"

namespace Norvale::Avremux {

void EarlySets::put(SP_FRAME_INFO& picture) {
    enum UnitType { kSequenceSet = 7, kPictureSet = 8, kDelimiter = 9 };
    if (m_isOver || picture.frameType != SP_FRAME_TYPE_VIDEO) return;
    const std::span<const uint8_t> bytes(picture.streamPointer,
                                         static_cast<size_t>(picture.streamLen));
    std::vector<uint8_t> sets;
    size_t behindDelimiter = 0;
    bool hasSequenceSet = false;
    for (const Media::NalUnit& unit : Media::NalUnits(bytes)) {
        const int type = unit.h264Type();
        const size_t size = unit.prefix + unit.bytes.size();
        if (type == kDelimiter) behindDelimiter = unit.offset + size;
        if (type != kSequenceSet && type != kPictureSet) continue;
        const auto set = bytes.subspan(unit.offset, size);
        sets.insert(sets.end(), set.begin(), set.end());
        hasSequenceSet |= type == kSequenceSet;
    }
    if (hasSequenceSet) m_sets = std::move(sets);
    m_isOver = picture.frameSubType == SP_FRAME_SUB_TYPE_VIDEO_I_FRAME;
    // Others don't tell their encoding before that.
    const Avpack::VideoCodec codec =
        Avpack::videoCodec(static_cast<uint32_t>(picture.frameEncodeType));
    const bool isH264 = codec.ts == Avpack::TsVideo::H264;
    if (!m_isOver || !isH264 || hasSequenceSet || m_sets.empty()) return;
    const auto place = bytes.begin() + static_cast<ptrdiff_t>(behindDelimiter);
    m_picture.assign(bytes.begin(), place);
    m_picture.insert(m_picture.end(), m_sets.begin(), m_sets.end());
    m_picture.insert(m_picture.end(), place, bytes.end());
    picture.streamPointer = m_picture.data();
    picture.streamLen = static_cast<int>(m_picture.size());
}

}  // namespace Norvale::Avremux
