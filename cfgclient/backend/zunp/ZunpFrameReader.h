#pragma once

#include <zlib.h>

#include "cfgclient/backend/zunp/ByteQueue.h"
#include "cfgclient/backend/zunp/ZunpFrame.h"
#include "cfgclient/backend/zunp/ZunpMessage.h"

namespace opt_net {

enum ZunpParseResult : int {
    ZUNP_PARSE_NEED_MORE = 1,    // the frame is not complete yet
    ZUNP_PARSE_HEADER_PART = 2,  // the message's header is not complete yet
    ZUNP_PARSE_BODY_PART = 3,    // the header is known, the message is not complete
    ZUNP_PARSE_COMPLETE = 99,
    ZUNP_PARSE_ERROR = -1,  // no valid frame or message; the connection is of no more use
};

// Turns received bytes back into messages. One a session.
class ZunpFrameReader {
  public:
    ZunpFrameReader();
    ~ZunpFrameReader();
    ZunpFrameReader(const ZunpFrameReader&) = delete;
    ZunpFrameReader& operator=(const ZunpFrameReader&) = delete;

    // Takes bytes until they are used up or a message is complete; then the caller looks at
    // the message and feeds the rest again.
    int FeedBytes(const char* data, int length, int* consumed);
    // The same for one frame at most.
    int ParseFrame(const char* data, size_t length, size_t* consumed);

    // The header of the current message once it has arrived, else null.
    const ZunpMsgHeader* MessageHeader() const;
    // The current message's bytes that have not been consumed.
    const char* messageData() { return m_message.data(); }
    size_t messageSize() const { return m_message.size(); }
    uint64_t consumedSize() const { return m_received - m_message.size(); }
    // Drops bytes from the front; -1 and no effect when there are fewer.
    int ConsumeMessage(size_t count);

  private:
    int decode(const ZunpFrameHeader& header, const char* payload);
    bool decompress(const ZunpFrameHeader& header, const char* payload, char* out);

    z_stream m_zlib{};
    ByteQueue m_frame;  // the begin of a frame that is not complete
    ByteQueue m_message;
    ZunpMsgHeader m_header{};
    uint64_t m_received = 0;  // bytes of the current message, consumed ones included
};

}  // namespace opt_net
