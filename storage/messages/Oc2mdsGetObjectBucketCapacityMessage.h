#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Fetches an object bucket's capacity and how much of it is used.
class COc2mdsGetObjectBucketCapacityMessage final : public Request<1015, 8, Field::BucketId> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"COc2mdsGetObjectBucketCapacityMessage", "bucket id: {}\n"};
    }
};

class CResOc2mdsGetObjectBucketCapacityMessage final
    : public Response<1015, 21, Field::BucketCapacity, Field::UsedBucketCapacity> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResOc2mdsGetObjectBucketCapacityMessage",
                "CResOc2mdsGetObjectBucketCapacityMessage:\n"
                "m_capacity: {}\n"
                "m_used_capacity: {}\n",
                MessageText::kErrorAlways};
    }
};

inline PacketPtr newCOc2mdsGetObjectBucketCapacityMessage() {
    return PacketPtr(new COc2mdsGetObjectBucketCapacityMessage);
}
inline PacketPtr newCResOc2mdsGetObjectBucketCapacityMessage() {
    return PacketPtr(new CResOc2mdsGetObjectBucketCapacityMessage);
}

}  // namespace Norvale::ZELK
