#pragma once

#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Keeps the connection to the metadata server alive.
class COc2mdsHeartBeatMessage final : public Request<1010, 0> {
  public:
    using Message::Message;
    MessageText text() const override { return {"COc2mdsHeartBeatMessage"}; }
};

class CResOc2mdsHeartBeatMessage final : public Message<kResponse, 1010, 0> {
  public:
    using Message::Message;
    MessageText text() const override { return {"CResOc2mdsHeartBeatMessage"}; }
};

inline PacketPtr newCOc2mdsHeartBeatMessage() {
    return PacketPtr(new COc2mdsHeartBeatMessage);
}
inline PacketPtr newCResOc2mdsHeartBeatMessage() {
    return PacketPtr(new CResOc2mdsHeartBeatMessage);
}

}  // namespace Norvale::ZELK
