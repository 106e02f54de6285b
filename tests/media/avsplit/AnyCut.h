#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "media/avsplit/include/avsplit.h"

// What every analyzer must hold: a stream gives the same frames however its bytes are cut into
// blocks. Each block has an allocation of its own, which is gone before the next call, so the
// sanitizers see any byte read too far or too late.

// A frame with its bytes. The record's pointers are null.
struct OwnedFrame {
    SP_FRAME_INFO info{};
    std::vector<uint8_t> frame;
    std::vector<uint8_t> stream;  // the payload

    bool operator==(const OwnedFrame& other) const;
};
OwnedFrame own(SP_FRAME_INFO info);

// The frames of a stream of the given SP_STREAM_TYPE, fed to a stream parser in blocks of
// blockSizes, over and over, and flushed at the end. With type 0 the parser finds out the type.
std::vector<OwnedFrame> parseInBlocks(int streamType, std::span<const uint8_t> stream,
                                      const std::vector<size_t>& blockSizes);

// Parses a part of the stream, clears the parser's buffer, and parses the stream from its
// beginning. Whether its frames come with the same payloads as to a new parser.
bool beginsAnewWhenCleared(int streamType, std::span<const uint8_t> stream, size_t part);

// Parses the stream whole and cut in odd ways, one byte at a time if it is short. Says what
// differs; empty when nothing does.
std::string differencesByCut(int streamType, std::span<const uint8_t> stream, unsigned seed);
