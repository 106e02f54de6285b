#pragma once

#include <optional>

#include "media/avpack/include/sg_api.h"
#include "media/avpack/mp4packet/EntryTable.h"
#include "media/avpack/mp4packet/TimeTable.h"
#include "media/common/StreamClocks.h"

namespace Norvale::Avpack::Mp4 {

// What tracks differ by: each box names those that it goes with.
enum Trait : uint32_t {
    kVideo = 1 << 0,
    kAudio = 1 << 1,
    kExt = 1 << 2,  // private data
    kH264 = 1 << 3,
    kMpeg4 = 1 << 4,
    kJpeg = 1 << 5,
    kLate = 1 << 10,       // begins behind the pictures
    kReordered = 1 << 11,  // some pictures are decoded before others that are shown earlier
    // The same for all tracks of a file:
    kIso = 1 << 6,  // MP4 and 3GP
    kQuickTime = 1 << 7,
    k32Bit = 1 << 8,  // positions in the file
    k64Bit = 1 << 9,
};

// How the file holds frames of one encoding.
struct Codec {
    uint32_t frameType;  // SG_FRAME_TYPE; also the number of the track
    uint32_t encode;
    uint32_t traits;
    uint8_t objectType = 0;  // MPEG-4's number for the encoding
};
const Codec* findCodec(const SGFrameInfo& frame);  // null when the file can't hold the frame

// A frame as the file stores it: without the headers that the track's configuration replaces.
struct Sample {
    Sample(const Codec& codec, const SGFrameInfo& frame);

    bool isKey;
    std::span<const uint8_t> bytes;
    std::vector<uint8_t> config;  // MPEG-4 key frames bring it along
};

// One track: its format, which the first frame decides for the whole file, and the tables of its
// samples.
struct Track {
    // Times are the source's, if it tells: in 90 kHz ticks from the file's first picture on.
    using Time = std::optional<int64_t>;
    Track(const Codec& codec, const SGFrameInfo& first, uint32_t fileTraits, Time time);

    // Whether the frame is of the track's format. What it doesn't tell counts as the same.
    bool takes(const Codec& itsCodec, const SGFrameInfo& frame) const;
    // Whether no decoder could begin: the first key picture came without its parameter sets, as
    // their packet was lost. A later one has them.
    bool lacksParameterSets() const;

    // A sample is entered in two steps. Only the first one can run out of memory, and then nothing
    // has changed.
    void prepare();
    void add(Sample&& sample, size_t size, uint64_t position, Time time, int64_t delay) noexcept;

    // Samples that reach beyond a place in the file get lost. They are empty then. Returns where
    // the last one stands that stays, or 0.
    uint64_t loseFrom(uint64_t place) noexcept;

    uint64_t duration() const { return times.end(); }

    const Codec* codec;
    uint32_t traits;
    uint32_t created;             // seconds since 1904
    uint32_t timeScale = 0;       // ticks a second; private data has no time
    uint32_t sampleDuration = 0;  // the usual one
    int64_t begin = 0;            // of sound that comes late, in 90 kHz ticks
    uint32_t width = 0, height = 0;
    uint32_t channels = 0, bitsPerSample = 0;
    std::vector<uint8_t> config;  // for the decoder, as the sample entry holds it

    EntryTable sizes, positions;
    EntryTable keys;  // the numbers of the key frames, from 1
    TimeTable times;
    DelayTable delays;  // in the source's ticks, as pictures have one only if it tells times

  private:
    uint64_t placeOf(Time time) noexcept;

    Media::SoundClock m_soundClock;  // in the track's own ticks
};

// What a movie box describes.
struct Movie {
    uint32_t created;
    std::optional<Track> tracks[3];  // by frame type - 1
};

}  // namespace Norvale::Avpack::Mp4
