#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Fetches a collection's status.
class COc2mdsGetObjectCollectionInfoMessage final : public Request<1007, 8, Field::FileId> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"COc2mdsGetObjectCollectionInfoMessage", "fileId:{}\n", MessageText::kNoTypeComma};
    }
};

class CResOc2mdsGetObjectCollectionInfoMessage final
    : public Response<1007, 28, Field::FileStatus> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResOc2mdsGetObjectCollectionInfoMessage", "{}",
                MessageText::kErrorAlways | MessageText::kNoErrorComma};
    }
};

inline PacketPtr newCOc2mdsGetObjectCollectionInfoMessage() {
    return PacketPtr(new COc2mdsGetObjectCollectionInfoMessage);
}
inline PacketPtr newCResOc2mdsGetObjectCollectionInfoMessage() {
    return PacketPtr(new CResOc2mdsGetObjectCollectionInfoMessage);
}

}  // namespace Norvale::ZELK
