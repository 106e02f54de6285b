#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Sets a bucket's capacity.
class CFc2csSetBucketCapacityMessage final
    : public Request<21020, 0, Field::BucketName, Field::BucketCapacity> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CFc2csSetBucketCapacityMessage", "bucket:{} capacity:{}\n", MessageText::kOneLine};
    }
};

class CResFc2csSetBucketCapacityMessage final : public Response<21020, 0> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResFc2csSetBucketCapacityMessage", "", MessageText::kOneLine};
    }
};

inline PacketPtr newCFc2csSetBucketCapacityMessage() {
    return PacketPtr(new CFc2csSetBucketCapacityMessage);
}
inline PacketPtr newCResFc2csSetBucketCapacityMessage() {
    return PacketPtr(new CResFc2csSetBucketCapacityMessage);
}

}  // namespace Norvale::ZELK
