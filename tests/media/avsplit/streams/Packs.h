#pragma once

#include <string>
#include <utility>
#include <vector>

#include "tests/support/Bytes.h"

// Pieces of MPEG-2 program streams, put together by hand.

inline std::string bigEndian(uint64_t value, int size) {
    std::string text;
    while (size--) text += static_cast<char>(value >> 8 * size);
    return text;
}

inline const std::string kPack = bytes("000001BA 44 00 04 00 04 01 01 89 C3 F8");

// The times are in 90 kHz ticks; a negative one is left out.
inline std::string pes(int id, int64_t pts, const std::string& payload) {
    std::string times;
    if (pts >= 0)
        times = bigEndian(0x21 | (pts >> 29 & 0xE), 1) + bigEndian((pts >> 14 & 0xFFFE) | 1, 2) +
                bigEndian((pts << 1 & 0xFFFE) | 1, 2);
    return bigEndian(0x100 | id, 4) + bigEndian(3 + times.size() + payload.size(), 2) + '\x80' +
           (times.empty() ? '\0' : '\x80') + static_cast<char>(times.size()) + times + payload;
}

// A program map of {stream type, stream id, descriptors}.
struct MapEntry {
    int type, id;
    std::string descriptors = {};
};
inline std::string programMap(const std::vector<MapEntry>& entries) {
    std::string streams;
    for (const MapEntry& e : entries)
        streams +=
            bigEndian(e.type << 8 | e.id, 2) + bigEndian(e.descriptors.size(), 2) + e.descriptors;
    const std::string check(4, '\0');
    return bytes("000001BC") + bigEndian(6 + streams.size() + check.size(), 2) + bytes("E1 FF") +
           bigEndian(0, 2) + bigEndian(streams.size(), 2) + streams + check;
}

inline std::vector<uint8_t> toStream(const std::string& text) {
    return {text.begin(), text.end()};
}
