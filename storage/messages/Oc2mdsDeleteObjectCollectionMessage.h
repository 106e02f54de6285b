#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Deletes a collection.
class COc2mdsDeleteObjectCollectionMessage final
    : public Request<1006, 16, Field::BucketId, Field::FileId> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"COc2mdsDeleteObjectCollectionMessage", "delete file id:{1},bucket id:{0}"};
    }
};

class CResOc2mdsDeleteObjectCollectionMessage final : public Response<1006, 5> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResOc2mdsDeleteObjectCollectionMessage", "", MessageText::kErrorAlways};
    }
};

inline PacketPtr newCOc2mdsDeleteObjectCollectionMessage() {
    return PacketPtr(new COc2mdsDeleteObjectCollectionMessage);
}
inline PacketPtr newCResOc2mdsDeleteObjectCollectionMessage() {
    return PacketPtr(new CResOc2mdsDeleteObjectCollectionMessage);
}

}  // namespace Norvale::ZELK
