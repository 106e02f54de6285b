#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Records the final length of a written file and closes its entry.
class CFc2csCloseFileMessage final
    : public Request<21003, 33, Field::BucketName, Field::FileName, Field::BucketId, Field::FileId,
                     Field::FileLength, Field::FileType> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CFc2csCloseFileMessage",
                "bucket:{} file:{} bucketId:{} fileId:{} length:{} fileType:{}\n"};
    }
};

class CResFc2csCloseFileMessage final : public Response<21003, 5> {
  public:
    using Message::Message;
    MessageText text() const override { return {"CResFc2csCloseFileMessage"}; }
};

inline PacketPtr newCFc2csCloseFileMessage() {
    return PacketPtr(new CFc2csCloseFileMessage);
}
inline PacketPtr newCResFc2csCloseFileMessage() {
    return PacketPtr(new CResFc2csCloseFileMessage);
}

}  // namespace Norvale::ZELK
