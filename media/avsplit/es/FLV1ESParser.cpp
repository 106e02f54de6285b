#include "media/avsplit/es/FLV1ESParser.h"

#include "media/common/BitReader.h"

namespace Norvale::Avsplit {
namespace {

struct Size {
    int width, height;
};
constexpr Size kSizes[] = {{352, 288}, {176, 144}, {128, 96}, {320, 240}, {160, 120}, {0, 0}};

}  // namespace

// By custom of this codec's callers the result is always -1: they look at the fields.
int CFLV1ESParser::Parse(const unsigned char* buf, unsigned len, SP_FRAME_INFO& frame) {
    Media::BitReader bits({buf, len});
    bits.skip(17 + 5 + 8);  // start code, version, temporal reference
    unsigned sizeCode = bits.read(3);
    if (sizeCode <= 1) {
        frame.width = static_cast<int>(bits.read(sizeCode ? 16 : 8));
        frame.height = static_cast<int>(bits.read(sizeCode ? 16 : 8));
    } else {
        frame.width = kSizes[sizeCode - 2].width;
        frame.height = kSizes[sizeCode - 2].height;
    }
    m_CurFrameType = static_cast<int>(bits.read(2));  // 2: a P frame that no other refers to
    frame.frameSubType = m_CurFrameType;
    frame.frameRate = 25;
    return -1;
}

bool CFLV1ESParser::IsFullFrame(const unsigned char* buf, unsigned len) {
    Media::BitReader bits({buf, len});
    return bits.read(17) == 1;
}

}  // namespace Norvale::Avsplit
