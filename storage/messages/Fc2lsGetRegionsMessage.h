#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Fetches the regions of the cluster.
class CFc2lsGetRegionsMessage final : public Request<6202, 0, Field::Type, Field::RegionName> {
  public:
    using Message::Message;
    MessageText text() const override { return {"CFc2lsGetRegionsMessage"}; }
};

class CResFc2lsGetRegionsMessage final : public Response<6202, 0, Field::Regions> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResFc2lsGetRegionsMessage", "", MessageText::kErrorAlways};
    }
};

inline PacketPtr newCFc2lsGetRegionsMessage() {
    return PacketPtr(new CFc2lsGetRegionsMessage);
}
inline PacketPtr newCResFc2lsGetRegionsMessage() {
    return PacketPtr(new CResFc2lsGetRegionsMessage);
}

}  // namespace Norvale::ZELK
