#include "media/avsplit/files/MkvParts.h"

#include <algorithm>
#include <bit>
#include <string_view>

#include "media/common/AvcConfig.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit::Mkv {

using Ebml::Bytes;
using Ebml::Element;
using Ebml::takeElement;

namespace {

constexpr size_t kLongestHeader = 64 << 10;  // it is copied for every key frame

template <class Use>
void forEach(Bytes elements, Use use) {
    for (Element element = takeElement(elements); element.id; element = takeElement(elements))
        use(element);
}

int encodeTypeOf(Bytes codecId, Bytes codecPrivate) {
    constexpr uint16_t kMuLaw = 7;  // WAVE_FORMAT_MULAW
    struct Codec {
        std::string_view id;
        int encodeType;
    };
    constexpr Codec kCodecs[] = {
        {"V_MPEG4/ISO/AVC", SP_ENCODE_VIDEO_NV_H264}, {"V_MPEG4/ISO/ASP", SP_ENCODE_VIDEO_MPEG4},
        {"A_PCM/INT/LIT", SP_ENCODE_AUDIO_PCM},       {"A_AAC", SP_ENCODE_AUDIO_AAC},
        {"A_MPEG/L3", SP_ENCODE_AUDIO_MP3},           {"A_MS/ACM", SP_ENCODE_AUDIO_G711A},
    };
    const std::string_view id(reinterpret_cast<const char*>(codecId.data()), codecId.size());
    const auto codec =
        std::ranges::find_if(kCodecs, [&](const Codec& c) { return id.starts_with(c.id); });
    if (codec == std::end(kCodecs)) return 0;
    const bool isMuLaw = codec->encodeType == SP_ENCODE_AUDIO_G711A && codecPrivate.size() >= 2 &&
                         Media::readLe16(codecPrivate.data()) == kMuLaw;
    return isMuLaw ? int{SP_ENCODE_AUDIO_G711U} : codec->encodeType;
}

int samplingFrequency(const Element& element) {
    constexpr double kMost = 96000;
    double rate = element.value.size() == 4
                      ? std::bit_cast<float>(static_cast<uint32_t>(element.number()))
                      : std::bit_cast<double>(element.number());
    return rate >= 0 && rate <= kMost ? static_cast<int>(rate) : 8000;
}

void readVideo(Bytes video, SP_FRAME_INFO& frame) {
    frame.frameType = SP_FRAME_TYPE_VIDEO;
    frame.frameRate = 25;
    forEach(video, [&](const Element& element) {
        if (element.id == 0xB0) frame.width = static_cast<int>(element.number());
        if (element.id == 0xBA) frame.height = static_cast<int>(element.number());
    });
}

void readAudio(Bytes audio, SP_FRAME_INFO& frame) {
    frame.frameType = SP_FRAME_TYPE_AUDIO;
    frame.samplesPerSec = 8000;
    frame.channels = 1;
    frame.bitsPerSample = 16;
    forEach(audio, [&](const Element& element) {
        if (element.id == 0xB5) frame.samplesPerSec = samplingFrequency(element);
        if (element.id == 0x9F) frame.channels = static_cast<int>(element.number());
        if (element.id == 0x6264) frame.bitsPerSample = static_cast<int>(element.number());
    });
}

Track readTrack(Bytes entry) {
    Track track;
    track.frame.streamType = SP_STREAM_TYPE_MKV;
    Bytes codecId, codecPrivate;
    forEach(entry, [&](const Element& element) {
        switch (element.id) {
            case 0xD7:  // TrackNumber
                track.number = element.number();
                break;
            case 0x83:  // TrackType
                if (element.number() == 1) track.frame.frameType = SP_FRAME_TYPE_VIDEO;
                if (element.number() == 2) track.frame.frameType = SP_FRAME_TYPE_AUDIO;
                break;
            case 0x86:
                codecId = element.value;
                break;
            case 0x63A2:
                codecPrivate = element.value;
                break;
            case 0xE0:
                readVideo(element.value, track.frame);
                break;
            case 0xE1:
                readAudio(element.value, track.frame);
                break;
        }
    });
    track.frame.frameEncodeType = encodeTypeOf(codecId, codecPrivate);
    switch (track.frame.frameEncodeType) {
        case SP_ENCODE_VIDEO_NV_H264:
            track.codecHeader = Media::parameterSets(Media::readAvcConfig(codecPrivate));
            break;
        case SP_ENCODE_VIDEO_MPEG4:
            if (codecPrivate.size() <= kLongestHeader)
                track.codecHeader.assign(codecPrivate.begin(), codecPrivate.end());
            break;
        case SP_ENCODE_AUDIO_AAC:
            if (codecPrivate.size() >= 2) track.aac = Media::AacConfig::read(codecPrivate.data());
            break;
    }
    return track;
}

// The sizes that the laces of a block tell, which are all but the last frame's.
bool readXiphSizes(Bytes& lace, size_t count, std::vector<uint64_t>& sizes) {
    while (sizes.size() < count) {
        uint64_t size = 0;
        for (bool more = true; more; lace = lace.subspan(1)) {
            if (lace.empty()) return false;
            size += lace[0];
            more = lace[0] == 255;
        }
        sizes.push_back(size);
    }
    return true;
}

bool readEbmlSizes(Bytes& lace, size_t count, std::vector<uint64_t>& sizes) {
    while (sizes.size() < count) {
        const Ebml::Number number = Ebml::readNumber(lace);
        if (number.bytes == 0) return false;
        lace = lace.subspan(number.bytes);
        const int64_t size = sizes.empty()
                                 ? static_cast<int64_t>(number.value)
                                 : static_cast<int64_t>(sizes.back()) + number.difference();
        if (size < 0) return false;
        sizes.push_back(static_cast<uint64_t>(size));
    }
    return true;
}

}  // namespace

