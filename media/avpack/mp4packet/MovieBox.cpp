#include "media/avpack/mp4packet/MovieBox.h"

#include <algorithm>

#include "media/avpack/mp4packet/SampleEntries.h"

namespace Norvale::Avpack::Mp4 {
namespace {

constexpr uint32_t kMovieTimeScale = 90000;

// The duration of a track's samples in the movie's ticks. In single precision, whose error no
// player shows.
uint64_t samplesDuration(const Track& track) {
    if (track.timeScale == 0) return 0;
    return static_cast<uint64_t>(static_cast<float>(track.duration()) /
                                 static_cast<float>(track.timeScale) *
                                 static_cast<float>(kMovieTimeScale));
}

uint64_t movieDuration(const Track& track) {
    return samplesDuration(track) + static_cast<uint64_t>(track.begin);
}

// The times in a box have 32 bits, or all 64 where one needs them, which the box's version tells.
class Times {
  public:
    Times(BoxWriter& out, uint64_t longest, uint32_t flags = 0)
        : m_out(out), m_areLong(longest >= UINT32_MAX) {
        out.put32((m_areLong ? 1u << 24 : 0) | flags);
    }
    void put(uint64_t time) {
        m_areLong ? m_out.put64(time) : m_out.put32(static_cast<uint32_t>(time));
    }

