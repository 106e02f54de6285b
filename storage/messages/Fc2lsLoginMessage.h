#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Logs in to the location service.
class CFc2lsLoginMessage final
    : public Request<6201, 0, Field::ClientName, Field::UserName, Field::PassWord> {
  public:
    using Message::Message;
    MessageText text() const override { return {"CFc2lsLoginMessage"}; }
};

class CResFc2lsLoginMessage final
    : public Response<6201, 0, Field::EncryptType, Field::Realm, Field::Random> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResFc2lsLoginMessage", "", MessageText::kErrorAlways};
    }
};

inline PacketPtr newCFc2lsLoginMessage() {
    return PacketPtr(new CFc2lsLoginMessage);
}
inline PacketPtr newCResFc2lsLoginMessage() {
    return PacketPtr(new CResFc2lsLoginMessage);
}

}  // namespace Norvale::ZELK
