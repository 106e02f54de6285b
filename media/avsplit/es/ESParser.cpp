#include "media/avsplit/es/ESParser.h"

#include "media/common/Annexb.h"

namespace Norvale::Avsplit {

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
