#include "media/avsplit/es/H265ESParser.h"

#include "media/hevc/HevcParser.h"

namespace Norvale::Avsplit {

CH265ESParser::CH265ESParser() : m_pHandle(HevcParserOpen()) {}

CH265ESParser::~CH265ESParser() {
    HevcParserClose(m_pHandle);
}

int CH265ESParser::Parse(const unsigned char* buf, unsigned len, SP_FRAME_INFO& frame) {
    T_NVPS_INPUT_PARAM input{};
    input.nStreamBufSize = len;
    input.pStreamBuf = buf;
    T_NVPS_FRAME_INFO info{};
    int result = HevcParserOneFrame(m_pHandle, &input, &info);

    if (info.PicWidth) m_nWidth = info.PicWidth;
    if (info.PicHeight) m_nHeight = info.PicHeight;
    constexpr int kKinds[] = {SP_FRAME_SUB_TYPE_VIDEO_B_FRAME, SP_FRAME_SUB_TYPE_VIDEO_P_FRAME,
                              SP_FRAME_SUB_TYPE_VIDEO_I_FRAME};
    bool known = info.Frame_type >= 0 && info.Frame_type <= 2;
    m_fraemSubType = known ? kKinds[info.Frame_type] : SP_FRAME_SUB_TYPE_DATA_INVALID;

    frame.width = m_nWidth;
    frame.height = m_nHeight;
    frame.frameRate = info.Frame_rate ? info.Frame_rate : 25;
    frame.frameSubType = m_fraemSubType;
    return result;
}

}  // namespace Norvale::Avsplit
