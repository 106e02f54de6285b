#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Fetches a file's entry with its times.
class CFc2csGetFileInfoMessage final
    : public Request<21011, 8, Field::BucketName, Field::FileName> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CFc2csGetFileInfoMessage", "bucket:{} file:{}\n"};
    }
};

class CResFc2csGetFileInfoMessage final
    : public Response<21011, 31, Field::FileLength, Field::Offset, Field::ModifyTime,
                      Field::CreateTime, Field::FileType, Field::FileClosed> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResFc2csGetFileInfoMessage",
                "create time:{3} modify time:{2} length:{0} offset:{1} type:{4} isclosed:{5}\n"};
    }
};

inline PacketPtr newCFc2csGetFileInfoMessage() {
    return PacketPtr(new CFc2csGetFileInfoMessage);
}
inline PacketPtr newCResFc2csGetFileInfoMessage() {
    return PacketPtr(new CResFc2csGetFileInfoMessage);
}

}  // namespace Norvale::ZELK
