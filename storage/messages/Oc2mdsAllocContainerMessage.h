#pragma once

#include "storage/messages/Oc2mdsCreateObjectCollectionMessage.h"

namespace Norvale::ZELK {

// Allocates a container, a collection that many small files share.
class COc2mdsAllocContainerMessage final
    : public Request<1016, 11, Field::BucketId, Field::FileType, Field::Rule> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"COc2mdsAllocContainerMessage", "bucketid:{} type:{} rule :{}\n"};
    }
};

class CResOc2mdsAllocContainerMessage final
    : public NewCollectionResponse<1016, 35, Field::ContainerLength> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResOc2mdsAllocContainerMessage",
                "family index:{},cluster id:{},file type:{},file id:{}\n"
                "data num: {4}, parity num: {}, EC Type: {}, piece type: {}\n"
                "object size: {8},container length:{}\n",
                MessageText::kErrorAlways | MessageText::kLineEntries};
    }
};

inline PacketPtr newCOc2mdsAllocContainerMessage() {
    return PacketPtr(new COc2mdsAllocContainerMessage);
}
inline PacketPtr newCResOc2mdsAllocContainerMessage() {
    return PacketPtr(new CResOc2mdsAllocContainerMessage);
}

}  // namespace Norvale::ZELK
