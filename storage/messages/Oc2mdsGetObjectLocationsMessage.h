#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Asks where the objects of a range of a collection lie. The range (-1, 0) is the last object.
class COc2mdsGetObjectLocationsMessage final
    : public Request<1005, 33, Field::BucketId, Field::FileId, Field::Range, Field::IsFirst> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"COc2mdsGetObjectLocationsMessage",
                "bucket id:{},file id:{},offset of file:{},hope length:{},is first:{}\n"};
    }
};

class CResOc2mdsGetObjectLocationsMessage final
    : public Response<1005, 33, Field::DataNum, Field::ParityNum, Field::PieceSize, Field::ObjSize,
                      Field::FileType, Field::LocatedObjects> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResOc2mdsGetObjectLocationsMessage",
                "data num:{u} parity num:{u} piece size:{} object size:{} file type:{} \n"
                "Response objects:\n"
                "{}\n"};
    }
};

inline PacketPtr newCOc2mdsGetObjectLocationsMessage() {
    return PacketPtr(new COc2mdsGetObjectLocationsMessage);
}
inline PacketPtr newCResOc2mdsGetObjectLocationsMessage() {
    return PacketPtr(new CResOc2mdsGetObjectLocationsMessage);
}

}  // namespace Norvale::ZELK
