#include "tests/support/media/SourceStream.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <sstream>
#include <stdexcept>
#include <utility>

#include "tests/support/Ffmpeg.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/MediaFile.h"

using namespace Norvale::Avpack;

namespace {

struct Codec {
    const char* name;
    const char* format;  // the raw stream's, for ffmpeg
    uint32_t encode;
    const char* encoder;
    int samples = 0;  // of an audio frame; sample encodings are cut into blocks of 40 ms
};

constexpr Codec kCodecs[] = {
    {"h264", "h264", SG_ENCODE_VIDEO_HI_H264,
     "libx264 -preset ultrafast -tune fastdecode -x264-params scenecut=0:b-adapt=0"},
    {"hevc", "hevc", SG_ENCODE_VIDEO_NV_H265,
     "libx265 -preset ultrafast -x265-params "
     "log-level=error:pools=1:frame-threads=1:scenecut=0:bframes=0"},
    {"mpeg4", "m4v", SG_ENCODE_VIDEO_MPEG4, "mpeg4 -bsf:v dump_extra=freq=keyframe"},
    {"mpeg2video", "mpeg2video", SG_ENCODE_VIDEO_MPEG2, "mpeg2video"},
    {"mpeg1video", "mpeg1video", SG_ENCODE_VIDEO_MPEG2, "mpeg1video"},
    {"mjpeg", "mjpeg", SG_ENCODE_VIDEO_JPEG, "mjpeg -pix_fmt yuvj420p"},
    {"aac", "adts", SG_ENCODE_AUDIO_AAC, "aac", 1024},
    {"mp2", "mp2", SG_ENCODE_AUDIO_MP2, "mp2", 1152},
    {"mp3", "mp3", SG_ENCODE_AUDIO_MP3, "libmp3lame -write_xing 0 -id3v2_version 0", 1152},
    {"pcm_alaw", "alaw", SG_ENCODE_AUDIO_G711A, "pcm_alaw"},
    {"pcm_mulaw", "mulaw", SG_ENCODE_AUDIO_G711U, "pcm_mulaw"},
    {"pcm_s16le", "s16le", SG_ENCODE_AUDIO_PCM16, "pcm_s16le"},
};

// What ffmpeg warns of while it makes and reads raw streams, such as estimated durations, is no
// fault of theirs.
const std::string kQuiet = "-v error ";

// By itself ffmpeg looks at 5 MB of a stream, which may be a single picture.
const std::string kLongProbe = "-probesize 100M ";

const Codec& findCodec(const std::string& name) {
    for (const Codec& codec : kCodecs)
        if (name == codec.name) return codec;
    throw std::runtime_error("no test material for " + name);
}

SourceStream read(const TempFolder& folder, const Codec& codec) {
    SourceStream stream;
    std::string bytes = folder.read("raw");
    stream.bytes.assign(bytes.begin(), bytes.end());
    stream.codec = codec.name;
    return stream;
}

void addFrame(SourceStream& stream, SGFrameInfo frame, size_t size) {
    size_t at = 0;
    if (!stream.frames.empty()) {
        const SGFrameInfo& last = stream.frames.back();
        at = static_cast<size_t>(last.frame_pointer - stream.bytes.data()) + last.frame_size;
    }
    frame.struct_size = sizeof frame;
    frame.frame_pointer = &stream.bytes.at(at);
    frame.frame_size = static_cast<uint32_t>(std::min(size, stream.bytes.size() - at));
    frame.frame_time =
        static_cast<uint32_t>(1000 * stream.frameSeconds * double(stream.frames.size() + 1));
    stream.frames.push_back(frame);
}

uint32_t subTypeOf(const std::string& pictureType, const Codec& codec) {
    if (codec.encode == SG_ENCODE_VIDEO_JPEG) return SG_FRAME_SUB_TYPE_JPEG_FRAME;
    if (pictureType == "I") return SG_FRAME_SUB_TYPE_I;
    return pictureType == "P" ? SG_FRAME_SUB_TYPE_P : SG_FRAME_SUB_TYPE_B;
}

std::vector<size_t> packetSizes(const std::string& path) {
    TempFolder folder;
    ffmpeg(kQuiet + "-i " + quoted(path) + " -c copy -f framecrc " + folder.path("out"));
    std::vector<size_t> sizes;
    std::istringstream lines(folder.read("out"));
    for (std::string line; std::getline(lines, line);) {
        size_t size;
        if (sscanf(line.c_str(), "0, %*d, %*d, %*d, %zu", &size) == 1) sizes.push_back(size);
    }
    return sizes;
}

// Cuts the raw stream at `path` into pictures; `frame` holds what they have in common.
void addPictures(SourceStream& stream, const std::string& path, const Codec& codec,
                 SGFrameInfo frame) {
    frame.frame_type = SG_FRAME_TYPE_VIDEO;
    frame.frame_encode = codec.encode;
    // Decoded frames know their kind, and the packet that they came from by its position.
    std::vector<ProbeRow> rows =
        probe(path, "packet=pos,size:frame=pkt_pos,pict_type", kQuiet + kLongProbe);
    std::map<std::string, std::string> kinds;
    for (const ProbeRow& row : rows)
        if (row.section == "frame") kinds[row["pkt_pos"]] = row["pict_type"];
    for (const ProbeRow& row : rows) {
        if (row.section != "packet") continue;
        frame.frame_sub_type = subTypeOf(kinds[row["pos"]], codec);
        addFrame(stream, frame, std::stoul(row["size"]));
    }
}

// A stream inside a container, named as ffmpeg's options do: "v:0".
struct ContainedStream {
    ProbeRow format;
    std::vector<ProbeRow> packets;

