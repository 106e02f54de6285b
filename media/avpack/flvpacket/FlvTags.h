#pragma once

#include "media/avpack/core/Package.h"

// The pieces of an FLV file: its header, the metadata, and a tag for each frame. Every writer
// returns the address behind what it wrote.
namespace Norvale::Avpack::Flv {

// What a file says of itself; always as long, so that it can be written again at the end.
struct MetaData {
    bool m_bVideoFlag = false, m_bAudioFlag = false;
    double m_dDuration = 0;  // seconds
    double m_dWidth = 0;
    double m_dHeight = 0;
    double m_dFrameRate = 0;
    double m_dSampleRate = 0;
    double m_dSampleSize = 0;  // bits
    bool m_bChannel = false;   // stereo
    double m_dFileSize = 0;
};
inline constexpr size_t kFrontSize = 13 + 283;  // header and metadata
uint8_t* writeFront(uint8_t* to, const MetaData& metaData, bool isStream);

// A tag for H.264. Its data stands at to + kVideoDataOffset already. It is shown `delay`
// later than decoded, or earlier, in two's complement.
enum class AvcPacket : uint8_t { Config = 0, Units = 1, End = 2 };
inline constexpr size_t kVideoDataOffset = 16;
inline constexpr size_t kVideoTagSize = kVideoDataOffset + 4;  // without the data
inline constexpr size_t kMaxVideoData = 0xFFFFFF - 5;
uint8_t* writeVideoTag(uint8_t* to, AvcPacket packet, bool isKey, uint32_t time, size_t dataSize,
                       uint32_t delay = 0);

// A tag for a frame of linear PCM.
inline constexpr size_t kAudioTagSize = 16;  // without the frame
inline constexpr size_t kMaxAudioData = 0xFFFFFF - 1;
uint8_t* writeAudioTag(uint8_t* to, const SGFrameInfo& frame, uint32_t time);

}  // namespace Norvale::Avpack::Flv
