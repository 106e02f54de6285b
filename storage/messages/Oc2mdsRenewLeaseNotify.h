#pragma once

#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Renews the client's lease at the metadata server, which does not answer.
class COc2mdsRenewLeaseNotify final : public Message<kNotify, 6002, 0> {
  public:
    using Message::Message;
    MessageText text() const override { return {"COc2mdsRenewLeaseNotify"}; }
};

inline PacketPtr newCOc2mdsRenewLeaseNotify() {
    return PacketPtr(new COc2mdsRenewLeaseNotify);
}

}  // namespace Norvale::ZELK
