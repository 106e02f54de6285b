#pragma once

#include <span>

#include "tests/media/avremux/Convert.h"
#include "tests/media/avremux/ReadFiles.h"

// Three seconds of pictures and of a tone, and what must have become of them in each target, as
// others read it.

inline constexpr int kPictures = 75;
inline constexpr double kSeconds = 3;
inline constexpr int kTone = 1000;

struct Expected {
    SC_TYPE type;
    const char* sound;  // as ffmpeg names it; empty: the source's
    int rate;           // 0: the source's
    bool hasPictures = true;
};

inline constexpr Expected kFiles[] = {
    {SC_TS, "mp2", 16000},
    {SC_PS, "mp2", 16000},
    {SC_MP4, "aac", 0},
    {SC_FLV, "pcm_s16le", 11025},
    {SC_ASF_FILE, "pcm_s16le", 16000},
    {SC_MP4_NOSEEK, "aac", 0},
    {SC_AVI_FILE, "", 0},
    {SC_MOV, "aac", 0},
    {SC_MP464, "aac", 0},
    {SC_MOV64, "aac", 0},
    {SC_WAV_FILE, "pcm_s16le", 8000, false},
};

const SourceStream& video();
SourceStream makeTone(AudioOptions options);
void expectTone(const std::vector<int16_t>& pcm);

// Converts the source, which holds video() and the sound, to each target.
void expectAll(std::span<const Expected> targets, const std::string& source,
               const SourceStream& sound);
