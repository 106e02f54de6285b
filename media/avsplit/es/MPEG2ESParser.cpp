#include "media/avsplit/es/MPEG2ESParser.h"

#include "media/common/Annexb.h"
#include "media/common/BitReader.h"

namespace Norvale::Avsplit {
namespace {

enum StartCode : uint8_t {
    kPicture = 0x00,
    kFirstSlice = 0x01,
    kLastSlice = 0xAF,
    kUserData = 0xB2,
    kSequence = 0xB3,
    kExtension = 0xB5,
    kSequenceEnd = 0xB7,
    kGroup = 0xB8,
};
enum ExtensionId { kSequenceExtension = 1, kPictureCoding = 8 };

bool isSlice(uint8_t code) {
    return code >= kFirstSlice && code <= kLastSlice;
}

// Whole frames per second by frame_rate_code, from 1 on; 23.976, 29.97 and 59.94 rounded.
constexpr int kFrameRates[] = {24, 24, 25, 30, 30, 50, 60, 60, 15, 5, 10, 12};

// Calls `visit(code, bits)` for each start code, with the bits behind it, until that returns true.
template <class Visit>
void forEachHeader(const unsigned char* buf, unsigned len, Visit visit) {
    std::span<const uint8_t> data(buf, len);
    for (size_t at = Media::findStartCode(data); at + 4 <= len;
         at = Media::findStartCode(data, at + 3)) {
        Media::BitReader bits(data.subspan(at + 4));
        if (visit(data[at + 3], bits)) return;
    }
}

// From the f_codes at the front of a picture coding extension: 15 means that a direction of
// prediction isn't used.
int pictureKind(Media::BitReader& bits) {
    unsigned forward = bits.read(8), backward = bits.read(8);
    if (backward != 0xFF) return SP_FRAME_SUB_TYPE_VIDEO_B_FRAME;
    return forward == 0xFF ? SP_FRAME_SUB_TYPE_VIDEO_I_FRAME : SP_FRAME_SUB_TYPE_VIDEO_P_FRAME;
}

// MPEG-1 has no extension that would tell the kind.
void readPictureHeader(Media::BitReader& bits, SP_FRAME_INFO& frame) {
    constexpr unsigned kP = 2, kB = 3;
    bits.skip(10);
    const unsigned kind = bits.read(3);
    if (kind == kP) frame.frameSubType = SP_FRAME_SUB_TYPE_VIDEO_P_FRAME;
    if (kind == kB) frame.frameSubType = SP_FRAME_SUB_TYPE_VIDEO_B_FRAME;
}

int readSequenceHeader(Media::BitReader& bits, SP_FRAME_INFO& frame) {
    int width = static_cast<int>(bits.read(12)), height = static_cast<int>(bits.read(12));
    unsigned aspectRatio = bits.read(4), rateCode = bits.read(4);
    if (width == 0 || height == 0) return -1;
    if (aspectRatio == 0) return -2;
    if (rateCode < 1 || rateCode > std::size(kFrameRates)) return -3;
    frame.width = width;
    frame.height = height;
    frame.frameRate = kFrameRates[rateCode - 1];
    return 0;
}

// `before` is the start code that the extension follows.
int readExtension(Media::BitReader& bits, uint8_t before, SP_FRAME_INFO& frame) {
    switch (bits.read(4)) {
        case kSequenceExtension:
            if (before != kSequence) return -4;
            bits.skip(11);
            frame.width |= static_cast<int>(bits.read(2) << 12);
            frame.height |= static_cast<int>(bits.read(2) << 12);
            return 0;
        case kPictureCoding:
            if (before != kPicture) return -4;
            frame.frameSubType = pictureKind(bits);
            bits.skip(2);
            frame.pictrueStructure = static_cast<int>(bits.read(2));
            return 0;
        default:
            return 0;
    }
}

}  // namespace

int CMPEG2ESParser::Parse(const unsigned char* buf, unsigned len, SP_FRAME_INFO& frame) {
    int result = -1;
    uint8_t last = kSequenceEnd;
    forEachHeader(buf, len, [&](uint8_t code, Media::BitReader& bits) {
        if (isSlice(code)) {
            result = 0;
            return true;
        }
        int error = 0;
        if (code == kPicture) readPictureHeader(bits, frame);
        if (code == kSequence) error = readSequenceHeader(bits, frame);
        if (code == kExtension) error = readExtension(bits, last, frame);
        if (error) result = error;
        if (code == kSequence || code == kExtension || code == kPicture || code == kUserData)
            last = code;
        return error != 0;
    });
    return result;
}

int CMPEG2ESParser::GetFrameSubType(const unsigned char* buf, unsigned len) {
    int kind = SP_FRAME_SUB_TYPE_DATA_UNKOWN;
    bool inPicture = false;
    forEachHeader(buf, len, [&](uint8_t code, Media::BitReader& bits) {
        if (code == kPicture) inPicture = true;
        if (!inPicture || code != kExtension) return isSlice(code);
        if (bits.read(4) == kPictureCoding) kind = pictureKind(bits);
        return true;
    });
    return kind;
}

bool CMPEG2ESParser::IsFullFrame(const unsigned char* buf, unsigned len) {
    bool found = false;
    forEachHeader(buf, len, [&](uint8_t code, Media::BitReader&) {
        return found =
                   code == kPicture || code == kSequence || code == kSequenceEnd || code == kGroup;
    });
    return found;
}

}  // namespace Norvale::Avsplit
