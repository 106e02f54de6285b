#pragma once

#include <vector>

#include "tests/media/avsplit/AnyCut.h"
#include "tests/support/media/SourceStream.h"

// Compares what an analyzer cuts out of a container with what is in it: with videoOf and soundOf a
// file that ffmpeg has made, or with the frames that our packager was given. For a new format:
//
//     SourceStream video = videoOf(samplePath("h264_aac.ts"));
//     std::vector<OwnedFrame> frames = parseInBlocks(SP_STREAM_TYPE_TS, sample("h264_aac.ts"),
//     {1400}); expectPictures(frames, video); EXPECT_EQ(differencesByCut(SP_STREAM_TYPE_TS,
//     sample("h264_aac.ts"), 1), "");

// Which time a frame is to have.
enum class Stamp {
    kOwn,
    kNext,  // that of the frame behind it, whose beginning has shown its end
    kAny,
};

// The same pictures in the same order: kind, size in bytes and in pixels, number, time. Together
// they have the same bytes, or at least decode to the same pictures.
void expectPictures(const std::vector<OwnedFrame>& frames, const SourceStream& video,
                    Stamp stamp = Stamp::kOwn);

// The same for sound. Containers may hold several frames of it in one piece: then only the bytes
// and the times of the pieces count.
void expectSound(const std::vector<OwnedFrame>& frames, const SourceStream& sound,
                 Stamp stamp = Stamp::kOwn);

// What the writer of that name, as components ask for it, makes of the frames.
std::vector<uint8_t> packed(const char* name,
                            const std::vector<Norvale::Avpack::SGFrameInfo>& frames);
