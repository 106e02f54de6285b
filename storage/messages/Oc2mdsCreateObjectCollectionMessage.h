#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Creates an object collection in a bucket.
class COc2mdsCreateObjectCollectionMessage final
    : public Request<1001, 11, Field::BucketId, Field::FileType, Field::Rule> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"COc2mdsCreateObjectCollectionMessage", "bucketid:{} type:{} rule :{}\n"};
    }
};

// What the metadata server tells of a new collection.
template <uint16_t kCmd, uint32_t kBodyLength, class... More>
using NewCollectionResponse =
    Response<kCmd, kBodyLength, Field::FamilyIndex, Field::ClusterId, Field::FileType,
             Field::FileId, Field::DataNum, Field::ParityNum, Field::ECType, Field::PieceSize,
             Field::ObjSize, More...>;

class CResOc2mdsCreateObjectCollectionMessage final : public NewCollectionResponse<1001, 27> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResOc2mdsCreateObjectCollectionMessage",
                "family index:{},cluster id:{},file type:{},file id:{}\n"
                "data num: {4}, parity num: {}, EC Type: {}, piece type: {}\n"
                "object size: {8}\n",
                MessageText::kErrorAlways | MessageText::kLineEntries};
    }
};

inline PacketPtr newCOc2mdsCreateObjectCollectionMessage() {
    return PacketPtr(new COc2mdsCreateObjectCollectionMessage);
}
inline PacketPtr newCResOc2mdsCreateObjectCollectionMessage() {
    return PacketPtr(new CResOc2mdsCreateObjectCollectionMessage);
}

}  // namespace Norvale::ZELK
