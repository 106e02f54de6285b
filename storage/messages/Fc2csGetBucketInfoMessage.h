#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Fetches a bucket's settings.
class CFc2csGetBucketInfoMessage final : public Request<21022, 0, Field::BucketName> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CFc2csGetBucketInfoMessage", "bucket:{}\n", MessageText::kOneLine};
    }
};

class CResFc2csGetBucketInfoMessage final
    : public Response<21022, 0, Field::BucketName, Field::BucketId, Field::BucketCapacity,
                      Field::BucketUsedCapacity, Field::BucketOwnerId, Field::BucketPrivilege> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResFc2csGetBucketInfoMessage",
                "bucket:{} bucket id:{} bucket capacity:{} bucket used capacity:{} bucket owner"
                " id:{} bucket privilege:{}\n",
                MessageText::kOneLine};
    }
};

inline PacketPtr newCFc2csGetBucketInfoMessage() {
    return PacketPtr(new CFc2csGetBucketInfoMessage);
}
inline PacketPtr newCResFc2csGetBucketInfoMessage() {
    return PacketPtr(new CResFc2csGetBucketInfoMessage);
}

}  // namespace Norvale::ZELK
