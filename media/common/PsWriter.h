#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "media/common/PsFormat.h"
#include "media/common/StreamClocks.h"

namespace Norvale::Media {

// In what the program streams of the libraries differ, their tables apart.
struct PsStyle {
    uint32_t dts;  // where the clocks of the pictures start, in 90 kHz ticks
    uint32_t pts;
    // Pack headers and video packets are padded to whole 32-bit words, and only the first packet of
    // a picture has a time. Otherwise each has one, and the first of the stream also a DTS.
    // Pictures that are shown later than decoded always have both.
    bool isAligned = false;
};
inline constexpr PsStyle kPsPackager{50000, 60000};
inline constexpr PsStyle kPsNvps{56400, 60000};
inline constexpr PsStyle kPsConverter{0, 3600};
inline constexpr PsStyle kPsGd{50000, 60000, true};

// Turns each frame into a pack of an MPEG-2 program stream: the pack header, then `tables` (the map
// and the system header, or nothing), then PES packets.
//
// Both calls return the bytes written to `out`; 0, with the clocks unmoved, when the frame is empty
// or does not fit.
class PsWriter {
  public:
    explicit PsWriter(const PsStyle& style)
        : m_isAligned(style.isAligned), m_clocks{0, style.dts, style.pts, {}, 0} {}

    // Moves the clocks on by the step. With start codes, packets begin at those of four bytes, and
    // what stands before the first of all is left out.
    size_t video(std::span<uint8_t> out, std::span<const uint8_t> frame, PictureStep step,
                 bool hasStartCodes, std::span<const uint8_t> tables = {});

    // The frame has to fit into a single packet. Its time is the caller's.
    size_t audio(std::span<uint8_t> out, std::span<const uint8_t> frame, uint64_t pts,
                 std::span<const uint8_t> tables = {}) const;

    uint64_t time() const { return m_clocks.m_nVideoPts; }  // of the last picture

  private:
    struct Clocks {
        uint64_t m_nScrb;
        uint64_t m_nDts;
        uint64_t m_nVideoPts;
        Steps steps;
        int64_t delay = 0;  // of the last picture, until it is shown
    };

    // Both take their room from the front of `out`; false when there is not enough.
    bool beginPack(std::span<uint8_t>& out, uint64_t scr, std::span<const uint8_t> tables) const;
    bool addVideoPes(std::span<uint8_t>& out, Ps::PesTimes times, const Clocks& clocks,
                     std::span<const uint8_t> payload) const;
    size_t headerData(Ps::PesTimes times, size_t payload) const;

    const bool m_isAligned;
    bool m_bFirst = true;  // no picture was written yet
    Clocks m_clocks;
};

}  // namespace Norvale::Media
