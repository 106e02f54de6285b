#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

constexpr uint16_t OC2DN_WRITE_BLOCK_MESSAGE = 2002;

namespace Field {

// One piece of a block and the offset where it belongs. The bytes are not copied before the
// message's first getData().
struct Piece {
    void setBuffer(const char* data, int length, uint32_t offset, bool isLast) {
        m_data = {data, length}, m_offset = offset, m_isLast = isLast;
    }
    const char* getBuffer() const { return m_data.data; }
    int getBufferLen() const { return m_data.length; }
    uint32_t getOffset() const { return m_offset; }
    bool isLastInBlock() const { return m_isLast != 0; }

    static auto fields(auto& p, auto&& visit) { return visit(p.m_offset, p.m_isLast, p.m_data); }

  private:
    uint32_t m_offset = 0;
    uint8_t m_isLast = 0;
    DataBlock m_data;
};

// An attribute of the block; its bytes are the caller's as well.
struct Attribute {
    void setOptionalAttr(const char* key, int keyLength, const char* value, int valueLength) {
        m_key = {key, keyLength}, m_value = {value, valueLength};
    }
    const char* getAttrKey() const { return m_key.data; }
    int getAttrKeyLen() const { return m_key.length; }
    const char* getAttrValue() const { return m_value.data; }
    int getAttrValueLen() const { return m_value.length; }

    static auto fields(auto& a, auto&& visit) { return visit(a.m_key, a.m_value); }

  private:
    DataBlock m_key;
    DataBlock m_value;
};

}  // namespace Field

// Writes one piece of a block, closes the block (no data, last packet) or sets an attribute.
class COc2dnWriteBlockMessage final
    : public Request<OC2DN_WRITE_BLOCK_MESSAGE, 44, Field::BlockIndex, Field::Piece,
                     Field::Attribute> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"COc2dnWriteBlockMessage",
                "Block Index:{-} offset in block:{} is last packet:{} buffer len:{} key len:{}"
                " value len:{}\n"};
    }

  protected:
    bool isSerializedOnce() const override { return true; }
};

class CResOc2dnWriteBlockMessage final
    : public Response<OC2DN_WRITE_BLOCK_MESSAGE, 6, Field::EndOfFile> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResOc2dnWriteBlockMessage", "end of file:{}\n", MessageText::kErrorInLine};
    }
};

inline PacketPtr newCOc2dnWriteBlockMessage() {
    return PacketPtr(new COc2dnWriteBlockMessage);
}
inline PacketPtr newCResOc2dnWriteBlockMessage() {
    return PacketPtr(new CResOc2dnWriteBlockMessage);
}

}  // namespace Norvale::ZELK