std::vector<Track> readTracks(Bytes elements) {
    std::vector<Track> tracks;
    forEach(elements, [&](const Element& element) {
        if (element.id == 0xAE) tracks.push_back(readTrack(element.value));
    });
    return tracks;
}

uint64_t findSeekPosition(Bytes seekHead, uint32_t id) {
    uint64_t found = 0;
    forEach(seekHead, [&](const Element& seek) {
        uint64_t seekId = 0, position = 0;
        forEach(seek.value, [&](const Element& element) {
            if (element.id == 0x53AB) seekId = element.number();
            if (element.id == 0x53AC) position = element.number();
        });
        if (seekId == id && !found) found = position;
    });
    return found;
}

bool readBlock(Bytes front, uint64_t size, Block& block) {
    block.sizes.clear();
    const Ebml::Number track = Ebml::readNumber(front);
    const size_t flagsAt = track.bytes + 2;  // behind the time
    if (track.bytes == 0 || flagsAt >= front.size()) return false;
    block.track = track.value;
    block.isMarkedKey = front[flagsAt] & 0x80;
    block.headSize = flagsAt + 1;

    enum Lacing { kNone = 0, kXiph = 2, kFixedSize = 4, kEbml = 6 };
    const int lacing = front[flagsAt] & 6;
    size_t count = 1;
    Bytes lace = front.subspan(block.headSize);
    if (lacing != kNone) {
        if (lace.empty()) return false;
        count = size_t{lace[0]} + 1;
        lace = lace.subspan(1);
        if (lacing == kXiph && !readXiphSizes(lace, count - 1, block.sizes)) return false;
        if (lacing == kEbml && !readEbmlSizes(lace, count - 1, block.sizes)) return false;
        block.headSize = front.size() - lace.size();
    }
    if (block.headSize > size) return false;
    uint64_t left = size - block.headSize;
    if (lacing == kFixedSize) {
        block.sizes.assign(count, left / count);
        return true;
    }
    for (uint64_t frame : block.sizes) {
        if (frame > left) return false;
        left -= frame;
    }
    block.sizes.push_back(left);
    return true;
}

}  // namespace Norvale::Avsplit::Mkv
