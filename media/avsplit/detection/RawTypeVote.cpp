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

int h264Type(int code) {
    return code & 0x1F;
}
int h265Type(int code) {
    return code >> 1 & 0x3F;
}

}  // namespace

void RawTypeVote::add(uint8_t code, bool beginsStream) {
    m_mpeg4Pictures += code == 0xB6;
    m_audioBlocks += code == 0xF0;
    if (isMpeg2Pair(m_previous, code)) {
        ++m_mpeg2Pairs;
        // The slices of a picture that was cut in front have numbers like these units.
        m_h264Units = 0;
        m_h264Sets = false;
    }

    int h264 = h264Type(code);
    bool sets = h264 == 8 && h264Type(m_previous) == 7;
    m_h264Units += h264 == 1 || h264 == 5 || sets;
    m_h264Sets |= sets;

    int h265 = h265Type(code);
    bool isSet = h265 >= 32 && h265 <= 34;
    m_h265Sets = isSet ? m_h265Sets | 1U << (h265 - 32) : 0;
    m_h265 |= m_h265Sets == 7;

    m_previous = code;

    if (beginsStream) m_first = code;
    if (m_first >= 0 && !m_opening) m_opening = judgeOpening(code);
}

int RawTypeVote::judgeOpening(uint8_t code) const {
    const int h264 = h264Type(m_first), h265 = h265Type(m_first);
    bool isSlice = h264Type(code) == 1 || h264Type(code) == 5;
    if ((h264 == 7 || h264 == 9) && m_h264Sets && isSlice) return SP_STREAM_TYPE_RAW_H264;
    if ((h265 == 32 || h265 == 35) && m_h265) return SP_STREAM_TYPE_RAW_H265;
    if (m_first == 0xB3 && code == 0) return SP_STREAM_TYPE_RAW_MPEG2;
    if ((m_first == 0xB0 || m_first < 0x20) && code == 0xB6) return SP_STREAM_TYPE_MPEG4;
    return SP_STREAM_TYPE_UNKNOWN;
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
