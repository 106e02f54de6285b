#pragma once

#include "storage/messages/Message.h"

namespace Norvale::ZELK {

constexpr uint16_t OC2DN_HEARTBEAT_MESSAGE = 2005;

// Checks that a data node still answers.
class COc2dnHeartBeatMessage final : public Request<OC2DN_HEARTBEAT_MESSAGE, 0> {
  public:
    using Message::Message;
    MessageText text() const override { return {"COc2dnHeartBeatMessage"}; }
};

class CResOc2dnHeartBeatMessage final : public Message<kResponse, OC2DN_HEARTBEAT_MESSAGE, 0> {
  public:
    using Message::Message;
    MessageText text() const override { return {"CResOc2dnHeartBeatMessage"}; }
};

inline PacketPtr newCOc2dnHeartBeatMessage() {
    return PacketPtr(new COc2dnHeartBeatMessage);
}
inline PacketPtr newCResOc2dnHeartBeatMessage() {
    return PacketPtr(new CResOc2dnHeartBeatMessage);
}

}  // namespace Norvale::ZELK
