#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "media/common/PsFormat.h"
#include "media/common/StreamClocks.h"

namespace Norvale::Media {

// Moves an SCR of 90 kHz ticks on from `last` to `now`, in milliseconds; `last` becomes `now`. A
// clock that went back is one of 16 bits that wrapped. The first step, from 0, leads to SCR 0.
uint64_t calc_scr(uint64_t now, uint64_t& last, uint64_t& scr);

// Turns frames into a program stream of the ZEDI layout: only the first PES packet of a picture has
// headers in front and a time; sound is bare PES packets, but for a map in front of sound that the
// last one doesn't name.
//
// Both calls return the bytes written to `out`; 0, with the clock unmoved, when the frame is empty
// or does not fit.
class ZediPs {
  public:
    // `map` comes with an I picture, and its frame rate holds until the next one. It names
    // the sound that came last.
    size_t video(std::span<uint8_t> out, std::span<const uint8_t> frame, const Ps::Map* map,
                 std::optional<PictureStep> told = {});
    size_t audio(std::span<uint8_t> out, std::span<const uint8_t> frame, Ps::AudioType type,
                 uint64_t time);

    uint64_t time() const { return m_nSrc; }  // of the last picture, in 90 kHz ticks

  private:
    uint64_t m_ticks = 0;       // of the pictures, of 90 kHz
    uint64_t m_nTimeStamp = 0;  // the same in milliseconds
    uint64_t m_nSrc = 0;        // SCR
    Ps::Map m_map{.audioType = Ps::kG711A};
    Steps m_steps;
};

}  // namespace Norvale::Media