    ContainedStream(const std::string& path, const std::string& name) {
        for (const ProbeRow& row : probe(path,
                                         "stream=codec_name,width,height,r_frame_rate,sample_rate,"
                                         "channels:packet=pts_time,size",
                                         kQuiet + "-select_streams " + name)) {
            if (row.section == "packet") packets.push_back(row);
            if (!row["codec_name"].empty()) format = row;
        }
        if (packets.empty()) throw std::runtime_error(path + " has no stream " + name);
    }
    uint32_t number(const std::string& key) const {
        return static_cast<uint32_t>(std::stoul(format[key]));
    }
};

// The bytes and times of a stream, of which `folder` gets the raw file.
SourceStream extract(const TempFolder& folder, const std::string& path, const std::string& name,
                     const ContainedStream& contained) {
    const Codec& codec = findCodec(contained.format["codec_name"]);
    // The raw stream needs what some containers keep apart.
    const bool isMpeg4 = codec.encode == SG_ENCODE_VIDEO_MPEG4;
    ffmpeg(kQuiet + "-i " + quoted(path) + " -map 0:" + name + " -c copy " +
           (isMpeg4 ? "-bsf:v dump_extra=freq=keyframe " : "") + "-f " + codec.format + " " +
           folder.path("raw"));
    SourceStream stream = read(folder, codec);
    for (const ProbeRow& packet : contained.packets) {
        const std::string time = packet["pts_time"];
        stream.times.push_back(time.empty() || time == "N/A" ? NAN : 1000 * std::stod(time));
    }
    return stream;
}

}  // namespace

bool SourceStream::isKey(size_t i) const {
    return frames[i].frame_type == SG_FRAME_TYPE_AUDIO ||
           frames[i].frame_sub_type == SG_FRAME_SUB_TYPE_I ||
           frames[i].frame_sub_type == SG_FRAME_SUB_TYPE_JPEG_FRAME;
}

SourceStream makeVideo(const VideoOptions& options) {
    const Codec& codec = findCodec(options.codec);
    TempFolder folder;
    const std::string path = folder.path("raw"), rate = std::to_string(options.rate);
    ffmpeg(kQuiet + "-f lavfi -i testsrc2=size=" + std::to_string(options.width) + "x" +
           std::to_string(options.height) + ":rate=" + rate + " -frames:v " +
           std::to_string(options.count) + " -threads 1 -c:v " + codec.encoder + " -g " +
           std::to_string(options.keyInterval) +
           (options.bFrames ? " -bf " + std::to_string(options.bFrames) : "") + " " +
           options.encoder + " -f " + codec.format + " " + path);
    const std::string reader = kQuiet + kLongProbe + "-framerate " + rate;

    SourceStream stream = read(folder, codec);
    stream.frameSeconds = 1.0 / options.rate;
    SGFrameInfo frame{};
    frame.width = static_cast<uint32_t>(options.width);
    frame.heigth = static_cast<uint32_t>(options.height);
    frame.frame_rate = static_cast<uint32_t>(options.rate);
    addPictures(stream, path, codec, frame);
    stream.decoded = decodedPictures(path, reader);
    return stream;
}

