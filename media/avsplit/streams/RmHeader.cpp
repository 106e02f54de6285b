#include "media/avsplit/streams/RmHeader.h"

#include <algorithm>
#include <cstring>
#include <string_view>

#include "media/avsplit/include/avsplit.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {
namespace {

using Bytes = std::span<const uint8_t>;

// Big-endian; 0 behind the end.
uint32_t numberAt(Bytes bytes, size_t offset, size_t size) {
    uint32_t value = 0;
    for (size_t i = 0; i < size; ++i)
        value = value << 8 | (offset + i < bytes.size() ? bytes[offset + i] : 0);
    return value;
}
int be16At(Bytes bytes, size_t offset) {
    return static_cast<int>(numberAt(bytes, offset, 2));
}

// Takes up to `size` bytes off the front.
Bytes take(Bytes& from, size_t size) {
    const Bytes front = from.first(std::min(size, from.size()));
    from = from.subspan(front.size());
    return front;
}

std::string_view textOf(Bytes bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

std::string_view codeAt(Bytes bytes, size_t offset) {
    return offset + 4 <= bytes.size() ? textOf(bytes.subspan(offset, 4)) : "";
}

int videoEncodeTypeOf(std::string_view code) {
    if (code == "RV10" || code == "RV13") return SP_ENCODE_VIDEO_RV10;
    if (code == "RV20" || code == "RVTR") return SP_ENCODE_VIDEO_RV20;
    if (code == "RV30" || code == "RVT2") return SP_ENCODE_VIDEO_RV30;
    return code == "RV40" ? SP_ENCODE_VIDEO_RV40 : SP_ENCODE_VIDEO_UNKNOWN;
}

int audioEncodeTypeOf(std::string_view code) {
    if (code == "raac" || code == "racp") return SP_ENCODE_AUDIO_AAC;
    return code == "dnet" ? SP_ENCODE_AUDIO_AC3 : SP_ENCODE_AUDIO_UNKNOWN;
}

}  // namespace

void RmHeader::ReadMediaProperties(Bytes chunk) {
    constexpr size_t kFixedPart = 10 + 2 + 7 * 4;  // head, stream number, rates, sizes and times
    take(chunk, kFixedPart);
    auto takeWithSize = [&](size_t sizeOfSize) {
        const size_t size = numberAt(take(chunk, sizeOfSize), 0, sizeOfSize);
        return take(chunk, size);
    };
    takeWithSize(1);  // the stream's name
    const std::string_view mimeType = textOf(takeWithSize(1));
    const Bytes description = takeWithSize(4);
    if (mimeType == "audio/x-pn-realaudio") ReadAudio(description);
    if (mimeType == "video/x-pn-realvideo") ReadVideo(description);
}

void RmHeader::ReadVideo(Bytes description) {
    videoEncodeType = videoEncodeTypeOf(codeAt(description, 8));
    width = be16At(description, 12);
    height = be16At(description, 14);
    frameRate = be16At(description, 22);  // behind it, its fraction
}

void RmHeader::ReadAudio(Bytes description) {
    if (codeAt(description, 0) != ".ra\xFD") return;
    // Both later versions have the same fields, the last one with two more in front of them.
    const int version = be16At(description, 4);
    if (version == 3) {
        audioEncodeType = SP_ENCODE_AUDIO_UNKNOWN;
        sampleRate = 8000;
        sampleDepth = 16;
        channels = 1;
        return;
    }
    if (version != 4 && version != 5) return;
    const size_t format = version == 4 ? 48 : 54;
    const size_t code = version == 4 ? 62 : 66;
    const size_t extraData = version == 4 ? 73 : 78;
    sampleRate = be16At(description, format);
    sampleDepth = be16At(description, format + 4);
    channels = be16At(description, format + 6);
    audioEncodeType = audioEncodeTypeOf(codeAt(description, code));
    const size_t size = numberAt(description, extraData - 4, 4);
    take(description, extraData);
    const Bytes data = take(description, size);
    audioExtraData.assign(data.begin(), data.end());
}

}  // namespace Norvale::Avsplit
