#include "media/avsplit/files/Mp4Movie.h"

#include <algorithm>

#include "media/avsplit/files/Mp4Boxes.h"
#include "media/avsplit/framework/FrameHelper.h"
#include "media/common/AvcConfig.h"

namespace Norvale::Avsplit::Mp4 {
namespace {

using Media::fourcc;

constexpr int64_t kLongestInfo = 64 << 10;  // of a decoder; it is copied for every key frame
constexpr size_t kMostTracks = 100;         // each may claim as many samples as the file has bytes

// What a descriptor of an "esds" box says of the coding.
struct DecoderConfig {
    uint8_t objectType = 0;
    Bytes info;  // for the decoder
};

// Takes a descriptor's tag and length off the front, and returns the length; -1 for another tag.
int64_t takeDescriptor(Bytes& bytes, uint8_t tag) {
    if (bytes.empty() || bytes[0] != tag) return -1;
    int64_t length = 0;
    size_t at = 1;
    for (bool more = true; more && at <= 4; ++at) {
        if (at >= bytes.size()) return -1;
        length = length << 7 | (bytes[at] & 0x7F);
        more = bytes[at] & 0x80;
    }
    bytes = bytes.subspan(at);
    return length;
}

Bytes behind(Bytes bytes, size_t count) {
    return bytes.subspan(std::min(count, bytes.size()));
}

DecoderConfig readEsds(Bytes esds) {
    constexpr uint8_t kStream = 3, kDecoder = 4, kDecoderInfo = 5;
    constexpr int64_t kShortestStream = 20, kStreamFields = 3, kDecoderFields = 13;
    Bytes rest = behind(esds, 4);
    const bool hasStream = !rest.empty() && rest[0] == kStream;
    if (hasStream && takeDescriptor(rest, kStream) < kShortestStream) return {};
    rest = behind(rest, kStreamFields);
    if (takeDescriptor(rest, kDecoder) < kDecoderFields || rest.empty()) return {};
    DecoderConfig config{rest[0], {}};
    rest = behind(rest, kDecoderFields);
    const int64_t length = takeDescriptor(rest, kDecoderInfo);
    if (length > 0 && length <= std::min<int64_t>(std::ssize(rest), kLongestInfo))
        config.info = rest.first(static_cast<size_t>(length));
    return config;
}

int videoEncoding(uint32_t entryType) {
    switch (entryType) {
        case fourcc("mp4v"):
            return SP_ENCODE_VIDEO_MPEG4;
        case fourcc("avc1"):
        case fourcc("avc2"):
            return SP_ENCODE_VIDEO_HI_H264;
        case fourcc("jpeg"):
            return SP_ENCODE_VIDEO_JPEG;
        case fourcc("s263"):
            return SP_ENCODE_VIDEO_H263;
        default:
            return SP_ENCODE_VIDEO_UNKNOWN;
    }
}

void describeVideo(const Box& entry, Track& track) {
    SP_FRAME_INFO& frame = track.frame;
    frame.frameType = SP_FRAME_TYPE_VIDEO;
    frame.streamType = SP_STREAM_TYPE_MP4;
    frame.deinterlace = SP_DEINTERLACE_NONE;
    frame.frameEncodeType = videoEncoding(entry.type);
    frame.width = number16(entry.body, 24);
    frame.height = number16(entry.body, 26);
    if (frame.frameEncodeType == SP_ENCODE_VIDEO_HI_H264) {
        const Media::AvcConfig config = Media::readAvcConfig(searchBox(entry.body, fourcc("avcC")));
        track.sps = Media::parameterSets({.sps = config.sps, .pps = {}});
        track.pps = Media::parameterSets({.sps = {}, .pps = config.pps});
    }
    if (frame.frameEncodeType == SP_ENCODE_VIDEO_MPEG4) {
        constexpr uint8_t kJpeg = 0x6C;
        const DecoderConfig config = readEsds(searchBox(entry.body, fourcc("esds")));
        if (config.objectType == kJpeg)
            frame.frameEncodeType = SP_ENCODE_VIDEO_JPEG;
        else
            track.mpeg4Config.assign(config.info.begin(), config.info.end());
    }
}

void describeSound(const Box& entry, Track& track) {
    SP_FRAME_INFO& frame = track.frame;
    frame.frameType = SP_FRAME_TYPE_AUDIO;
    frame.channels = number16(entry.body, 16);
    frame.bitsPerSample = number16(entry.body, 18);
    if (frame.bitsPerSample == 0) frame.bitsPerSample = 16;
    frame.samplesPerSec = number16(entry.body, 24);
    if (entry.type != fourcc("mp4a")) return;

    constexpr uint8_t kMpeg2Audio = 0x69, kMpeg1Audio = 0x6B;
    const DecoderConfig config = readEsds(searchBox(entry.body, fourcc("esds")));
    frame.frameEncodeType = config.objectType == kMpeg2Audio   ? SP_ENCODE_AUDIO_MP2
                            : config.objectType == kMpeg1Audio ? SP_ENCODE_AUDIO_MP3
                                                               : SP_ENCODE_AUDIO_AAC;
    if (frame.frameEncodeType != SP_ENCODE_AUDIO_AAC || config.info.size() < 2) return;
    track.aac = Media::AacConfig::read(config.info.data());
    describeAac(*track.aac, frame);
}

void readTrack(Bytes trak, int64_t fileSize, Movie& movie) {
    const Bytes mdia = findBox(trak, fourcc("mdia")), mdhd = findBox(mdia, fourcc("mdhd"));
    const uint32_t handler = number32(findBox(mdia, fourcc("hdlr")), 8);
    if (handler != fourcc("vide") && handler != fourcc("soun")) return;
    const Bytes stbl = findBox(findBox(mdia, fourcc("minf")), fourcc("stbl"));
    Bytes entries = behind(findBox(stbl, fourcc("stsd")), 8);
    const Box entry = takeBox(entries);
    if (!entry.type || movie.tracks.size() == kMostTracks) return;

    Track& track = movie.tracks.emplace_back();
    if (handler == fourcc("vide"))
        describeVideo(entry, track);
    else
        describeSound(entry, track);
    const bool hasLongTimes = !mdhd.empty() && mdhd[0] == 1;
    addSamples(stbl, number32(mdhd, hasLongTimes ? 20 : 12), fileSize, movie);
}

}  // namespace

bool readMovie(Bytes moov, int64_t fileSize, Movie& movie) {
    bool hasTrack = false;
    for (Box box = takeBox(moov); box.type; box = takeBox(moov)) {
        if (box.type != fourcc("trak")) continue;
        hasTrack = true;
        readTrack(box.body, fileSize, movie);
    }
    std::ranges::stable_sort(movie.samples, {}, &Sample::offset);
    return hasTrack;
}

}  // namespace Norvale::Avsplit::Mp4
