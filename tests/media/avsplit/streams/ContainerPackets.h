#pragma once

#include <string>
#include <vector>

#include "tests/media/avsplit/AnyCut.h"

// The frames of the first video or sound stream of a file that ffmpeg has made, as the container
// holds them; for codecs and times that ContainerFrames.h doesn't know.
struct ContainerPacket {
    bool isKey;
    double time;  // of decoding, in ms
    std::vector<uint8_t> bytes;
};
std::vector<ContainerPacket> packetsOf(const std::string& path, int frameType);

// The frames of this type have the packets' order, kinds and, if the format tells them, times.
// Frames without bytes are left out. Of each packet, `front` bytes are ffmpeg's own.
enum class Compare { kKinds, kTimes, kBytes, kTimesAndBytes };
void expectPackets(const std::vector<OwnedFrame>& frames, int frameType, const std::string& path,
                   Compare what, size_t front = 0);
