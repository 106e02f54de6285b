#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Creates an object bucket; the metadata server chooses its id.
class COc2mdsCreateObjectBucketMessage final : public Request<1011, 0> {
  public:
    using Message::Message;
    MessageText text() const override { return {"COc2mdsCreateObjectBucketMessage"}; }
};

class CResOc2mdsCreateObjectBucketMessage final : public Response<1011, 13, Field::BucketId> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResOc2mdsCreateObjectBucketMessage", "bucket id{}\n"};
    }
};

inline PacketPtr newCOc2mdsCreateObjectBucketMessage() {
    return PacketPtr(new COc2mdsCreateObjectBucketMessage);
}
inline PacketPtr newCResOc2mdsCreateObjectBucketMessage() {
    return PacketPtr(new CResOc2mdsCreateObjectBucketMessage);
}

}  // namespace Norvale::ZELK
