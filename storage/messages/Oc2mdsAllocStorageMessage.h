#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Asks for a new object that takes a collection's data from an offset on.
class COc2mdsAllocStorageMessage final
    : public Request<1003, 28, Field::FileId, Field::FileOffset, Field::BucketId, Field::Exclude> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"COc2mdsAllocStorageMessage",
                Field::Exclude::value.empty()
                    ? "bucket id:{2}, file id:{0}, offset:{1}\nExclude datanode:\nempty\n"
                    : "bucket id:{2}, file id:{0}, offset:{1}\nExclude datanode:\n{3}"};
    }
};

class CResOc2mdsAllocStorageMessage final : public Response<1003, 48, Field::LastObject> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResOc2mdsAllocStorageMessage", "Alloc new Object:\n{}",
                MessageText::kErrorAlways};
    }
};

inline PacketPtr newCOc2mdsAllocStorageMessage() {
    return PacketPtr(new COc2mdsAllocStorageMessage);
}
inline PacketPtr newCResOc2mdsAllocStorageMessage() {
    return PacketPtr(new CResOc2mdsAllocStorageMessage);
}

}  // namespace Norvale::ZELK
