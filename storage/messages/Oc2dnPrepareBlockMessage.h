#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

constexpr uint16_t OC2DN_PREPARE_BLOCK_MESSAGE = 2001;

namespace Field {

// The object's erasure-code layout, with the write mode in its middle: 0 starts a block, 2
// continues it at the block offset.
struct RuleInfo {
    void setRuleInfo(uint8_t dataNum, uint8_t parityNum, uint8_t ecType, uint32_t pieceSize) {
        m_dataNum = dataNum, m_parityNum = parityNum, m_ecType = ecType, m_pieceSize = pieceSize;
    }
    void getRuleInfo(uint8_t& dataNum, uint8_t& parityNum, uint8_t& ecType,
                     uint32_t& pieceSize) const {
        dataNum = m_dataNum, parityNum = m_parityNum, ecType = m_ecType, pieceSize = m_pieceSize;
    }
    void setPushDataMode(uint8_t mode) { m_pushMode = mode; }
    uint8_t getPushDataMode() const { return m_pushMode; }

    static auto fields(auto& r, auto&& visit) {
        return visit(r.m_dataNum, r.m_parityNum, r.m_ecType, r.m_pushMode, r.m_pieceSize);
    }

  private:
    uint8_t m_dataNum = 0;
    uint8_t m_parityNum = 0;
    uint8_t m_ecType = 0;
    uint8_t m_pushMode = 0;
    uint32_t m_pieceSize = 0;
};

// The block, which shows itself in a form of its own here.
struct TargetBlock {
    struct Index : ZELK::BlockIndex {
        void print(std::ostringstream& out) const { printAs(out, "file:{},object:{},block:{}"); }
    };

    void setBlockIndex(const ZELK::BlockIndex& index) { value = {index}; }
    void getBlockIndex(ZELK::BlockIndex& index) const { index = value; }
    Index value;
};

}  // namespace Field

// Announces a block to the data node that is to hold it.
class COc2dnPrepareBlockMessage final
    : public Request<OC2DN_PREPARE_BLOCK_MESSAGE, 51, Field::RuleInfo, Field::ObjectOffset,
                     Field::BlockSize, Field::TargetBlock, Field::DataNodeId,
                     Optional<Field::BlockOffset>> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {
            "COc2dnPrepareBlockMessage",
            "{7},datanode:{}\n"
            "data num:{0},parity num:{},ec type:{},push mode:{}, piece size:{},object offset:{},"
            "block size:{}\n",
            MessageText::kLineEntries};
    }
};

class CResOc2dnPrepareBlockMessage final : public Response<OC2DN_PREPARE_BLOCK_MESSAGE, 5> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResOc2dnPrepareBlockMessage", "", isError() < 0 ? MessageText::kErrorAlways : 0};
    }
};

inline PacketPtr newCOc2dnPrepareBlockMessage() {
    return PacketPtr(new COc2dnPrepareBlockMessage);
}
inline PacketPtr newCResOc2dnPrepareBlockMessage() {
    return PacketPtr(new CResOc2dnPrepareBlockMessage);
}

}  // namespace Norvale::ZELK
