#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Looks a file up by bucket and name.
class CFc2csOpenFileMessage final : public Request<21006, 8, Field::BucketName, Field::FileName> {
  public:
    using Message::Message;
    MessageText text() const override { return {"CFc2csOpenFileMessage", "bucket:{} file:{}\n"}; }
};

class CResFc2csOpenFileMessage final
    : public Response<21006, 39, Field::BucketId, Field::FileId, Field::FileLength, Field::Offset,
                      Field::FileType, Field::FileClosed> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResFc2csOpenFileMessage",
                "bucket id:{} file id:{} length:{} offset:{} type:{} isclosed:{}\n"};
    }
};

inline PacketPtr newCFc2csOpenFileMessage() {
    return PacketPtr(new CFc2csOpenFileMessage);
}
inline PacketPtr newCResFc2csOpenFileMessage() {
    return PacketPtr(new CResFc2csOpenFileMessage);
}

}  // namespace Norvale::ZELK
