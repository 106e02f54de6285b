#include "media/common/PsWriter.h"

#include <gtest/gtest.h>

#include <numeric>
#include <string>
#include <vector>

#include "media/common/ZediPs.h"
#include "tests/support/Bytes.h"

namespace {

using namespace Norvale::Media;

std::span<const uint8_t> spanOf(const std::string& text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

// What a writer returns, as text.
template <class Write>
std::string written(Write write, size_t room = 3 << 20) {
    std::string out(room, '\0');
    out.resize(write(std::span(reinterpret_cast<uint8_t*>(out.data()), room)));
    return out;
}

std::string video(PsWriter& ps, const std::string& frame, bool hasStartCodes = true,
                  uint32_t rate = 25, size_t room = 3 << 20) {
    return written([&](auto out) { return ps.video(out, spanOf(frame), rate, hasStartCodes); },
                   room);
}

// The payloads of the video packets of one pack, which has no tables.
std::vector<std::string> payloads(const std::string& pack) {
    std::vector<std::string> result;
    const auto* data = reinterpret_cast<const uint8_t*>(pack.data());
    for (size_t at = 14 + (data[13] & 7); at < pack.size();) {
        EXPECT_EQ(readBe32(data + at), Ps::PS_Video_Pes_Header);
        size_t end = at + 6 + readBe16(data + at + 4), payload = at + 9 + data[at + 8];
        result.push_back(pack.substr(payload, end - payload));
        at = end;
    }
    return result;
}

std::vector<size_t> sizes(const std::string& pack) {
    std::vector<size_t> result;
    for (const std::string& payload : payloads(pack)) result.push_back(payload.size());
    return result;
}

using Sizes = std::vector<size_t>;
const std::string kCode = bytes("00 00 00 01");

TEST(PsWriter, CutsAtLongStartCodes) {
    PsWriter ps(kPsPackager);
    const std::string unit = kCode + "unit", shortCode = bytes("00 00 01 65");
    EXPECT_EQ(payloads(video(ps, "front" + unit + shortCode + unit + kCode)),
              (std::vector{unit + shortCode, unit, kCode}));
    EXPECT_EQ(payloads(video(ps, "front" + unit, false)), std::vector{"front" + unit});
    EXPECT_EQ(payloads(video(ps, shortCode + "x")), std::vector{shortCode + "x"});
    EXPECT_EQ(payloads(video(ps, shortCode + "x" + unit)), (std::vector{shortCode + "x", unit}));
    EXPECT_EQ(payloads(video(ps, "x")), std::vector<std::string>{"x"});
    EXPECT_EQ(payloads(video(ps, '\0' + unit)), std::vector{unit});

    // The last unit is cut, the others only when they are too long for one packet.
    auto sized = [](size_t size) { return kCode + std::string(size - 4, 'x'); };
    EXPECT_EQ(sizes(video(ps, sized(122880))), (Sizes{61440, 61440}));
    EXPECT_EQ(sizes(video(ps, sized(61441))), (Sizes{61440, 1}));
    EXPECT_EQ(sizes(video(ps, sized(65527) + unit)), (Sizes{65527, 8}));
    EXPECT_EQ(sizes(video(ps, sized(65528) + unit)), (Sizes{61440, 4088, 8}));
    PsWriter fresh(kPsPackager);  // the first header is longer
    EXPECT_EQ(sizes(video(fresh, sized(65523) + unit)), (Sizes{61440, 4083, 8}));
}

TEST(PsWriter, KeepsTheClocks) {
    PsWriter ps(kPsConverter);
    // SCR 3600, PTS 7200, DTS 3600.
    const std::string first = bytes(
        "00 00 01 BA 44 00 04 70 84 01 00 60 1B F8"
        "00 00 01 E0 00 0E 80 C0 0A 31 00 01 38 41 11 00 01 1C 21 'x'");
    EXPECT_EQ(video(ps, "x", true, 25, first.size() - 1), "") << "there was no room";
    EXPECT_EQ(video(ps, ""), "");
    EXPECT_EQ(video(ps, "x", true, 25, first.size()), first);
    // SCR 7200, PTS 10800; without a frame rate nothing moves.
    for (uint32_t rate : {25, 0})
        EXPECT_EQ(video(ps, "x", true, rate),
                  bytes("00 00 01 BA 44 00 04 E1 04 01 00 60 1B F8"
                        "00 00 01 E0 00 09 80 80 05 21 00 01 54 61 'x'"));
}

TEST(PsWriter, PutsSoundIntoOnePacket) {
    PsWriter ps(kPsPackager);
    auto audio = [&](const std::string& frame, size_t room) {
        return written([&](auto out) { return ps.audio(out, spanOf(frame), 0xFFFFFFFF); }, room);
    };
    const std::string pack = bytes(
        "00 00 01 BA 44 00 04 00 04 01 00 60 1B F8"
        "00 00 01 C0 00 09 80 80 05 27 FF FF FF FF 'x'");
    EXPECT_EQ(audio("x", pack.size()), pack);
    EXPECT_EQ(audio("x", pack.size() - 1), "");
    EXPECT_EQ(audio("", 100), "");
    EXPECT_EQ(audio(std::string(65527, 'x'), 1 << 20).size(), 14 + 14 + 65527u);
    EXPECT_EQ(audio(std::string(65528, 'x'), 1 << 20), "");
}

TEST(PsWriter, AlignsPackets) {
    PsWriter ps(kPsGd);
    const std::string unit = kCode + std::string(996, 'x'), pack = video(ps, unit + unit);
    ASSERT_EQ(pack.size(), 16 + 1016 + 1012u);
    EXPECT_EQ(pack.substr(0, 32), bytes("00 00 01 BA 44 00 04 70 84 01 00 60 1B FA FF FF"
                                        "00 00 01 E0 03 F2 80 80 07 21 00 03 F0 E1 FF FF"));
    EXPECT_EQ(pack.substr(16 + 1016, 12), bytes("00 00 01 E0 03 EE 80 00 03 FF FF FF"));
    EXPECT_EQ(payloads(pack), (std::vector{unit, unit}));
    for (size_t size : {65524, 65525, 65526, 65527, 65528}) {
        std::string frame = kCode + std::string(size, 'x') + kCode;
        std::vector<std::string> parts = payloads(video(ps, frame));
        EXPECT_EQ(std::accumulate(parts.begin(), parts.end(), std::string()), frame);
    }
}

TEST(ZediPs, StepsItsClock) {
    struct {
        uint64_t now, last, scr, result;
    } cases[] = {{40, 0, 5, 0},
                 {80, 40, 0, 3600},
                 {10, 65530, 100, 100 + 15 * 90},
                 {41, 40, 0x1FFFFFFFF, 89}};
    for (auto c : cases) {
        EXPECT_EQ(calc_scr(c.now, c.last, c.scr), c.result);
        EXPECT_EQ(c.scr, c.result);
        EXPECT_EQ(c.last, c.now);
    }
}

TEST(ZediPs, WritesHeadersOncePerPicture) {
    ZediPs ps;
    const Ps::Map map{Ps::kMpeg4, 0x90, 30, 1920, 1080};
    auto video = [&](const std::string& frame, const Ps::Map* map, size_t room = 1 << 20) {
        return written([&](auto out) { return ps.video(out, spanOf(frame), map); }, room);
    };
    auto audio = [&](const std::string& frame, size_t room = 1 << 20,
                     Ps::AudioType type = Ps::kG711A) {
        return written([&](auto out) { return ps.audio(out, spanOf(frame), type, ps.time()); },
                       room);
    };
    const std::string piece(61440, 'x');
    EXPECT_EQ(video(piece, &map, 82 + 61439), "") << "there was no room";
    EXPECT_EQ(video("", &map), "");
    EXPECT_EQ(video(piece, &map, 82 + 61440),
              bytes("00 00 01 BA 44 00 04 00 04 01 00 5F 6B F8"
                    "00 00 01 BB 00 0C 80 CC F5 04 E1 7F E0 E0 E8 C0 C0 20"
                    "00 00 01 BC 00 1E E1 FF 00 00 00 18 10 E0 00 0C 2A 0A 7F FF"
                    "00 00 05 DC 1F FE F0 87 90 C0 00 00 00 00 00 00"
                    "00 00 01 E0 F0 08 80 80 05 21 00 01 00 01") +
                  piece);
    // 33 ms later: 2970 ticks.
    EXPECT_EQ(video(piece + "y", nullptr),
              bytes("00 00 01 BA 44 00 04 5C D4 01 00 5F 6B F8"
                    "00 00 01 E0 F0 08 80 80 05 21 00 01 17 35") +
                  piece + bytes("00 00 01 E0 00 09 80 00 05 21 00 01 00 01 'y'"));
    EXPECT_EQ(audio("z"), bytes("00 00 01 C0 00 09 80 80 05 21 00 01 17 35 'z'"));
    EXPECT_EQ(audio("z", 14), "");
    EXPECT_EQ(audio(std::string(65528, 'z')), "");
    // Other sound brings a map that names it.
    for (int i : {0, 1})
        EXPECT_EQ(audio("z", 100, Ps::kAac),
                  (i == 0 ? bytes("00 00 01 BC 00 1E E1 FF 00 00 00 18 10 E0 00 0C 2A 0A 7F FF"
                                  "00 00 05 DC 1F FE F0 87 0F C0 00 00 00 00 00 00")
                          : "") +
                      bytes("00 00 01 C0 00 09 80 80 05 21 00 01 17 35 'z'"));
}

}  // namespace
