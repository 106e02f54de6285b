#pragma once

#include <vector>

#include "tests/media/avsplit/vendors/Recordings.h"

struct IfvFrame {
    int type;  // 3 for key frames
    unsigned time;
    std::string bytes;
};

inline std::string ifvObject(const std::string& id, const std::string& fields) {
    return bytes(id) + le(20 + fields.size(), 4) + fields;
}

// A file of 25 ticks a millisecond with a segment for each group of frames.
inline std::string ifvRecording(const std::string& codec,
                                const std::vector<std::vector<IfvFrame>>& segments) {
    std::string file = ifvObject("11D2D3AB BAA9 CF11 8EE6 00C00C205365", gap(48)) +
                       ifvObject("4152D186 1D31 D011 A3A4 00A0C90348F6",
                                 le(25, 4) + le(704, 2) + le(576, 2) + gap(8) + codec + gap(16)) +
                       ifvObject("E3CB1A4B 0B10 D011 A39B 00A0C90348F6", gap(28)) +
                       ifvObject("20DBFE4C F675 CF11 9C0F 00A0C90349CB", gap(8));
    for (const std::vector<IfvFrame>& frames : segments) {
        std::string table, data;
        const size_t begin = file.size() + 48 + 28 * frames.size();
        for (const IfvFrame& frame : frames) {
            table += le(begin + data.size(), 4) + le(frame.bytes.size(), 4) + le(frame.time, 4) +
                     gap(8) + le(static_cast<unsigned>(frame.type), 4) + gap(4);
            data += frame.bytes;
        }
        file += ifvObject("74D40618 DFCA 0945 A4BA 9AABCB96AAE8",
                          gap(8) + le(frames.size(), 4) + gap(16) + table + data);
    }
    return file.replace(20 + 32 + 8, 4, le(file.size(), 4));
}

inline const std::string kIfvRecording =
    ifvRecording("H264", {{{3, 1000, kKey}, {2, 2000, kOther}}, {{3, 3000, kKey}}});
