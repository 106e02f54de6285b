#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Registers a bucket under the id that the metadata server gave it.
class CFc2csCreateBucketMessage final
    : public Request<21012, 12, Field::BucketName, Field::BucketId> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CFc2csCreateBucketMessage", "bucket:{} bucket id:{}\n"};
    }
};

class CResFc2csCreateBucketMessage final : public Response<21012, 5> {
  public:
    using Message::Message;
    MessageText text() const override { return {"CResFc2csCreateBucketMessage"}; }
};

inline PacketPtr newCFc2csCreateBucketMessage() {
    return PacketPtr(new CFc2csCreateBucketMessage);
}
inline PacketPtr newCResFc2csCreateBucketMessage() {
    return PacketPtr(new CResFc2csCreateBucketMessage);
}

}  // namespace Norvale::ZELK
