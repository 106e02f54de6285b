#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "media/avsplit/include/avsplit.h"
#include "media/common/Adts.h"

// What the index of an MP4 file, its moov box, says of the frames: Mp4Movie.cpp reads the tracks,
// Mp4Samples.cpp the places of their frames.
namespace Norvale::Avsplit::Mp4 {

struct Track {
    SP_FRAME_INFO frame{};  // what all its frames have in common
    // What a decoder needs in front of key frames. H.264 parameter sets stand behind start codes.
    std::vector<uint8_t> sps, pps;
    std::vector<uint8_t> mpeg4Config;
    std::optional<Media::AacConfig> aac;

    bool isVideo() const { return frame.frameType == SP_FRAME_TYPE_VIDEO; }
};

struct Sample {
    int64_t offset;  // in the file, which holds all of it
    int32_t size;
    int32_t number;  // in its track, from 1
    int32_t rate;    // pictures a second
    uint16_t track;
    bool isKey;
};

struct Movie {
    std::vector<Track> tracks;    // video and sound
    std::vector<Sample> samples;  // of all tracks, in the order of the file
    int64_t sampleBytes = 0;
    bool isWhole = true;  // all samples lie in the file, none in fragments
};

// False when the bytes of the box hold no track.
bool readMovie(std::span<const uint8_t> moov, int64_t fileSize, Movie& movie);

// Adds the samples of the movie's last track, from its media information. What lies outside the
// file is left out, and so is what claims more bytes in all than the file has.
void addSamples(std::span<const uint8_t> stbl, uint32_t timeScale, int64_t fileSize, Movie& movie);

}  // namespace Norvale::Avsplit::Mp4
