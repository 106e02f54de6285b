#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>

#include "media/avsplit/streams/FrameCollector.h"
#include "media/avsplit/vendors/HikPsMap.h"

namespace Norvale::Avsplit {

// Takes the frames out of the program streams of HIK recorders. Their packets tell which of them
// belong to one frame.
class CMPEG2PSDemux {
  public:
    explicit CMPEG2PSDemux(std::function<void(SP_FRAME_INFO&)> output)
        : m_output(std::move(output)) {}

    // Returns how many of the bytes it is done with; the others are to be given again. An H.264
    // picture is held until the next frame begins.
    size_t ParseStream(std::span<unsigned char> bytes);
    void Flush();
    // Drops what was collected.
    void Clear();
    // Reads the bytes of one whole frame.
    void ParseFrame(std::span<unsigned char> bytes);
    // The frames that were handed out are no longer in use.
    void ReleaseFrames() { m_frames.Release(); }

  private:
    enum Kind { kBFrame, kPFrame, kIFrame, kAudio, kPrivate };
    struct Unit {
        Kind kind = kPFrame;
        uint32_t timeStamp = 0;  // in 45 kHz ticks
        HikPsInfo info;
    };
    // Of the audio, as the head of a file tells it.
    struct MediaHead {
        int channels, bitsPerSample, sampleRate;
    };

    std::optional<size_t> FindBeginning(std::span<const unsigned char> bytes);
    int ParsePES(std::span<unsigned char> bytes);
    int ParsePackHeader(std::span<const unsigned char> bytes);
    bool ParseElementary(std::span<unsigned char> packet);
    void ProcessUnit();
    void ProcessFrame(const Unit& unit);
    bool DescribePicture(const Unit& unit, SP_FRAME_INFO& frame);
    void DescribeSound(const Unit& unit, SP_FRAME_INFO& frame) const;

    const std::function<void(SP_FRAME_INFO&)> m_output;
    bool m_isFrame = false;  // the bytes are one whole frame
    bool m_isLost = true;    // a pack has to be found
    bool m_hasBegun = false;
    std::optional<MediaHead> m_stMediaInfo;

    bool m_hasMap = false;
    Kind m_packKind = kPFrame;  // what a picture of the pack is, if it's no B frame
    Unit m_stCurrentUnit;
    FrameCollector m_frames;
    std::optional<Unit> m_heldUnit;  // whose frame is collected, and whole as far as is known
    uint32_t m_dwLastVideoTimeStamp = 0;
    int m_dwFrameInPBBGroup = 0;  // the next B frame's place behind its P frame; 0: none may come
};

}  // namespace Norvale::Avsplit
