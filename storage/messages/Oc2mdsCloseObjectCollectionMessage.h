#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Reports the final length of a collection that was open.
class COc2mdsCloseObjectCollectionMessage final
    : public Request<1004, 28, Field::BucketId, Field::FileId, Field::FileLength,
                     Field::LastObjectId, Field::FileMode> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"COc2mdsCloseObjectCollectionMessage",
                "bucket id:{},file id:{},last object id:{3},file mode:{4},file length:{2}"};
    }
};

class CResOc2mdsCloseObjectCollectionMessage final : public Response<1004, 5> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResOc2mdsCloseObjectCollectionMessage", "", MessageText::kErrorAlways};
    }
};

inline PacketPtr newCOc2mdsCloseObjectCollectionMessage() {
    return PacketPtr(new COc2mdsCloseObjectCollectionMessage);
}
inline PacketPtr newCResOc2mdsCloseObjectCollectionMessage() {
    return PacketPtr(new CResOc2mdsCloseObjectCollectionMessage);
}

}  // namespace Norvale::ZELK
