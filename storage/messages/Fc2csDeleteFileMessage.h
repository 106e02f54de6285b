#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Removes a file's entry.
class CFc2csDeleteFileMessage final : public Request<21004, 8, Field::BucketName, Field::FileName> {
  public:
    using Message::Message;
    MessageText text() const override { return {"CFc2csDeleteFileMessage", "bucket:{} file:{}\n"}; }
};

class CResFc2csDeleteFileMessage final : public Response<21004, 5> {
  public:
    using Message::Message;
    MessageText text() const override { return {"CResFc2csDeleteFileMessage"}; }
};

inline PacketPtr newCFc2csDeleteFileMessage() {
    return PacketPtr(new CFc2csDeleteFileMessage);
}
inline PacketPtr newCResFc2csDeleteFileMessage() {
    return PacketPtr(new CResFc2csDeleteFileMessage);
}

}  // namespace Norvale::ZELK
