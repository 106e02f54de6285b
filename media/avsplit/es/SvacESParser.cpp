#include "media/avsplit/es/SvacESParser.h"

#include "media/common/Annexb.h"
#include "media/common/BitReader.h"

namespace Norvale::Avsplit {
namespace {

enum FrameKind { kNone, kKey, kNonKey };

// Stops at the first picture; `sequenceHeader` is the unit seen before it, header byte first.
FrameKind findPicture(std::span<const uint8_t> data, std::span<const uint8_t>& sequenceHeader) {
    for (size_t at = Media::findStartCode(data); at + 4 <= data.size();
         at = Media::findStartCode(data, at + 3)) {
        switch (data[at + 3] >> 2 & 0xF) {
            case 1:
            case 3:
                return kNonKey;
            case 2:
            case 4:
                return kKey;
            case 7:
                sequenceHeader = data.subspan(at + 3);
                break;
        }
    }
    return kNone;
}

void readSize(std::span<const uint8_t> header, SP_FRAME_INFO& frame) {
    if (header.empty()) return;
    Media::BitReader bits(header);
    bits.skip(header[0] & 1 ? 16 : 8);
    bits.skip(16);
    bits.ue();
    bits.skip(2);
    bits.ue();
    bits.ue();
    unsigned columns = bits.ue(), rows = bits.ue();
    constexpr unsigned kMost = 4096;  // blocks of 16 pixels; nothing real comes near
    if (bits.position() > bits.size() || columns >= kMost || rows >= kMost) return;
    frame.width = static_cast<int>(columns + 1) * 16;
    frame.height = static_cast<int>(rows + 1) * 16;
    if (frame.width == 1920 && frame.height == 1088) frame.height = 1080;
    if (frame.width == 1280 && frame.height == 736) frame.height = 720;
}

}  // namespace

int CSvacESParser::Parse(const unsigned char* buf, unsigned len, SP_FRAME_INFO& frame) {
    std::span<const uint8_t> data(buf, len), header;
    switch (findPicture(data, header)) {
        case kKey:
            frame.frameSubType = SP_FRAME_SUB_TYPE_VIDEO_I_FRAME;
            break;
        case kNonKey:
            frame.frameSubType = SP_FRAME_SUB_TYPE_VIDEO_P_FRAME;
            break;
        case kNone:
            frame.frameSubType = SP_FRAME_SUB_TYPE_DATA_INVALID;
            if (header.empty()) header = data;  // a sequence header without a start code
            break;
    }
    readSize(header, frame);
    if (frame.frameRate == 0) frame.frameRate = 25;
    return 0;
}

int CSvacESParser::GetFrameSubType(const unsigned char* buf, unsigned len) {
    std::span<const uint8_t> header;
    bool key = findPicture({buf, len}, header) == kKey;
    return key ? SP_FRAME_SUB_TYPE_VIDEO_I_FRAME : SP_FRAME_SUB_TYPE_VIDEO_P_FRAME;
}

}  // namespace Norvale::Avsplit
