#pragma once

#include <span>
#include <string>

#include "tests/media/avsplit/AnyCut.h"
#include "tests/media/avsplit/InterlacedH264.h"

// What the recorders' streams are made of in the tests.

inline std::string le(uint64_t value, int size) {
    std::string text;
    for (; size--; value >>= 8) text += static_cast<char>(value);
    return text;
}
inline std::string be(uint64_t value, int size) {
    const std::string turned = le(value, size);
    return {turned.rbegin(), turned.rend()};
}
inline std::string gap(size_t size) {
    return std::string(size, '.');
}

// A key picture of 176x288, and one that leans on it.
inline const std::string kKey = h264Pictures("I");
inline const std::string kOther = h264Pictures("F").substr(h264Pictures("").size());
// The same of 704x576 in MPEG-4.
inline const std::string kMpeg4Key = bytes("000001B0 F5 000001B5 09 00000100 00000120") +
                                     bits({{0, 1},
                                           {1, 8},
                                           {0, 1},
                                           {1, 4},
                                           {0, 1},
                                           {0, 2},
                                           {1, 1},
                                           {25, 16},
                                           {1, 1},
                                           {1, 1},
                                           {1, 5},
                                           {1, 1},
                                           {704, 13},
                                           {1, 1},
                                           {576, 13}}) +
                                     bytes("000001B6 10");
inline const std::string kMpeg4Other = bytes("000001B6 50");
inline const std::string kSound(320, 's');

inline std::span<const uint8_t> spanOf(const std::string& text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

// A frame in a few words: its kind and codec, size and rate, number, time, and what it holds.
inline std::string tell(const OwnedFrame& frame) {
    const SP_FRAME_INFO& info = frame.info;
    const std::string stream(frame.stream.begin(), frame.stream.end());
    auto number = [](int value) { return std::to_string(value); };
    std::string text;
    if (info.frameType == SP_FRAME_TYPE_VIDEO)
        text = std::string("?IPB").substr(static_cast<size_t>(info.frameSubType + 1), 1) +
               number(info.frameEncodeType) + ' ' + number(info.width) + 'x' + number(info.height) +
               '@' + number(info.frameRate);
    else if (info.frameType == SP_FRAME_TYPE_AUDIO)
        text = "sound" + number(info.frameEncodeType) + ' ' + number(info.samplesPerSec) + '/' +
               number(info.bitsPerSample) + '/' + number(info.channels);
    else
        text = "unit";
    text += " #" + number(info.frameSeq) + " t" + number(info.timeStamp) + ' ';
    const struct {
        const std::string& bytes;
        const char* name;
    } payloads[] = {{kKey, "key"},
                    {kOther, "other"},
                    {kMpeg4Key, "key"},
                    {kMpeg4Other, "other"},
                    {kSound, "sound"}};
    std::string content = number(info.streamLen) + " of " + number(info.frameLen);
    for (const auto& [payload, name] : payloads)
        if (stream == payload) content = name;
    return text + content + (info.errorFlags ? " error " + number(info.errorFlags) : "") + '\n';
}

inline std::string tellAll(const std::vector<OwnedFrame>& frames) {
    std::string text;
    for (const OwnedFrame& frame : frames) text += tell(frame);
    return text;
}
