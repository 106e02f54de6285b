#pragma once

#include <vector>

#include "tests/media/avsplit/vendors/Recordings.h"

// Streams of HIK recorders, put together by hand.

// The private format: 16:45:09 on 17 June 2024.
inline const uint64_t kHikDate = 24u << 26 | 6 << 22 | 17 << 17 | 16 << 12 | 45 << 6 | 9;

inline std::string hikFileHead(const std::string& mark, int videoFormat = 0x1001) {
    return mark + gap(12) + le(1, 2) + le(static_cast<unsigned>(videoFormat), 2) + le(0x1002, 2) +
           le(8, 2) + le(16000, 4) + le(0x1003, 4) + le(0x7111, 4) + gap(4);
}

inline std::string hikBlock(int type, const std::string& payload, unsigned flags = 0) {
    return le(static_cast<unsigned>(type), 2) + gap(6) + le(flags, 4) + gap(4) +
           le(payload.size(), 4) + payload;
}

// The size is a picture format, or a width and, in the upper half, a height.
inline std::string hikGroup(bool isAudio, uint64_t size, const std::vector<std::string>& blocks) {
    std::string group = le(1, 4) + gap(8) + le(isAudio ? 0x1001 : 0x1000, 4) +
                        le(0x1000 + blocks.size(), 4) + le(size, 4) + le(0x1001, 4) +
                        le(0x1000 + 20, 4) + gap(12) + le(kHikDate, 4);
    for (const std::string& block : blocks) group += block;
    return group;
}

// The program stream. Its packs end in bytes that number them.
inline std::string hikPack() {
    return bytes("000001BA 44 00 04 00 04 01 01 89 C3 FE FFFF 00000001");
}

struct HikPsVideo {
    int streamType = 0x1B;
    int bFrames = 0;
    std::string clip = {};  // a descriptor
};
inline std::string hikPsMap(const HikPsVideo& video = {}) {
    // 23:59:59.980 on 31 December 2023
    const std::string time =
        bytes("40 0E") + "HK" + gap(2) +
        bits({{23, 8}, {12, 4}, {31, 5}, {23, 5}, {59, 6}, {59, 6}, {1, 1}, {980, 10}, {0, 3}}, 10);
    const std::string picture = bytes("42 0E 0001 2EE1") + be(1920, 2) + be(1080, 2) +
                                bits({{0, 1},
                                      {static_cast<unsigned>(video.bFrames), 2},
                                      {0, 5},
                                      {0, 16},
                                      {3600, 23},
                                      {1, 1}});
    const std::string sound =
        bytes("43 0A 0140 00") + bits({{8000, 22}, {0, 2}, {64000, 22}, {0, 2}}, 7);
    const std::string program = time;
    const std::string pictures = picture + video.clip;
    const std::string streams = static_cast<char>(video.streamType) + bytes("E0") +
                                be(pictures.size(), 2) + pictures + bytes("90 C0") +
                                be(sound.size(), 2) + sound;
    return bytes("000001BC") + be(10 + program.size() + streams.size(), 2) + bytes("E1 FF") +
           be(program.size(), 2) + program + be(streams.size(), 2) + streams + gap(4);
}

enum HikPsFlags { kWhole = 0, kGoesOn = 1, kContinues = 2 };
// The time is in milliseconds.
inline std::string hikPes(int id, uint64_t time, const std::string& payload, int flags = kWhole,
                          bool isBFrame = false) {
    const uint64_t pts = time * 90;
    return bytes("000001") + static_cast<char>(id) + be(3 + 6 + payload.size(), 2) +
           (isBFrame ? '\x80' : '\x88') + '\x80' + '\x06' + be(0x21 | (pts >> 29 & 0xE), 1) +
           be((pts >> 14 & 0xFFFE) | 1, 2) + be((pts << 1 & 0xFFFE) | 1, 2) +
           static_cast<char>(flags) + payload;
}
