#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Sets a bucket's access privilege.
class CFc2csSetBucketPrivilegeMessage final
    : public Request<21021, 0, Field::BucketName, Field::BucketPrivilege> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CFc2csSetBucketPrivilegeMessage", "bucket:{} privilege:{}\n",
                MessageText::kOneLine};
    }
};

class CResFc2csSetBucketPrivilegeMessage final : public Response<21021, 0> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResFc2csSetBucketPrivilegeMessage", "", MessageText::kOneLine};
    }
};

inline PacketPtr newCFc2csSetBucketPrivilegeMessage() {
    return PacketPtr(new CFc2csSetBucketPrivilegeMessage);
}
inline PacketPtr newCResFc2csSetBucketPrivilegeMessage() {
    return PacketPtr(new CResFc2csSetBucketPrivilegeMessage);
}

}  // namespace Norvale::ZELK
