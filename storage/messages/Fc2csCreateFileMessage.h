#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Records a new file in a bucket.
class CFc2csCreateFileMessage final
    : public Request<21001, 33, Field::BucketName, Field::FileName, Field::BucketId, Field::FileId,
                     Field::Offset, Field::FileType> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CFc2csCreateFileMessage",
                "bucket:{} file:{} bucketId:{} fileId:{} offset:{} fileType:{}\n"};
    }
};

class CResFc2csCreateFileMessage final : public Response<21001, 5> {
  public:
    using Message::Message;
    MessageText text() const override { return {"CResFc2csCreateFileMessage"}; }
};

inline PacketPtr newCFc2csCreateFileMessage() {
    return PacketPtr(new CFc2csCreateFileMessage);
}
inline PacketPtr newCResFc2csCreateFileMessage() {
    return PacketPtr(new CResFc2csCreateFileMessage);
}

}  // namespace Norvale::ZELK
