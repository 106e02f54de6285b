#include "media/avsplit/detection/RawTypeVote.h"

#include "media/avsplit/include/avsplit.h"

namespace Norvale::Avsplit {
namespace {

// Codes that follow one another in MPEG-2 video: sequence header B3, extension B5, group of
// pictures B8, picture 00, first slice 01.
bool isMpeg2Pair(uint8_t previous, uint8_t code) {
    switch (previous << 8 | code) {
        case 0xB3B8:
        case 0xB3B5:
        case 0xB800:
        case 0xB8B5:
        case 0x0001:
        case 0x00B5:
            return true;
        default:
            return false;
    }
}

}  // namespace

void RawTypeVote::add(uint8_t code) {
    m_mpeg4Pictures += code == 0xB6;
    m_mpeg2Pairs += isMpeg2Pair(m_previous, code);
    m_audioBlocks += code == 0xF0;

    int h264 = code & 0x1F;
    bool sets = h264 == 8 && (m_previous & 0x1F) == 7;
    m_h264Units += h264 == 1 || h264 == 5 || sets;
    m_h264Sets |= sets;

    int h265 = code >> 1 & 0x3F;
    bool isSet = h265 >= 32 && h265 <= 34;
    m_h265Sets = isSet ? m_h265Sets | 1U << (h265 - 32) : 0;
    m_h265 |= m_h265Sets == 7;

    m_previous = code;
}

int RawTypeVote::result() const {
    if (m_mpeg4Pictures >= 3) return SP_STREAM_TYPE_MPEG4;
    if (m_mpeg2Pairs >= 10) return SP_STREAM_TYPE_RAW_MPEG2;
    if (m_h264Units > 5 && m_h264Sets) return SP_STREAM_TYPE_RAW_H264;
    if (m_h265) return SP_STREAM_TYPE_RAW_H265;
    if (m_audioBlocks >= 6) return SP_STREAM_TYPE_AUDIO;
    return SP_STREAM_TYPE_UNKNOWN;
}

}  // namespace Norvale::Avsplit
