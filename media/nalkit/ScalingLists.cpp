#include "media/nalkit/ScalingLists.h"

#include <algorithm>

namespace Norvale::Nalkit {
namespace {

template <size_t side>
constexpr std::array<uint8_t, side * side> makeZigzagScan() {
    std::array<uint8_t, side * side> scan{};
    size_t next = 0;
    for (size_t diagonal = 0; diagonal < 2 * side - 1; ++diagonal) {
        for (size_t i = 0; i <= diagonal; ++i) {
            size_t column = diagonal % 2 ? diagonal - i : i, row = diagonal - column;
            if (column < side && row < side)
                scan[next++] = static_cast<uint8_t>(row * side + column);
        }
    }
    return scan;
}
constexpr auto kZigzagScan = makeZigzagScan<4>();
constexpr auto kZigzagScan8x8 = makeZigzagScan<8>();

template <size_t size>
constexpr std::array<uint8_t, size> inRasterOrder(const std::array<uint8_t, size>& scanned) {
    std::array<uint8_t, size> list{};
    for (size_t i = 0; i < size; ++i)
        list[size == 16 ? kZigzagScan[i % 16] : kZigzagScan8x8[i]] = scanned[i];
    return list;
}

constexpr auto kIntra4x4 =
    inRasterOrder<16>({6, 13, 13, 20, 20, 20, 28, 28, 28, 28, 32, 32, 32, 37, 37, 42});
constexpr auto kInter4x4 =
    inRasterOrder<16>({10, 14, 14, 20, 20, 20, 24, 24, 24, 24, 27, 27, 27, 30, 30, 34});
constexpr auto kIntra8x8 = inRasterOrder<64>(
    {6,  10, 10, 13, 11, 13, 16, 16, 16, 16, 18, 18, 18, 18, 18, 23, 23, 23, 23, 23, 23, 25,
     25, 25, 25, 25, 25, 25, 27, 27, 27, 27, 27, 27, 27, 27, 29, 29, 29, 29, 29, 29, 29, 31,
     31, 31, 31, 31, 31, 33, 33, 33, 33, 33, 36, 36, 36, 36, 38, 38, 38, 40, 40, 42});
constexpr auto kInter8x8 = inRasterOrder<64>(
    {9,  13, 13, 15, 13, 15, 17, 17, 17, 17, 19, 19, 19, 19, 19, 21, 21, 21, 21, 21, 21, 22,
     22, 22, 22, 22, 22, 22, 24, 24, 24, 24, 24, 24, 24, 24, 25, 25, 25, 25, 25, 25, 25, 27,
     27, 27, 27, 27, 27, 28, 28, 28, 28, 28, 30, 30, 30, 30, 32, 32, 32, 33, 33, 35});

}  // namespace

constinit const ScalingLists kDefaultScalingLists = {
    {{kIntra4x4, kIntra4x4, kIntra4x4, kInter4x4, kInter4x4, kInter4x4}}, {{kIntra8x8, kInter8x8}}};

std::span<const uint8_t> zigzagScan(size_t listSize) {
    if (listSize == 16) return kZigzagScan;
    return kZigzagScan8x8;
}

bool H264_Parser_decode_scaling_list(Media::BitReader& bits, std::span<uint8_t> list,
                                     std::span<const uint8_t> defaults,
                                     std::span<const uint8_t> fallBack) {
    if (!bits.flag()) {
        std::copy(fallBack.begin(), fallBack.end(), list.begin());
        return false;
    }
    uint8_t last = 8, next = 8;
    for (uint8_t position : zigzagScan(list.size())) {
        if (next != 0) next = static_cast<uint8_t>(last + static_cast<uint32_t>(bits.se()));
        if (next == 0 && position == 0) {
            std::copy(defaults.begin(), defaults.end(), list.begin());
            return true;
        }
        if (next != 0) last = next;  // else the rest of the list repeats the last value
        list[position] = last;
    }
    return true;
}

uint8_t H264_Parser_decode_scaling_matrices(Media::BitReader& bits, ScalingLists& lists,
                                            const ScalingLists& fallBack, bool with8x8) {
    unsigned present = 0;
    for (size_t i = 0; i < 6; ++i) {
        // Chroma follows luma.
        const auto& before = i % 3 == 0 ? fallBack.lists4x4[i] : lists.lists4x4[i - 1];
        present |= H264_Parser_decode_scaling_list(bits, lists.lists4x4[i],
                                                   kDefaultScalingLists.lists4x4[i], before)
                   << i;
    }
    for (size_t i = 0; i < 2; ++i) {
        lists.lists8x8[i] = fallBack.lists8x8[i];
        if (with8x8)
            present |=
                H264_Parser_decode_scaling_list(
                    bits, lists.lists8x8[i], kDefaultScalingLists.lists8x8[i], fallBack.lists8x8[i])
                << (6 + i);
    }
    return static_cast<uint8_t>(present);
}

}  // namespace Norvale::Nalkit
