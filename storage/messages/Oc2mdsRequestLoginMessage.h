#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Logs in to the metadata server, in two steps: the first response brings a challenge, the
// second request its proof, the second response the erasure-code layouts.
class COc2mdsRequestLoginMessage final
    : public Request<1008, 12, Field::ClientName, Field::UserId, Field::Password> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"COc2mdsRequestLoginMessage", "clientname:{} username:{} password:******\n",
                MessageText::kNoTypeComma};
    }
};

class CResOc2mdsRequestLoginMessage final
    : public Response<1008, 21, Field::EncryType, Field::Realm, Field::RandomKey,
                      Field::SupportECType> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResOc2mdsRequestLoginMessage", "encryptType:{} realm:{} random:******\n",
                MessageText::kErrorAlways | MessageText::kNoTypeComma | MessageText::kNoErrorComma};
    }
};

inline PacketPtr newCOc2mdsRequestLoginMessage() {
    return PacketPtr(new COc2mdsRequestLoginMessage);
}
inline PacketPtr newCResOc2mdsRequestLoginMessage() {
    return PacketPtr(new CResOc2mdsRequestLoginMessage);
}

}  // namespace Norvale::ZELK
