#include "media/avsplit/streams/AviHeader.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <numeric>

#include "media/avsplit/include/avsplit.h"
#include "media/avsplit/tools/Convert.h"

namespace Norvale::Avsplit {
namespace {

using namespace Media;

struct Code {
    uint32_t code;
    int encodeType;
};

constexpr Code kVideoCodes[] = {
    {riffCode("XVID"), SP_ENCODE_VIDEO_MPEG4},     {riffCode("DIVX"), SP_ENCODE_VIDEO_MPEG4},
    {riffCode("FMP4"), SP_ENCODE_VIDEO_MPEG4},     {riffCode("M4S2"), SP_ENCODE_VIDEO_MPEG4},
    {riffCode("N264"), SP_ENCODE_VIDEO_MPEG4},     {riffCode("H264"), SP_ENCODE_VIDEO_HI_H264},
    {riffCode("X264"), SP_ENCODE_VIDEO_HI_H264},   {riffCode("MJPG"), SP_ENCODE_VIDEO_JPEG},
    {riffCode("HEVC"), SP_ENCODE_VIDEO_NV_H265},   {riffCode("MP43"), SP_ENCODE_VIDEO_MSMPEG4V3},
    {riffCode("MP42"), SP_ENCODE_VIDEO_MSMPEG4V2}, {riffCode("WMV1"), SP_ENCODE_VIDEO_WMV1},
    {riffCode("WMV2"), SP_ENCODE_VIDEO_WMV2},
};

constexpr Code kWaveTags[] = {
    {0x01, SP_ENCODE_AUDIO_PCM16}, {0x02, SP_ENCODE_MS_ADPCM},   {0x06, SP_ENCODE_AUDIO_G711A},
    {0x07, SP_ENCODE_AUDIO_G711U}, {0x14, SP_ENCODE_AUDIO_G723}, {0x55, SP_ENCODE_AUDIO_MP3},
    {0x40, SP_ENCODE_AUDIO_G721},  {0x44, SP_ENCODE_AUDIO_G729},
};

template <size_t count>
int encodeTypeOf(const Code (&codes)[count], uint32_t code) {
    auto found = std::ranges::find(codes, code, &Code::code);
    return found == std::end(codes) ? 0 : found->encodeType;
}

uint32_t upperCase(uint32_t fourcc) {
    char text[4];
    std::memcpy(text, &fourcc, sizeof text);
    CSPConvert::ToUpper(text, sizeof text);
    std::memcpy(&fourcc, text, sizeof text);
    return fourcc;
}

// A chunk's record; what is cut off stays zero.
template <class Record>
Record recordOf(std::span<const uint8_t> data) {
    Record record{};
    std::memcpy(&record, data.data(), std::min(data.size(), sizeof record));
    return record;
}

// Calls take(id, data) for each chunk of a list. The last one may be cut short.
template <class Take>
void forEachChunk(std::span<const uint8_t> list, Take take) {
    while (list.size() >= sizeof(Avi_Chunk)) {
        const auto head = recordOf<Avi_Chunk>(list);
        list = list.subspan(sizeof head);
        take(head.id, list.first(std::min<size_t>(head.size, list.size())));
        list = list.subspan(std::min(size_t{head.size} + head.size % 2, list.size()));
    }
}

void readRate(uint32_t rate, uint32_t scale, AviHeader& header) {
    header.frameRate = static_cast<int>(rate / scale);
    if (rate % scale == 0) return;
    const uint32_t divisor = std::gcd(rate, scale);
    for (rate /= divisor, scale /= divisor; std::max(rate, scale) > UINT16_MAX; rate /= 2)
        scale = std::max(scale / 2, 1u);
    header.rateValue = static_cast<uint16_t>(rate);
    header.rateDenominator = static_cast<uint16_t>(scale);
}

void readStream(std::span<const uint8_t> chunks, AviHeader& header) {
    Avi_StreamHeader stream;
    forEachChunk(chunks, [&](uint32_t id, std::span<const uint8_t> data) {
        const bool isVideo = stream.fccType == riffCode("vids");
        const bool isAudio = stream.fccType == riffCode("auds");
        if (id == riffCode("strh")) {
            stream = recordOf<Avi_StreamHeader>(data);
        } else if (id == riffCode("strf") && isVideo) {
            header.picture = recordOf<Avi_BitmapInfo>(data);
            header.videoEncodeType = encodeTypeOf(kVideoCodes, upperCase(stream.fccHandler));
            header.pictureClock = {stream.dwRate, stream.dwScale, stream.dwStart};
            if (stream.dwScale) readRate(stream.dwRate, stream.dwScale, header);
        } else if (id == riffCode("strf") && isAudio) {
            header.sound = recordOf<Avi_WaveFormat>(data);
            header.audioEncodeType = encodeTypeOf(kWaveTags, header.sound->wFormatTag);
            header.sampleSize = stream.dwSampleSize;
            header.soundClock = {stream.dwRate, stream.dwScale, stream.dwStart};
        } else if (id == riffCode("indx")) {
            header.goesOn = true;
        }
    });
}

}  // namespace

AviHeader readAviHeader(std::span<const uint8_t> list) {
    AviHeader header;
    forEachChunk(list, [&](uint32_t id, std::span<const uint8_t> data) {
        constexpr size_t kType = 4;
        if (id == riffCode("LIST") && data.size() >= kType) readStream(data.subspan(kType), header);
    });
    return header;
}

}  // namespace Norvale::Avsplit