  private:
    BoxWriter& m_out;
    const bool m_areLong;
};

void matrix(BoxWriter& out) {
    for (uint32_t value : {0x10000, 0, 0, 0, 0x10000, 0, 0, 0, 0x40000000}) out.put32(value);
}

// ---- What stands in the boxes. Most begin with a version of 0 and their flags. ----

void mvhd(BoxWriter& out, const Movie& movie) {
    uint64_t duration = 0;
    uint32_t count = 0;
    for (const auto& track : movie.tracks)
        if (track) duration = std::max(duration, movieDuration(*track)), ++count;
    Times times(out, duration);
    times.put(movie.created);
    times.put(movie.created);
    out.put32(kMovieTimeScale);
    times.put(duration);
    out.put32(0x10000);  // normal speed
    out.put16(0x100);    // full volume
    out.zeros(10);
    matrix(out);
    out.zeros(24);
    out.put32(count + 1);
}

void tkhd(BoxWriter& out, const Track& track) {
    const uint64_t duration = movieDuration(track);
    Times times(out, duration, track.traits & kExt ? 0 : 0xF);  // players pass over private data
    times.put(track.created);
    times.put(track.created);
    out.put32(track.codec->frameType);
    out.put32(0);
    times.put(duration);
    out.zeros(12);
    out.put16(track.traits & kAudio ? 0x100 : 0);
    out.put16(0);
    matrix(out);
    out.put32(track.width << 16);
    out.put32(track.height << 16);
}

// The track begins with a piece of nothing.
void elst(BoxWriter& out, const Track& track) {
    constexpr uint64_t kNothing = ~0ull;
    constexpr uint32_t kNormalSpeed = 0x10000;
    const uint64_t begin = static_cast<uint64_t>(track.begin), duration = samplesDuration(track);
    Times times(out, std::max(begin, duration));
    out.put32(2);
    times.put(begin);
    times.put(kNothing);
    out.put32(kNormalSpeed);
    times.put(duration);
    times.put(0);
    out.put32(kNormalSpeed);
}

void mdhd(BoxWriter& out, const Track& track) {
    Times times(out, track.duration());
    times.put(track.created);
    times.put(track.created);
    out.put32(track.timeScale);
    times.put(track.duration());
    out.put16(0x55C4);  // undetermined language
    out.put16(0);
}

void hdlr(BoxWriter& out, const Track& track) {
    const auto [code, name] = track.traits & kVideo   ? std::pair("vide", "VideoHandler")
                              : track.traits & kAudio ? std::pair("soun", "SoundHandler")
                                                      : std::pair("NVAV", "NVAVExtHandler");
    out.zeros(8);
    out.putCode(code);
    out.zeros(12);
    out.put({reinterpret_cast<const uint8_t*>(name), std::strlen(name) + 1});
}

void vmhd(BoxWriter& out, const Track&) {
    out.put32(1);
    out.zeros(8);
}

void smhd(BoxWriter& out, const Track&) {
    out.zeros(8);
}

void oneEntry(BoxWriter& out, const Track&) {
    out.put32(0);
    out.put32(1);
}

void url(BoxWriter& out, const Track&) {
    out.put32(1);  // the media data is in this file
}

void fourZeros(BoxWriter& out, const Track&) {
    out.put32(0);
}

void stts(BoxWriter& out, const Track& track) {
    out.put32(0);
    track.times.write(out);
}

void ctts(BoxWriter& out, const Track& track) {
    out.put32(1u << 24);  // version 1: with signs
    track.delays.write(out);
}

void stsc(BoxWriter& out, const Track& track) {
    oneEntry(out, track);
    for (int i = 0; i < 3; ++i) out.put32(1);  // from chunk 1 on: 1 sample, of description 1
}

void stsz(BoxWriter& out, const Track& track) {
    out.zeros(8);
    out.put32(track.sizes.count());
    out.put(track.sizes.bytes());
}

template <EntryTable Track::*table>
void entries(BoxWriter& out, const Track& track) {
    out.put32(0);
    out.put32((track.*table).count());
    out.put((track.*table).bytes());
}

// ---- The tree of a track ----

struct Row {
    size_t depth;
    const char* code;
    uint32_t needs = 0;  // the traits that a track must have; without them no box
    void (*content)(BoxWriter& out, const Track& track) = nullptr;  // in front of the inner boxes
};

// Every sample is a chunk of its own.
constexpr Row kTrackBoxes[] = {
    {0, "trak"},
    {1, "tkhd", 0, tkhd},
    {1, "edts", kLate},
    {2, "elst", kLate, elst},
    {1, "mdia"},
    {2, "mdhd", 0, mdhd},
    {2, "hdlr", 0, hdlr},
    {2, "minf"},
    {3, "vmhd", kVideo, vmhd},
    {3, "smhd", kAudio, smhd},
    {3, "dinf"},
    {4, "dref", 0, oneEntry},
    {5, "url ", 0, url},
    {3, "stbl"},
    {4, "stsd", 0, oneEntry},
    {5, "avc1", kH264, visualEntry},
    {6, "avcC", kH264, avcC},
    {5, "mp4v", kMpeg4, visualEntry},
    {6, "esds", kMpeg4, esds},
    {5, "jpeg", kJpeg, visualEntry},
    {5, "mp4a", kAudio, soundEntry},
    {6, "esds", kAudio | kIso, esds},
    {6, "wave", kAudio | kQuickTime},
    {7, "frma", kAudio | kQuickTime, frma},
    {7, "mp4a", kAudio | kQuickTime, fourZeros},
    {7, "esds", kAudio | kQuickTime, esds},
    {5, "NVAV", kExt, privateEntry},
    {4, "stts", 0, stts},
    {4, "ctts", kReordered, ctts},
    {4, "stss", kVideo, entries<&Track::keys>},
    {4, "stsc", 0, stsc},
    {4, "stsz", 0, stsz},
    {4, "stco", k32Bit, entries<&Track::positions>},
    {4, "co64", k64Bit, entries<&Track::positions>},
};

void writeTrack(BoxWriter& out, const Track& track) {
    size_t open[8], depth = 0;
    auto closeDownTo = [&](size_t end) {
        while (depth > end) out.close(open[--depth]);
    };
    for (const Row& row : kTrackBoxes) {
        if (row.needs & ~track.traits) continue;
        closeDownTo(row.depth);
        open[depth++] = out.open(row.code);
        if (row.content) row.content(out, track);
    }
    closeDownTo(0);
}

}  // namespace

void writeMovie(BoxWriter& out, const Movie& movie) {
    const size_t moov = out.open("moov");
    const size_t header = out.open("mvhd");
    mvhd(out, movie);
    out.close(header);
    for (const auto& track : movie.tracks)
        if (track) writeTrack(out, *track);
    out.close(moov);
}

}  // namespace Norvale::Avpack::Mp4
