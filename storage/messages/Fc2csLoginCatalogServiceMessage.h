#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Logs in to the catalog service, in two steps: the first response brings a challenge, the
// second request its proof, the second response the way to the metadata server.
class CFc2csLoginCatalogServiceMessage final
    : public Request<21010, 4, Field::UserName, Field::Password> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CFc2csLoginCatalogServiceMessage", "username:{} password:******\n",
                MessageText::kNoTypeComma};
    }
};

class CResFc2csLoginCatalogServiceMessage final
    : public Response<21010, 33, Field::EncryType, Field::Realm, Field::RandomKey,
                      Field::AccessMdsToken, Field::MdsAddress, Field::MdsPort,
                      Optional<Field::UserId>> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResFc2csLoginCatalogServiceMessage",
                "encryptType:{} realm:{} random:****** token:******, addr:{4} port:{u},userid:{}\n",
                MessageText::kNoTypeComma | MessageText::kNoErrorComma};
    }
};

inline PacketPtr newCFc2csLoginCatalogServiceMessage() {
    return PacketPtr(new CFc2csLoginCatalogServiceMessage);
}
inline PacketPtr newCResFc2csLoginCatalogServiceMessage() {
    return PacketPtr(new CResFc2csLoginCatalogServiceMessage);
}

}  // namespace Norvale::ZELK
