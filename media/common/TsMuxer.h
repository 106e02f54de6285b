#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "media/common/StreamClocks.h"

namespace Norvale::Media {

// In what the transport streams of the libraries differ.
struct TsStyle {
    bool tablesBeforeKeyFrames;  // also, and not only before every tenth frame of a stream
    uint8_t audioType;           // stream_type in the program map
    uint8_t audioStreamId;       // of the PES packets
};
inline constexpr TsStyle kTsPackager{false, 0x03, 0xE0};
inline constexpr TsStyle kTsConverter{true, 0x04, 0xBD};

// stream_type in the program map
enum class TsVideo : uint8_t {
    kNone = 0,
    Mpeg2 = 0x02,
    H265 = 0x06,  // as private data, which a descriptor names
    Mpeg4 = 0x10,
    H264 = 0x1B
};

// Turns frames into the packets of an MPEG-2 transport stream with one video and one audio stream.
// Each frame becomes a PES packet and fills whole transport packets, the first with the clock.
//
// Both calls return the bytes written to `out`; 0, with clock and counters unmoved, when the frame
// is empty or its packets don't fit.
class TsMuxer {
  public:
    explicit TsMuxer(const TsStyle& style) : m_style(style) {}

    // Moves the clock on by the step; where there is none, by the last one, or as for a rate of 25.
    // kNone counts as the last codec.
    size_t Video2Ts(std::span<uint8_t> out, std::span<const uint8_t> frame, TsVideo codec,
                    bool isKey, PictureStep step);
    // Leaves a picture out: the next one is so much later.
    void SkipVideo(PictureStep step);
    size_t Audio2Ts(std::span<uint8_t> out, std::span<const uint8_t> frame, int64_t time);

    int64_t time() const { return m_nTimeStamp; }  // of the last picture, in 90 kHz ticks

  private:
    struct Stream {
        uint16_t pid;
        int frameNumber = 0;        // 0 to 9; the tables go before 0
        int continuityCounter = 0;  // 0 to 15
    };
    struct Pes;

    size_t Pes2Ts(std::span<uint8_t> out, Pes pes, Stream& stream, bool withTables, TsVideo codec);

    const TsStyle m_style;
    Stream m_video{0x12};
    Stream m_audio{0x13};
    int64_t m_nTimeStamp = 0;
    int64_t m_skipped = 0;            // since the last picture
    TsVideo m_codec = TsVideo::H264;  // of the last picture
    PictureStep m_lastStep = 25;
    Steps m_steps;
};

}  // namespace Norvale::Media
