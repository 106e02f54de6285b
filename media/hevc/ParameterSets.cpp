#include "media/hevc/ParameterSets.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "media/common/BitReader.h"

namespace Norvale::Hevc {
namespace {

using Media::BitReader;

constexpr uint32_t kMaxSubLayers = 7;
constexpr uint32_t kMaxPictureSide = 65535;
constexpr uint32_t kMaxReferences = 16;
constexpr uint32_t kMaxReferenceSets = 64;
constexpr uint32_t kMaxLongTermReferences = 32;

void skipCodes(BitReader& bits, unsigned count) {
    while (count-- > 0) bits.ue();
}

void skipProfileTierLevel(BitReader& bits, uint32_t subLayers) {
    constexpr unsigned kProfile = 88, kLevel = 8;
    bits.skip(kProfile + kLevel);
    if (subLayers == 1) return;
    uint32_t present = bits.read(16);  // for each sub-layer: profile, level
    for (uint32_t layer = 0; layer + 1 < subLayers; ++layer) {
        if (present >> (15 - 2 * layer) & 1) bits.skip(kProfile);
        if (present >> (14 - 2 * layer) & 1) bits.skip(kLevel);
    }
}

void skipScalingLists(BitReader& bits) {
    for (unsigned size = 0; size < 4; ++size) {
        for (unsigned matrix = 0; matrix < 6; matrix += size == 3 ? 3 : 1) {
            if (!bits.flag()) {
                bits.ue();  // copied from another list
                continue;
            }
            if (size > 1) bits.se();
            skipCodes(bits, std::min(64u, 1u << (4 + 2 * size)));
        }
    }
}

// The distances of the pictures that one reference picture set names: the earlier ones from the
// nearest on, then the later ones in the same way. A set may be told by its differences from the
// one before it, which is why they have to be known at all.
using ReferenceSet = std::vector<int64_t>;

bool readReferenceSet(BitReader& bits, bool first, ReferenceSet& set) {
    ReferenceSet before = std::exchange(set, {});
    if (!first && bits.flag()) {
        bool negative = bits.flag();
        int64_t step = int64_t{bits.ue()} + 1;
        if (negative) step = -step;
        before.push_back(0);  // the picture that the set before belonged to
        for (int64_t distance : before) {
            bool kept = bits.flag() || bits.flag();  // used now, or else at least by others
            if (kept && distance + step != 0) set.push_back(distance + step);
        }
        std::sort(set.begin(), set.end(), [](int64_t a, int64_t b) {
            return (a < 0) != (b < 0) ? a < 0 : std::abs(a) < std::abs(b);
        });
    } else {
        uint32_t earlier = bits.ue(), later = bits.ue();
        if (earlier > kMaxReferences || later > kMaxReferences) return false;
        for (int sign : {-1, 1}) {
            int64_t distance = 0;
            for (uint32_t i = 0; i < (sign < 0 ? earlier : later); ++i) {
                distance += sign * (int64_t{bits.ue()} + 1);
                bits.skip(1);  // used by the current picture
                set.push_back(distance);
            }
        }
    }
    return set.size() <= kMaxReferences;
}

// The fields from the scaling lists up to the VUI; false when they break a limit.
bool skipCodingTools(BitReader& bits, uint32_t orderCountBits) {
    bool scalingLists = bits.flag();
    if (scalingLists && bits.flag()) skipScalingLists(bits);
    bits.skip(2);       // asymmetric partitions, adaptive offset
    if (bits.flag()) {  // uncompressed blocks
        bits.skip(8);
        skipCodes(bits, 2);
        bits.skip(1);
    }

    uint32_t sets = bits.ue();
    if (sets > kMaxReferenceSets) return false;
    ReferenceSet set;
    for (uint32_t i = 0; i < sets; ++i)
        if (!readReferenceSet(bits, i == 0, set)) return false;

    if (bits.flag()) {
        uint32_t longTerm = bits.ue();
        if (longTerm > kMaxLongTermReferences) return false;
        bits.skip(uint64_t{longTerm} * (orderCountBits + 1));
    }
    bits.skip(2);  // temporal prediction, intra smoothing
    return true;
}

void readTiming(BitReader& bits, SequenceSet& set) {
    constexpr uint32_t kExplicitRatio = 255;
    if (bits.flag() && bits.read(8) == kExplicitRatio) bits.skip(32);
    if (bits.flag()) bits.skip(1);  // overscan
    if (bits.flag()) {              // video signal
        bits.skip(4);
        if (bits.flag()) bits.skip(24);
    }
    if (bits.flag()) skipCodes(bits, 2);  // chroma location
    bits.skip(3);                         // neutral chroma, fields, picture structure
    if (bits.flag()) skipCodes(bits, 4);  // default display window
    if (!bits.flag()) return;
    uint32_t unitsInTick = bits.read(32), timeScale = bits.read(32);
    if (bits.position() > bits.size() || unitsInTick == 0) return;
    set.unitsInTick = unitsInTick;
    set.timeScale = timeScale;
}

}  // namespace

std::optional<SequenceSet> readSequenceSet(std::span<const uint8_t> payload) {
    BitReader bits(payload);
    SequenceSet set{};
    bits.skip(4);  // video parameter set
    uint32_t subLayers = bits.read(3) + 1;
    if (subLayers > kMaxSubLayers) return {};
    bits.skip(1);
    skipProfileTierLevel(bits, subLayers);
    set.id = bits.ue();
    uint32_t chroma = bits.ue();
    if (set.id >= kSequenceSets || chroma > 3) return {};
    if (chroma == 3 && bits.flag()) chroma = 0;  // planes coded apart crop like monochrome
    uint32_t width = bits.ue(), height = bits.ue();
    if (width == 0 || height == 0 || width > kMaxPictureSide || height > kMaxPictureSide) return {};

    uint64_t cropped[2] = {0, 0};  // columns, rows
    if (bits.flag())
        for (int edge = 0; edge < 4; ++edge) cropped[edge / 2] += bits.ue();
    cropped[0] *= chroma == 1 || chroma == 2 ? 2 : 1;
    cropped[1] *= chroma == 1 ? 2 : 1;
    if (cropped[0] >= width || cropped[1] >= height) return {};
    set.width = width - static_cast<uint32_t>(cropped[0]);
    set.height = height - static_cast<uint32_t>(cropped[1]);

    skipCodes(bits, 2);  // bit depths
    uint32_t orderCountBits = bits.ue() + 4;
    if (orderCountBits > 16) return {};
    skipCodes(bits, 3 * (bits.flag() ? subLayers : 1));
    uint32_t blockBits = bits.ue() + 3;
    blockBits += bits.ue();
    if (blockBits < 3 || blockBits > 6 || bits.atEnd()) return {};
    uint32_t blockMask = (1u << blockBits) - 1;
    set.codingBlocks = ((width + blockMask) >> blockBits) * ((height + blockMask) >> blockBits);
    skipCodes(bits, 4);  // transform sizes

    if (!skipCodingTools(bits, orderCountBits)) return {};
    if (bits.flag()) readTiming(bits, set);
    return set;
}

std::optional<PictureSet> readPictureSet(std::span<const uint8_t> payload) {
    BitReader bits(payload);
    PictureSet set{};
    set.id = bits.ue();
    set.sequenceId = bits.ue();
    set.dependentSlices = bits.flag();
    bits.skip(1);  // output flag
    set.extraSliceBits = bits.read(3);
    if (set.id >= kPictureSets || set.sequenceId >= kSequenceSets || bits.position() > bits.size())
        return {};
    return set;
}

}  // namespace Norvale::Hevc
