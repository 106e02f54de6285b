#include "media/avsplit/es/MPEG4ESParser.h"

#include "media/avsplit/tools/Math.h"
#include "media/common/Annexb.h"
#include "media/common/BitReader.h"

namespace Norvale::Avsplit {
namespace {

constexpr unsigned kVisualObject = 0xB5;
constexpr unsigned kVop = 0xB6;
constexpr int kDefaultRate = 25;

bool isLayer(unsigned code) {
    return code >= 0x20 && code <= 0x2F;
}

// How many bits of a header to pass over, from its start code on.
unsigned headerBits(unsigned code) {
    if (code <= 0x1F) return 32;
    switch (code) {
        case 0xB0:  // visual object sequence
            return 40;
        case 0xB1:
            return 32;
        case 0xB2:  // user data
            return 48;
        case 0xB3:  // group of VOPs
            return 32 + 18 + 2;
        default:
            return 8;
    }
}

// False for anything but video.
bool readVisualObject(Media::BitReader& bits) {
    bits.skip(32);
    if (bits.flag()) bits.skip(4 + 3);
    if (bits.read(4) != 1) return false;
    if (bits.flag()) {  // video signal type
        bits.skip(3 + 1);
        if (bits.flag()) bits.skip(24);
    }
    return true;
}

enum LayerResult { kSized, kUnsized, kGoOn };

LayerResult readLayer(Media::BitReader& bits, SP_FRAME_INFO& frame) {
    bits.skip(32 + 1 + 8);
    unsigned version = 1;
    if (bits.flag()) {
        version = bits.read(4);
        bits.skip(3);
    }
    if (bits.read(4) == 15) bits.skip(16);  // aspect ratio
    if (bits.flag()) {                      // control parameters
        bits.skip(3);
        if (bits.flag()) bits.skip(79);  // VBV
    }
    enum { kRectangular, kBinary, kBinaryOnly, kGrayscale };
    unsigned shape = bits.read(2);
    if (shape == kGrayscale && version != 1) bits.skip(4);

    bits.skip(1);
    unsigned resolution = bits.read(16);
    bits.skip(1);
    frame.frameRate = kDefaultRate;
    if (bits.flag()) {
        int width = resolution ? CSPMath::Log2(resolution - 1) : 1;
        unsigned increment = bits.read(static_cast<unsigned>(width));
        if (increment) frame.frameRate = static_cast<int>(resolution / increment);
    }

    if (shape == kBinaryOnly) {
        if (version != 1 && bits.peek(1)) return kUnsized;
        bits.skip(1);
        return kGoOn;
    }
    if (shape != kRectangular) return kUnsized;
    bits.skip(1);
    frame.width = static_cast<int>(bits.read(13));
    bits.skip(1);
    frame.height = static_cast<int>(bits.read(13));
    return kSized;
}

}  // namespace

int CMPEG4ESParser::Parse(const unsigned char* buf, unsigned len, SP_FRAME_INFO& frame) {
    for (Media::BitReader bits({buf, len}); !bits.atEnd(); bits.skip(-bits.position() & 7)) {
        unsigned word = bits.peek(32), code = word & 0xFF;
        if (word >> 8 != 1) {
            bits.skip(8);
        } else if (code == kVop) {
            return -1;
        } else if (code == kVisualObject) {
            if (!readVisualObject(bits)) return -1;
        } else if (isLayer(code)) {
            LayerResult result = readLayer(bits, frame);
            if (result != kGoOn) return result == kSized ? 0 : -1;
        } else {
            bits.skip(headerBits(code));
        }
    }
    return -1;
}

int CMPEG4ESParser::GetFrameSubType(const unsigned char* buf, unsigned len) {
    std::span<const uint8_t> data(buf, len);
    for (size_t at = Media::findStartCode(data); at + 5 <= len;
         at = Media::findStartCode(data, at + 3)) {
        if (data[at + 3] != kVop) continue;
        constexpr int kKinds[] = {SP_FRAME_SUB_TYPE_VIDEO_I_FRAME, SP_FRAME_SUB_TYPE_VIDEO_P_FRAME,
                                  SP_FRAME_SUB_TYPE_VIDEO_B_FRAME, SP_FRAME_SUB_TYPE_VIDEO_P_FRAME};
        return kKinds[data[at + 4] >> 6];
    }
    return SP_FRAME_SUB_TYPE_DATA_INVALID;
}

int CMPEG4ESParser::ParseBlock20(const unsigned char* p, SP_FRAME_INFO& frame, bool& bIsHBE) {
    if (p[1] == 0xC8 && p[2] == 0x88) {
        int resolution = (p[3] << 9 & 0xFFFF) | p[4] << 1 | p[5] >> 7;
        int increment = (p[5] & 0x1F) << 10 | p[6] << 2 | p[7] >> 6;
        frame.frameRate = increment ? resolution / increment : kDefaultRate;
        return 0;
    }
    if (p[0] != 0) return 0;
    if (p[1] == 0x86) {
        int rate = (p[2] << 16 | p[3] << 8 | p[4]) >> 2 & 0xFFFF;
        frame.frameRate = rate > 30 ? kDefaultRate : rate;
    } else if (p[1] == 0xC8 && p[2] == 0x08 && p[3] == 0x80) {
        frame.frameRate = (p[4] << 1 & 0x1F) | p[5] >> 7;
    } else if (p[1] == 0xCA) {
        bIsHBE = true;
        frame.frameRate = p[5] >> 3;
    }
    return 0;
}

}  // namespace Norvale::Avsplit
