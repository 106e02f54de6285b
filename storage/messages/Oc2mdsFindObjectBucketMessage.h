#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Asks whether an object bucket exists: the response has no error when it does.
class COc2mdsFindObjectBucketMessage final : public Request<1013, 8, Field::BucketId> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"COc2mdsFindObjectBucketMessage", "bucket id: {}\n"};
    }
};

class CResOc2mdsFindObjectBucketMessage final : public Response<1013, 5> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResOc2mdsFindObjectBucketMessage", "", MessageText::kErrorAlways};
    }
};

inline PacketPtr newCOc2mdsFindObjectBucketMessage() {
    return PacketPtr(new COc2mdsFindObjectBucketMessage);
}
inline PacketPtr newCResOc2mdsFindObjectBucketMessage() {
    return PacketPtr(new CResOc2mdsFindObjectBucketMessage);
}

}  // namespace Norvale::ZELK
