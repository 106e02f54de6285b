#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Removes an object bucket.
class COc2mdsRemoveObjectBucketMessage final : public Request<1012, 8, Field::BucketId> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"COc2mdsRemoveObjectBucketMessage", "bucket id:{}\n"};
    }
};

class CResOc2mdsRemoveObjectBucketMessage final : public Response<1012, 5> {
  public:
    using Message::Message;
    MessageText text() const override { return {"CResOc2mdsRemoveObjectBucketMessage"}; }
};

inline PacketPtr newCOc2mdsRemoveObjectBucketMessage() {
    return PacketPtr(new COc2mdsRemoveObjectBucketMessage);
}
inline PacketPtr newCResOc2mdsRemoveObjectBucketMessage() {
    return PacketPtr(new CResOc2mdsRemoveObjectBucketMessage);
}

}  // namespace Norvale::ZELK
