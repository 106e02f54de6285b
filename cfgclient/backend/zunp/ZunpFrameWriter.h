#pragma once

#include <zlib.h>

#include <string_view>

#include "cfgclient/backend/zunp/ByteQueue.h"
#include "cfgclient/backend/zunp/ZunpMessage.h"

namespace opt_net {

// Turns the pieces of outgoing messages into frames and numbers the requests. One a session.
class ZunpFrameWriter {
  public:
    ZunpFrameWriter();
    ~ZunpFrameWriter();
    ZunpFrameWriter(const ZunpFrameWriter&) = delete;
    ZunpFrameWriter& operator=(const ZunpFrameWriter&) = delete;

    // The first piece of a message begins with its header, whose total length says when the
    // message is complete. 0, or -1 when the piece doesn't fit the message in progress.
    int WriteChunk(const void* data, size_t length);

    // Of the next request.
    uint32_t NextSequence() const { return m_sequence; }

    // The last frame, until the next piece is written.
    std::string_view frame() { return {m_output.data(), m_output.size()}; }

  private:
    bool beginMessage(const char* data, size_t length);
    // Compresses the header and then the rest into `out`; 0 when that fails.
    size_t compressPiece(std::string_view header, std::string_view rest, char* out, size_t room);

    z_stream m_zlib{};
    ZunpMsgHeader m_header{};
    uint32_t m_sequence = 0;
    uint64_t m_total = 0;    // of the message in progress
    uint64_t m_written = 0;  // of it
    ByteQueue m_output;
};

}  // namespace opt_net
