#pragma once

#include <cstdint>
#include <span>

#include "media/nalkit/Context.h"

namespace Norvale::Nalkit {

// Reads the units of the first frame of a stream. `length` becomes the frame's length, or stays 0
// when the frame could not be read. Returns 0 or an Error. Each call has a parser of its own.
class FrameParser {
  public:
    FrameParser(H264_PARSER_CTX& context, std::span<const uint8_t> stream)
        : m_context(context), m_stream(stream) {}

    int parse(size_t& length);

    bool sawSequenceSet() const { return m_sawSequenceSet; }
    bool sawIdr() const { return m_sawIdr; }

  private:
    // Whether the unit behind the start code at `offset` belongs to the next frame.
    bool beginsNextFrame(size_t offset);
    // Reads the unit at m_offset and moves on behind it. A result other than 0 ends the parse.
    int readUnit();
    int readSequenceSet(std::span<const uint8_t> payload, uint64_t bitCount);
    int readPictureSet(std::span<const uint8_t> payload, uint64_t bitCount);

    H264_PARSER_CTX& m_context;
    std::span<const uint8_t> m_stream;
    size_t m_offset = 0;
    bool m_sawSlice = false;
    bool m_sawIdr = false;
    bool m_sawSequenceSet = false;
};

}  // namespace Norvale::Nalkit
