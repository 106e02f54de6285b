#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Removes a bucket by name.
class CFc2csRemoveBucketMessage final : public Request<21013, 4, Field::BucketName> {
  public:
    using Message::Message;
    MessageText text() const override { return {"CFc2csRemoveBucketMessage", "bucket:{}\n"}; }
};

class CResFc2csRemoveBucketMessage final : public Response<21013, 5> {
  public:
    using Message::Message;
    MessageText text() const override { return {"CResFc2csRemoveBucketMessage"}; }
};

inline PacketPtr newCFc2csRemoveBucketMessage() {
    return PacketPtr(new CFc2csRemoveBucketMessage);
}
inline PacketPtr newCResFc2csRemoveBucketMessage() {
    return PacketPtr(new CResFc2csRemoveBucketMessage);
}

}  // namespace Norvale::ZELK
