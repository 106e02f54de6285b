#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Asks how many bytes a block holds.
class COc2dnGetBlockInfoMessage final : public Request<2004, 15, Field::BlockIndex> {
  public:
    using Message::Message;
    MessageText text() const override { return {"COc2dnGetBlockInfoMessage", "{}\n"}; }
};

class CResOc2dnGetBlockInfoMessage final : public Response<2004, 9, Field::BlockUsedSize> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResOc2dnGetBlockInfoMessage", "numBytes:{}\n", MessageText::kErrorAlways};
    }
};

inline PacketPtr newCOc2dnGetBlockInfoMessage() {
    return PacketPtr(new COc2dnGetBlockInfoMessage);
}
inline PacketPtr newCResOc2dnGetBlockInfoMessage() {
    return PacketPtr(new CResOc2dnGetBlockInfoMessage);
}

}  // namespace Norvale::ZELK
