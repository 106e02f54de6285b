#include "media/avsplit/detection/Markers.h"

#include <algorithm>
#include <cstring>
#include <initializer_list>
#include <optional>
#include <string_view>

#include "media/avsplit/framework/AnalyzerInterfaces.h"
#include "media/avsplit/include/avsplit.h"
#include "media/avsplit/streams/PackStream.h"
#include "media/avsplit/vendors/HikPrivateHeads.h"
#include "media/common/Bytes.h"
#include "media/common/NavFormat.h"

namespace Norvale::Avsplit {
namespace {

using Media::readBe16;
using Media::readBe32;
using Media::readLe16;
using Media::readLe32;

bool holds(Window window, uint64_t at, uint64_t size) {
    return at <= window.size() && size <= window.size() - at;
}

template <class Record>
bool read(Window window, uint64_t at, Record& record) {
    if (!holds(window, at, sizeof record)) return false;
    std::memcpy(&record, &window[at], sizeof record);
    return true;
}

bool holdsText(Window window, size_t at, std::string_view text) {
    return holds(window, at, text.size()) &&
           std::memcmp(&window[at], text.data(), text.size()) == 0;
}

int checkRIFF(Window window, size_t at) {
    if (holdsText(window, at + 8, "AVI ")) return SP_STREAM_TYPE_AVI;
    if (holdsText(window, at + 8, "WAVE")) return SP_STREAM_TYPE_WAV;
    return 0;
}

int checkNVAV(Window window, size_t at) {
    using namespace Media::Nav;
    constexpr uint32_t kLongest = 10 << 20;
    constexpr uint8_t kTypes[] = {0x80, kAudio, kData, kVideoJpeg, kVideoP, kVideoI, kVideoB};
    FrameHead head;
    bool valid = read(window, at, head) &&
                 std::find(std::begin(kTypes), std::end(kTypes), head.type) != std::end(kTypes) &&
                 head.frameLength <= kLongest && head.check == headCheck(head);
    return valid ? SP_STREAM_TYPE_NVSTD : 0;
}

// Behind the head, which has 16 or 8 bytes, a start code follows.
int checkNew(Window window, size_t at) {
    for (size_t head : {16, 8}) {
        if (!holds(window, at + head, 4)) continue;
        uint32_t id = readBe32(&window[at + head]);
        if (id < 2 || id >> 8 == 1) return SP_STREAM_TYPE_NEW;
    }
    return 0;
}

int checkASF(Window window, size_t at) {
    constexpr std::string_view kFileProperties(
        "\xA1\xDC\xAB\x8C\x47\xA9\xCF\x11\x8E\xE4\x00\xC0\x0C\x20\x53\x65", 16);
    return holdsText(window, at, kFileProperties) ? SP_STREAM_TYPE_ASF : 0;
}

int checkIFV(Window window, size_t at) {
    constexpr std::string_view kFileHeader(
        "\x11\xD2\xD3\xAB\xBA\xA9\xCF\x11\x8E\xE6\x00\xC0\x0C\x20\x53\x65", 16);
    // ASF has the same id in its header extension, which may come before what marks it as ASF.
    constexpr std::string_view kExtension(
        "\xB5\x03\xBF\x5F\x2E\xA9\xCF\x11\x8E\xE3\x00\xC0\x0C\x20\x53\x65", 16);
    constexpr size_t kBeforeId = 24;
    if (at >= kBeforeId && holdsText(window, at - kBeforeId, kExtension)) return 0;
    return holdsText(window, at, kFileHeader) ? SP_STREAM_TYPE_IFV : 0;
}

// Recordings may begin with unused room.
template <int kType>
int onlyAtStart(Window window, size_t at) {
    return Media::countZeros(window.first(at)) == at ? kType : 0;
}

int checkTS(Window window, size_t at) {
    constexpr size_t kPacket = 188;
    for (size_t k = 1; k <= 10; ++k) {
        // Two beginnings may be chance, but otherwise their pictures would be taken for a raw
        // stream.
        if (!holds(window, at + kPacket * k, 1)) return k > 2 ? kNotYet : 0;
        if (window[at + kPacket * k] != 0x47) return 0;
    }
    return SP_STREAM_TYPE_TS;
}

int checkHikPrivate(Window window, size_t at) {
    HIK_GROUP_HEADER group;
    HIK_BLOCK_HEADER block;
    unsigned width = 0, height = 0;
    bool valid = read(window, at, group) && read(window, at + sizeof group, block) &&
                 isHikGroupHeader(group, width, height, nullptr) &&
                 isHikBlockHeader(block, width, height);
    return valid ? SP_STREAM_TYPE_HIK_PRIVATE : 0;
}

// The four bytes behind a frame whose head tells the length of its payload: a test of them decides.
template <class Test>
int testBehindFrame(Window window, size_t at, size_t head, uint32_t payload, Test test) {
    if (payload > kLongestFrame) return 0;
    const uint64_t next = at + head + uint64_t{payload};
    return holds(window, next, 4) ? test(readBe32(&window[next])) : kNotYet;
}

// Two frames in a row, each a head of 24 bytes and its payload.
int checkPU8000(Window window, size_t at) {
    constexpr uint64_t kHead = 24;
    auto isHead = [&](uint64_t head) {
        return readLe32(&window[head]) == 1 && readLe32(&window[head + 4]) == 1;
    };
    if (holds(window, at, kHead) && isHead(at)) {
        const uint64_t next = at + kHead + readLe32(&window[at + 16]);
        if (!holds(window, next, kHead)) return kNotYet;
        if (isHead(next)) return SP_STREAM_TYPE_PU8000;
    }
    return checkHikPrivate(window, at);
}

int checkMDVRX(Window window, size_t at) {
    return holdsText(window, at + 4, "X") ? SP_STREAM_TYPE_MDVRX : SP_STREAM_TYPE_RAW_H264;
}

int checkSANLI(Window window, size_t at) {
    if (!holds(window, at, 8)) return kNotYet;
    return testBehindFrame(window, at, 32, readLe32(&window[at + 4]), [](uint32_t next) {
        return next == 0x000D5354 ? SP_STREAM_TYPE_SANLI : 0;
    });
}

int checkLC(Window window, size_t at) {
    return holds(window, at, 60) && holdsText(window, at, "LAUNCHDIGITAL") ? SP_STREAM_TYPE_LANGCHI
                                                                           : 0;
}

int checkTDWY(Window window, size_t at) {
    if (!holds(window, at, 32)) return kNotYet;
    return testBehindFrame(window, at, 32, readLe32(&window[at + 20]), [](uint32_t next) {
        return next == 0x0001A000 || next == 0x00011600 || next == 2 ? SP_STREAM_TYPE_TDWY : 0;
    });
}

// Raw video has these start codes too, but what follows them there hardly ever leads to another
// one.
int checkHuangHe(Window window, size_t at) {
    constexpr uint32_t kLongest = 1 << 20;  // of their pictures, so that raw video needn't wait
    if (!holds(window, at, 8)) return kNotYet;
    const uint32_t length = readLe32(&window[at + 4]);
    if (length > kLongest) return 0;
    return testBehindFrame(window, at, 12, length, [](uint32_t next) {
        return next == 0x0000010B || next == 0x0000010E ? SP_STREAM_TYPE_HUANGHE : 0;
    });
}

// A media head tells its format.
int checkHikMedia(Window window, size_t at) {
    if (!holds(window, at, 40)) return 0;
    uint16_t system = readLe16(&window[at + 8]), video = readLe16(&window[at + 10]);
    switch (system) {
        case 0:
            if (video == 3) return SP_STREAM_TYPE_RAW_MPEG4;
            return video == 0x100 ? SP_STREAM_TYPE_RAW_H264 : 0;
        case 1:
            return SP_STREAM_TYPE_HIK_PRIVATE;
        case 2:
            return SP_STREAM_TYPE_HIK_PS;
        case 5:
            return SP_STREAM_TYPE_MP4;
        case 6:
            return SP_STREAM_TYPE_ASF;
        default:
            return 0;
    }
}

bool checkRMID(uint32_t id) {
    constexpr uint32_t kChunks[] = {fourcc("CONT"), fourcc("DATA"), fourcc("MDPR"),
                                    fourcc("PROP"), fourcc("INDX"), fourcc(".RMF")};
    return std::find(std::begin(kChunks), std::end(kChunks), id) != std::end(kChunks);
}

// Two chunks in a row.
int checkRM(Window window, size_t at) {
    constexpr uint64_t kChunkHead = 10;
    if (!holds(window, at, kChunkHead)) return 0;
    uint64_t size = readBe32(&window[at + 4]);
    bool chunks = size >= kChunkHead && holds(window, at + size, kChunkHead) &&
                  checkRMID(readBe32(&window[at + size]));
    return chunks ? SP_STREAM_TYPE_RM : 0;
}

constexpr uint32_t kWhole = 0xFFFFFFFF;

constexpr Marker kMarkers[] = {
    {fourcc("RIFF"), kWhole, checkRIFF},
    {fourcc("NVAV"), kWhole, checkNVAV},
    {fourcc("nvav"), kWhole, checkNVAV},
    {0x000001FA, kWhole, checkNew},
    {0x000001FB, kWhole, checkNew},
    {0x000001FC, kWhole, checkNew},
    {0x000001FD, kWhole, checkNew},
    {0xA1DCAB8C, kWhole, checkASF},
    {0x1A45DFA3, kWhole, onlyAtStart<SP_STREAM_TYPE_MKV>},
    {fourcc("4HKH"), kWhole, onlyAtStart<SP_STREAM_TYPE_HIK_PRIVATE>},
    {fourcc("FLV\0"), 0xFFFFFF00, onlyAtStart<SP_STREAM_TYPE_FLV>},
    {0x47000000, 0xFF000000, checkTS},
    {0x01000000, kWhole, checkPU8000},
    {fourcc("MDVR"), kWhole, checkMDVRX},
    {0x000D5354, kWhole, checkSANLI},
    {fourcc("LAUN"), kWhole, checkLC},
    {0x11D2D3AB, kWhole, checkIFV},
    {fourcc("CONT"), kWhole, checkRM},
    {fourcc("DATA"), kWhole, checkRM},
    {fourcc("MDPR"), kWhole, checkRM},
    {fourcc("PROP"), kWhole, checkRM},
    {fourcc("INDX"), kWhole, checkRM},
    {fourcc(".RMF"), kWhole, checkRM},
    {0x00000002, kWhole, checkTDWY},
    {0x0000010B, kWhole, checkHuangHe},
    {0x0000010E, kWhole, checkHuangHe},
    {fourcc("IMKH"), kWhole, checkHikMedia},
};

}  // namespace

std::span<const Marker> markers() {
    return kMarkers;
}

int checkPS(Window window, size_t at, int& packs) {
    uint32_t id = 0xFFFFFFFF;
    // The packet whose start code ends at i: the bytes from its start code on, as many as its
    // length field says; nothing when they aren't all there.
    auto packetAt = [&](size_t i) -> std::optional<Window> {
        if (!holds(window, i + 1, 2)) return {};
        size_t length = readBe16(&window[i + 1]);
        if (!holds(window, i - 3, length)) return {};
        return window.subspan(i - 3, length);
    };
    auto contains = [](Window packet, uint32_t value) {
        for (size_t i = 0; i + 4 <= packet.size(); ++i)
            if (readBe32(&packet[i]) == value) return true;
        return false;
    };
    const bool isMpeg1 = isMpeg1Pack(window.subspan(at));  // whose pictures have no B5
    for (size_t i = at; i < window.size(); ++i) {
        id = id << 8 | window[i];
        if (id == 0x000001BA) {
            if (++packs > 20) return SP_STREAM_TYPE_PS;
        } else if (id == 0x000001BC) {  // program stream map: makers write their marks into it
            std::optional<Window> map = packetAt(i);
            if (!map) return 0;
            for (size_t k = 0; k + 4 <= map->size(); ++k) {
                uint32_t mark = readBe32(&(*map)[k]);
                if (mark == fourcc("NVES")) return SP_STREAM_TYPE_NVPS;
                if ((mark & 0x4000FFFF) == 0x4000484B) return SP_STREAM_TYPE_HIK_PS;
            }
            return SP_STREAM_TYPE_PS;
        } else if (id == 0x000001E0) {  // video: MPEG-2 headers make it a DVD's
            const std::optional<Window> whole = packetAt(i);
            const Window video = whole ? *whole : window.subspan(i - 3);
            auto hasAny = [&](std::initializer_list<uint32_t> codes, size_t without) {
                const Window part = video.first(video.size() - std::min(without, video.size()));
                return std::ranges::any_of(codes, [&](uint32_t c) { return contains(part, c); });
            };
            // MPEG-4 shares the other codes, but shows one of its own soon behind them.
            const bool isMpeg4 = hasAny({0x000001B0, 0x000001B6}, 0);
            const size_t unsure = whole ? 0 : 16;
            const bool isMpeg2 = hasAny({0x000001B3, 0x000001B5, 0x000001B8}, unsure) ||
                                 (isMpeg1 && hasAny({0x00000100}, unsure));
            if (!isMpeg4 && isMpeg2) return SP_STREAM_TYPE_VOB;
            if (!whole) return 0;
        }
    }
    return 0;
}

}  // namespace Norvale::Avsplit
