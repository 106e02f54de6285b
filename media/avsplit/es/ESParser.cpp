#include "media/avsplit/es/ESParser.h"

#include "media/common/Annexb.h"

namespace Norvale::Avsplit {

void CESParser::Complete(SP_FRAME_INFO& frame) {
    const SP_FRAME_INFO told = frame;
    Parse(frame.streamPointer, static_cast<unsigned>(frame.streamLen), frame);
    if (frame.width <= 0 || frame.height <= 0) {
        frame.width = told.width;
        frame.height = told.height;
    }
    bool known = frame.frameSubType >= SP_FRAME_SUB_TYPE_VIDEO_I_FRAME &&
                 frame.frameSubType <= SP_FRAME_SUB_TYPE_VIDEO_S_FRAME;
    if (!known) frame.frameSubType = told.frameSubType;
}

SP_ES_TYPE CESParser::GetESType(const unsigned char* buf, unsigned len) {
    if (!buf) return SP_ES_UNKOWN;
    std::span<const uint8_t> data(buf, len);
    for (size_t at = Media::findStartCode(data); at + 4 <= len;
         at = Media::findStartCode(data, at + 3)) {
        uint8_t code = data[at + 3];
        if (code == 0xB0 || code == 0xB6) return SP_ES_MPEG4;
        if (code == 0xB3 || code == 0xB5 || code == 0xB8) return SP_ES_MPEG2;
        int h264 = code & 0x1F, h265 = code >> 1 & 0x3F;
        if (h264 == 1 || h264 == 7) return SP_ES_H264;
        if (h265 >= 32 && h265 <= 34) return SP_ES_H265;
    }
    return SP_ES_UNKOWN;
}

}  // namespace Norvale::Avsplit
