#include "media/avsplit/raw/Mpeg4Headers.h"

#include <algorithm>
#include <span>

#include "media/avsplit/tools/Convert.h"
#include "media/common/Annexb.h"

namespace Norvale::Avsplit {
namespace {

enum Header : uint8_t { kLayer = 0x20, kUserData = 0xB2, kGroup = 0xB3, kVop = 0xB6 };

// Encoders write their names there, such as "Lavc" or "XviD"; recorders put a frame rate.
bool isName(const unsigned char* userData) {
    return std::all_of(userData, userData + 4, [](unsigned char c) {
        return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
    });
}

int rateFromUserData(unsigned char value) {
    if (value == 255) return 1;
    return value == 0 || value > 100 ? 25 : value;
}

}  // namespace

void readMpeg4Headers(CMPEG4ESParser& parser, const SP_FRAME_INFO& before, SP_FRAME_INFO& frame) {
    const unsigned char* data = frame.streamPointer;
    const int size = frame.streamLen;
    const int headSize = std::min(size, kLongestMpeg4Head);
    if (parser.Parse(data, static_cast<unsigned>(headSize), frame) < 0) {
        // A stream may tell its size but once.
        frame.width = before.width ? before.width : 352;
        frame.height = before.height ? before.height : 288;
        frame.frameRate = before.frameRate;
    }
    bool noRateInUserData = false;
    std::span<const uint8_t> bytes(data, static_cast<size_t>(size));
    for (size_t at = Media::findStartCode(bytes); at < static_cast<size_t>(headSize);
         at = Media::findStartCode(bytes, at + 3)) {
        const unsigned char* behind = data + at + 4;
        int left = size - static_cast<int>(at) - 4;
        if (left < 1) return;
        switch (behind[-1]) {
            case kLayer:
                if (left >= 11) CMPEG4ESParser::ParseBlock20(behind, frame, noRateInUserData);
                break;
            case kUserData:
                if (left >= 7 && !noRateInUserData && !isName(behind))
                    frame.frameRate = rateFromUserData(behind[6]);
                break;
            case kGroup:
                if (left < 3) break;
                frame.frameTime.nHour = behind[0] >> 3;
                frame.frameTime.nMinute = (behind[0] & 7) << 3 | behind[1] >> 5;
                frame.frameTime.nSecond = (behind[1] & 0x0F) << 2 | behind[2] >> 6;
                frame.timeStamp = static_cast<int>(CSPConvert::SPTimeToTimeStamp(frame.frameTime));
                break;
            case kVop:
                frame.frameSubType = parser.GetFrameSubType(
                    data + at, static_cast<unsigned>(size - static_cast<int>(at)));
                return;
        }
    }
}

}  // namespace Norvale::Avsplit
