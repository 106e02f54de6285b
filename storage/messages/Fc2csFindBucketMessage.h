#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Looks up a bucket's id.
class CFc2csFindBucketMessage final : public Request<21014, 4, Field::BucketName> {
  public:
    using Message::Message;
    MessageText text() const override { return {"CFc2csFindBucketMessage", "bucket:{}\n"}; }
};

class CResFc2csFindBucketMessage final : public Response<21014, 13, Field::BucketId> {
  public:
    using Message::Message;
    MessageText text() const override { return {"CResFc2csFindBucketMessage"}; }
};

inline PacketPtr newCFc2csFindBucketMessage() {
    return PacketPtr(new CFc2csFindBucketMessage);
}
inline PacketPtr newCResFc2csFindBucketMessage() {
    return PacketPtr(new CResFc2csFindBucketMessage);
}

}  // namespace Norvale::ZELK
