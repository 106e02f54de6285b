#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Records the length, type and modification time of a file.
class CFc2csUpdateFileMessage final
    : public Request<21008, 37, Field::BucketName, Field::FileName, Field::BucketId, Field::FileId,
                     Field::FileType, Field::FileLength, Field::ModifyTime> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CFc2csUpdateFileMessage",
                "bucket:{} file:{} bucketId:{} fileId:{} fileType:{} length:{} modify time:{}\n"};
    }
};

class CResFc2csUpdateFileMessage final : public Response<21008, 5> {
  public:
    using Message::Message;
    MessageText text() const override { return {"CResFc2csUpdateFileMessage"}; }
};

inline PacketPtr newCFc2csUpdateFileMessage() {
    return PacketPtr(new CFc2csUpdateFileMessage);
}
inline PacketPtr newCResFc2csUpdateFileMessage() {
    return PacketPtr(new CResFc2csUpdateFileMessage);
}

}  // namespace Norvale::ZELK