SourceStream makeAudio(const AudioOptions& options) {
    const Codec& codec = findCodec(options.codec);
    TempFolder folder;
    const std::string path = folder.path("raw");
    const std::string rate = std::to_string(options.sampleRate);
    const std::string channels = std::to_string(options.channels);
    ffmpeg(kQuiet + "-f lavfi -i sine=frequency=" + std::to_string(options.frequency) +
           ":sample_rate=" + rate + ":duration=" + std::to_string(options.seconds) + " -ac " +
           channels + " -c:a " + codec.encoder + " -f " + codec.format + " " + path);

    const bool isCut = codec.samples == 0;
    const int samples = isCut ? options.sampleRate / 25 : codec.samples;
    SourceStream stream = read(folder, codec);
    stream.frameSeconds = double(samples) / options.sampleRate;
    SGFrameInfo frame{};
    frame.frame_type = SG_FRAME_TYPE_AUDIO;
    frame.frame_encode = codec.encode;
    frame.sample_rate = static_cast<uint32_t>(options.sampleRate);
    frame.channels = static_cast<uint32_t>(options.channels);
    frame.bit_per_sample = 16;

    std::string reader = kQuiet;
    if (isCut) {
        reader += "-f " + std::string(codec.format) + " -ar " + rate + " -ac " + channels;
        const size_t sampleSize = codec.encode == SG_ENCODE_AUDIO_PCM16 ? 2 : 1;
        const size_t block = sampleSize * static_cast<size_t>(options.channels * samples);
        for (size_t at = 0; at < stream.bytes.size(); at += block) addFrame(stream, frame, block);
    } else {
        for (size_t size : packetSizes(path)) addFrame(stream, frame, size);
    }
    stream.decoded = {decodedSound(path, reader)};
    return stream;
}

SourceStream videoOf(const std::string& path) {
    TempFolder folder;
    const ContainedStream contained(path, "v:0");
    SourceStream stream = extract(folder, path, "v:0", contained);
    SGFrameInfo frame{};
    frame.width = contained.number("width");
    frame.heigth = contained.number("height");
    frame.frame_rate = contained.number("r_frame_rate");
    stream.frameSeconds = 1.0 / frame.frame_rate;
    addPictures(stream, folder.path("raw"), findCodec(stream.codec), frame);
    if (stream.frames.size() != stream.times.size())
        throw std::runtime_error(path + " has other pictures than its raw video");
    stream.decoded = decodedPictures(path, kQuiet);
    return stream;
}

SourceStream soundOf(const std::string& path) {
    TempFolder folder;
    const ContainedStream contained(path, "a:0");
    SourceStream stream = extract(folder, path, "a:0", contained);
    const Codec& codec = findCodec(stream.codec);
    SGFrameInfo frame{};
    frame.frame_type = SG_FRAME_TYPE_AUDIO;
    frame.frame_encode = codec.encode;
    frame.sample_rate = contained.number("sample_rate");
    frame.channels = contained.number("channels");
    frame.bit_per_sample = 16;
    // Frames with headers are cut by these, other sound as the container has it.
    if (codec.samples)
        for (size_t size : packetSizes(folder.path("raw"))) addFrame(stream, frame, size);
    else
        for (const ProbeRow& packet : contained.packets)
            addFrame(stream, frame, std::stoul(packet["size"]));
    stream.decoded = {decodedSound(path, kQuiet)};
    return stream;
}

SourceStream inPieces(SourceStream sound, size_t size) {
    const std::vector<SGFrameInfo> frames = std::exchange(sound.frames, {});
    for (size_t at = 0; at < sound.bytes.size(); at += size) {
        SGFrameInfo piece = frames.back();
        for (size_t i = frames.size(); i-- > 0 && frames[i].frame_pointer >= &sound.bytes[at];)
            piece.frame_time = frames[i].frame_time;
        piece.frame_pointer = &sound.bytes[at];
        piece.frame_size = static_cast<uint32_t>(std::min(size, sound.bytes.size() - at));
        piece.sample_rate = 16000;
        piece.channels = 1;
        sound.frames.push_back(piece);
    }
    return sound;
}

std::vector<SGFrameInfo> interleave(const std::vector<const SourceStream*>& streams) {
    std::vector<SGFrameInfo> all;
    for (const SourceStream* stream : streams)
        all.insert(all.end(), stream->frames.begin(), stream->frames.end());
    std::stable_sort(all.begin(), all.end(), [](const SGFrameInfo& a, const SGFrameInfo& b) {
        return a.frame_time < b.frame_time;
    });
    return all;
}
