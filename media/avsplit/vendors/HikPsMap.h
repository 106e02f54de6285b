#pragma once

#include <cstdint>
#include <span>

#include "media/avsplit/include/avsplit.h"

namespace Norvale::Avsplit {

// What the program maps in the streams of HIK recorders say, in descriptors of their own. Each map
// overrides what it tells again.
struct HikPsInfo {
    int videoStreamType = 0;
    int audioStreamType = 0;

    SP_TIME time{};
    int width = 0;  // of what is to be shown
    int height = 0;
    bool isInterlaced = false;
    int bFrames = 0;          // between two others
    int ticksPerPicture = 0;  // of 90 kHz
    int sampleRate = 0;
    int bitRate = 0;
};

// Reads a map packet from its start code on; false when it is damaged.
bool readHikPsMap(std::span<const uint8_t> map, HikPsInfo& info);

// SP_ENCODE_VIDEO_TYPE or SP_ENCODE_AUDIO_TYPE; 0 for an unknown stream type.
int hikPsEncoding(int streamType);

}  // namespace Norvale::Avsplit
