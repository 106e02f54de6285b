#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

// The parameter sets of an H.265 stream, as far as picture headers and their readers need them.
// All readers take a unit's payload: no unit header, no emulation-prevention bytes.
namespace Norvale::Hevc {

struct SequenceSet {
    uint32_t id;
    uint32_t width;  // of the part that is shown
    uint32_t height;
    uint32_t codingBlocks;  // in a picture
    uint32_t timeScale;     // 0 when the stream does not tell its rate
    uint32_t unitsInTick;
};

struct PictureSet {
    uint32_t id;
    uint32_t sequenceId;
    bool dependentSlices;
    uint32_t extraSliceBits;
};

// Nothing for a set that breaks the standard's limits or is cut short.
std::optional<SequenceSet> readSequenceSet(std::span<const uint8_t> payload);
std::optional<PictureSet> readPictureSet(std::span<const uint8_t> payload);

inline constexpr uint32_t kSequenceSets = 16;
inline constexpr uint32_t kPictureSets = 64;

}  // namespace Norvale::Hevc
