#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "media/common/Bytes.h"

// The headers of an MPEG-2 program stream with one video and one audio stream. Every function
// writes to `to` and returns the address behind it.
namespace Norvale::Media::Ps {

inline constexpr uint32_t PS_header = 0x1BA;
inline constexpr uint32_t PS_Map_Header = 0x1BC;
inline constexpr uint32_t PS_Video_Pes_Header = 0x1E0;
inline constexpr uint32_t PS_Audio_Pes_Header = 0x1C0;

inline constexpr size_t kLongestPes = 0xFFFF;  // what the length field can tell
inline constexpr size_t kPieceSize = 61440;    // into which long payloads are cut

enum VideoType : uint8_t {
    kNone = 0,
    kMpeg2 = 0x02,
    kMpeg4 = 0x10,
    kH264 = 0x1B,
    kH265 = 0x24,
    kSvac = 0x80
};  // in the map

enum AudioType : uint8_t {
    kLayer2 = 0x04,
    kAac = 0x0F,
    kG711A = 0x90,
    kG711U = 0x91,
    kG722 = 0x92
};  // likewise

inline constexpr size_t kPackHeaderSize = 14;
inline uint8_t* writePackHeader(uint8_t* to, uint64_t scr, uint32_t muxRate, int stuffing = 0) {
    // '01', the clock in groups of 3, 15 and 15 bits, its extension of 9, a marker behind each.
    const uint64_t bits = uint64_t{1} << 46 | (scr >> 30 & 7) << 43 | uint64_t{1} << 42 |
                          (scr >> 15 & 0x7FFF) << 27 | 1 << 26 | (scr & 0x7FFF) << 11 | 1 << 10 | 1;
    to = writeBe32(to, PS_header);
    to = writeBe32(writeBe16(to, static_cast<uint16_t>(bits >> 32)), static_cast<uint32_t>(bits));
    to = write8(writeBe24(to, muxRate << 2 | 3), static_cast<uint8_t>(0xF8 | stuffing));
    for (int i = 0; i < stuffing; ++i) to = write8(to, 0xFF);
    return to;
}

inline constexpr std::array<uint8_t, 18> kSystemHeader = {0x00, 0x00, 0x01, 0xBB, 0x00, 0x0C,
                                                          0x80, 0xCC, 0xF5, 0x04, 0xE1, 0x7F,
                                                          0xE0, 0xE0, 0xE8, 0xC0, 0xC0, 0x20};

// The program stream map. Receivers know it as it stands: with an entry length that is 4 too large
// and without a check value.
struct Map {
    VideoType videoType = kNone;
    uint8_t audioType = 0;
    uint32_t frameRate = 0;
    uint32_t width = 0;
    uint32_t height = 0;

    static constexpr size_t kSize = 36;
    uint8_t* write(uint8_t* to) const {
        to = writeBe16(writeBe32(to, PS_Map_Header), 30);
        to = writeBe16(writeBe32(to, 0xE1FF0000), 24);
        to = writeBe16(write8(write8(to, videoType), 0xE0), 12);
        to = writeBe32(to, 0x2A0A7FFF);  // timing descriptor: a picture lasts two units
        to = writeBe32(to, frameRate ? 45000 / frameRate : 0);
        to = writeBe16(to, 0x1FFE);
        to = write8(write8(to, static_cast<uint8_t>(width / 8)), static_cast<uint8_t>(height / 8));
        to = writeBe16(write8(write8(to, audioType), 0xC0), 0);
        return writeBe32(to, 0);
    }
};

// The fixed part of a PES header. `headerData` bytes follow it, and then `payload` ones.
enum PesTimes : uint8_t { kNoTime = 0, kPts = 0x80, kPtsAndDts = 0xC0 };
inline constexpr size_t kPesHeadSize = 9;
inline uint8_t* writePesHead(uint8_t* to, uint32_t startCode, PesTimes times, size_t headerData,
                             size_t payload) {
    to = writeBe16(writeBe32(to, startCode), static_cast<uint16_t>(3 + headerData + payload));
    return write8(write8(write8(to, 0x80), times), static_cast<uint8_t>(headerData));
}

}  // namespace Norvale::Media::Ps
