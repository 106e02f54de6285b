#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Gives a file a new name in its bucket.
class CFc2csRenameFileMessage final
    : public Request<21005, 12, Field::BucketName, Field::OldFileName, Field::NewFileName> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CFc2csRenameFileMessage", "bucket:{} old file:{} new file:{}\n"};
    }
};

class CResFc2csRenameFileMessage final : public Response<21005, 5> {
  public:
    using Message::Message;
    MessageText text() const override { return {"CResFc2csRenameFileMessage"}; }
};

inline PacketPtr newCFc2csRenameFileMessage() {
    return PacketPtr(new CFc2csRenameFileMessage);
}
inline PacketPtr newCResFc2csRenameFileMessage() {
    return PacketPtr(new CResFc2csRenameFileMessage);
}

}  // namespace Norvale::ZELK
