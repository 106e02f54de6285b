#pragma once

#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Keeps the connection to the catalog service alive.
class CFc2csHeartBeatMessage final : public Request<21018, 0> {
  public:
    using Message::Message;
    MessageText text() const override { return {"CFc2csHeartBeatMessage"}; }
};

class CResFc2csHeartBeatMessage final : public Message<kResponse, 21018, 0> {
  public:
    using Message::Message;
    MessageText text() const override { return {"CResFc2csHeartBeatMessage"}; }
};

inline PacketPtr newCFc2csHeartBeatMessage() {
    return PacketPtr(new CFc2csHeartBeatMessage);
}
inline PacketPtr newCResFc2csHeartBeatMessage() {
    return PacketPtr(new CResFc2csHeartBeatMessage);
}

}  // namespace Norvale::ZELK
