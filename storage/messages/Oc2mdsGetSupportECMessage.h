#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Fetches the erasure-code layouts that the metadata server supports.
class COc2mdsGetSupportECMessage final : public Request<1017, 0> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"COc2mdsGetSupportECMessage", "",
                MessageText::kNoTypeComma | MessageText::kBaseLog};
    }
};

// Has the error fields of a response, but does not send them.
class CResOc2mdsGetSupportECMessage final
    : public Message<kResponse, 1017, 0, Field::SupportECType>,
      public ErrorStatus {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResOc2mdsGetSupportECMessage", "",
                MessageText::kErrorAlways | MessageText::kNoTypeComma | MessageText::kNoErrorComma |
                    MessageText::kBaseLog};
    }

  protected:
    const ErrorStatus* errorStatus() const override { return this; }
};

inline PacketPtr newCOc2mdsGetSupportECMessage() {
    return PacketPtr(new COc2mdsGetSupportECMessage);
}
inline PacketPtr newCResOc2mdsGetSupportECMessage() {
    return PacketPtr(new CResOc2mdsGetSupportECMessage);
}

}  // namespace Norvale::ZELK
