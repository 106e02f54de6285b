#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

constexpr uint16_t OC2DN_READ_BLOCK_MESSAGE = 2003;

namespace Field {

// The bytes read. They are not copied before the response's first getData(); in a received
// response they lie in the packet and live as long as the response.
struct BlockData {
    // A negative length changes nothing.
    void setBuffer(const char* data, int length, bool isEnd) {
        if (length >= 0) m_data = {data, length}, m_isEnd = isEnd;
    }
    const char* getBuffer() const { return m_data.data; }
    int getBufferLen() const { return m_data.length; }
    bool isEOF() const { return m_isEnd == 1; }

    static auto fields(auto& d, auto&& visit) { return visit(d.m_isEnd, d.m_data); }

  private:
    uint8_t m_isEnd = 0;
    DataBlock m_data;
};

}  // namespace Field

// Reads one piece of a block.
class COc2dnReadBlockMessage final : public Request<OC2DN_READ_BLOCK_MESSAGE, 23, Field::BlockIndex,
                                                    Field::ReadLen, Field::StartOffset> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"COc2dnReadBlockMessage", "Block Index:{-} start offset:{2} read len:{1}\n"};
    }
};

// Can carry data also when it reports an error.
class CResOc2dnReadBlockMessage final
    : public Response<OC2DN_READ_BLOCK_MESSAGE, 14, Field::BlockData> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResOc2dnReadBlockMessage", "end of file:{} buffer len:{}\n",
                MessageText::kErrorInLine};
    }

  protected:
    bool isSerializedOnce() const override { return true; }
};

inline PacketPtr newCOc2dnReadBlockMessage() {
    return PacketPtr(new COc2dnReadBlockMessage);
}
inline PacketPtr newCResOc2dnReadBlockMessage() {
    return PacketPtr(new CResOc2dnReadBlockMessage);
}

}  // namespace Norvale::ZELK
