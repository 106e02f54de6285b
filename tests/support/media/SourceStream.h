#pragma once

#include <string>
#include <vector>

#include "media/avpack/include/sg_api.h"

// An elementary stream made by ffmpeg, cut into the frames that a writer takes.
struct SourceStream {
    std::vector<uint8_t> bytes;
    std::vector<Norvale::Avpack::SGFrameInfo> frames;  // in stream order; they point into `bytes`
    std::string codec;                                 // as ffprobe names it
    double frameSeconds = 0;
    std::vector<std::string> decoded;  // decodedPictures, or decodedSound alone
    std::vector<double> times;         // when to show the frames, in ms, as the container says it;
                                       // NAN where it doesn't, and empty without a container

    SourceStream() = default;
    SourceStream(SourceStream&&) = default;  // not copied: the frames point into it

    bool isVideo() const { return frames[0].frame_type == Norvale::Avpack::SG_FRAME_TYPE_VIDEO; }
    bool isKey(size_t i) const;
};

struct VideoOptions {
    const char* codec = "h264";  // or "mpeg4", "mjpeg", "hevc", "mpeg2video"
    int width = 320;
    int height = 240;
    int rate = 25;
    int count = 50;
    int keyInterval = 12;
    int bFrames = 0;
    const char* encoder = "";  // further options of the encoder
};
SourceStream makeVideo(const VideoOptions& options);

struct AudioOptions {
    const char* codec = "aac";  // or "mp2", "pcm_alaw", "pcm_mulaw", "pcm_s16le"
    int sampleRate = 44100;
    int channels = 1;
    double seconds = 2;
    int frequency = 440;  // of the tone
};
SourceStream makeAudio(const AudioOptions& options);

// The sound as MPEG streams hold it: in pieces of that size, which begin anywhere and don't tell
// the format. Each has the time of the first frame that begins in it.
SourceStream inPieces(SourceStream sound, size_t size);

// The first video or sound stream of a media file, taken out of its container by ffmpeg.
SourceStream videoOf(const std::string& path);
SourceStream soundOf(const std::string& path);

// The frames of several streams as a recorder hands them on, by their time.
std::vector<Norvale::Avpack::SGFrameInfo> interleave(
    const std::vector<const SourceStream*>& streams);
