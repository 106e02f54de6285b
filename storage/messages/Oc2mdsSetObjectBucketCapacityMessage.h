#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Sets an object bucket's capacity.
class COc2mdsSetObjectBucketCapacityMessage final
    : public Request<1014, 16, Field::BucketId, Field::BucketCapacity> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"COc2mdsSetObjectBucketCapacityMessage", "bucket id: {} bucket capacity: {}\n"};
    }
};

class CResOc2mdsSetObjectBucketCapacityMessage final : public Response<1014, 5> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResOc2mdsSetObjectBucketCapacityMessage", "", MessageText::kErrorAlways};
    }
};

inline PacketPtr newCOc2mdsSetObjectBucketCapacityMessage() {
    return PacketPtr(new COc2mdsSetObjectBucketCapacityMessage);
}
inline PacketPtr newCResOc2mdsSetObjectBucketCapacityMessage() {
    return PacketPtr(new CResOc2mdsSetObjectBucketCapacityMessage);
}

}  // namespace Norvale::ZELK
