#include "media/avsplit/streams/PictureUnits.h"

#include "media/avsplit/include/avsplit.h"
#include "media/common/Annexb.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {
namespace {

constexpr size_t kStartCode = 3;

// Calls `take(start code, unit)` for each unit until that is false.
template <class Take>
void forEachUnit(int codec, std::span<const unsigned char> bytes, Take take) {
    size_t at = Media::findStartCode(bytes);
    while (at + unitNeeded(codec) <= bytes.size() && take(at, readUnit(codec, &bytes[at])))
        at = Media::findStartCode(bytes, at + kStartCode);
}

}  // namespace

size_t unitNeeded(int codec) {
    return kStartCode + (codec == SP_ENCODE_VIDEO_NV_H265 ? 3 : 2);
}

PictureUnit readUnit(int codec, const unsigned char* startCode) {
    const unsigned char* header = startCode + kStartCode;
    switch (codec) {
        case SP_ENCODE_VIDEO_NV_H264: {
            const int type = header[0] & 0x1F;
            const bool isSlice = type == 1 || type == 5;
            const bool isFirst = header[1] & 0x80;  // it has the picture's first macroblock
            return {isSlice, isSlice ? isFirst : type == 6 || type == 7 || type == 9};
        }
        case SP_ENCODE_VIDEO_NV_H265: {
            const int type = header[0] >> 1 & 0x3F;
            const bool isOtherLayer = header[0] & 1 || header[1] >> 3;  // of the same picture
            if (isOtherLayer) return {false, false};
            const bool isSlice = type <= 9 || (type >= 16 && type <= 21);
            const bool isFirst = header[2] & 0x80;
            return {isSlice, isSlice ? isFirst : (type >= 32 && type <= 35) || type == 39};
        }
        case SP_ENCODE_VIDEO_SVAC: {
            const int type = header[0] >> 2 & 0xF;
            return {type >= 1 && type <= 4, type == 1 || type == 3 || type == 7};
        }
        default: {  // MPEG-4: pictures, the headers of their sequence, object, layer and group
            const int code = header[0];
            const bool isPicture = code == 0xB6;
            return {isPicture, isPicture || code == 0xB0 || code == 0xB3 || code <= 0x2F};
        }
    }
}

size_t findPicture(int codec, std::span<const unsigned char> bytes) {
    size_t found = bytes.size();
    forEachUnit(codec, bytes, [&](size_t at, PictureUnit unit) {
        if (unit.beginsPicture) found = at;
        return !unit.beginsPicture;
    });
    return found;
}

int countPictures(int codec, std::span<const unsigned char> bytes) {
    int count = 0;
    forEachUnit(codec, bytes, [&](size_t, PictureUnit unit) {
        count += unit.isPicture && unit.beginsPicture;
        return true;
    });
    return count;
}

bool beginWithinPicture(int codec, std::span<const unsigned char> bytes) {
    const size_t zeros = Media::countZeros(bytes);
    if (zeros == bytes.size()) return false;
    if (zeros < 2 || bytes[zeros] != 1) return true;
    const auto unit = bytes.subspan(zeros - 2);
    if (unit.size() < unitNeeded(codec)) return false;
    const auto [isPicture, beginsPicture] = readUnit(codec, unit.data());
    return isPicture && !beginsPicture;
}

}  // namespace Norvale::Avsplit
