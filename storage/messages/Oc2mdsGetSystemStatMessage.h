#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Fetches the statistics of the object store.
class COc2mdsGetSystemStatMessage final : public Request<1009, 0> {
  public:
    using Message::Message;
    MessageText text() const override { return {"COc2mdsGetSystemStatMessage"}; }
};

class CResOc2mdsGetSystemStatMessage final
    : public Response<1009, 45, Field::TotalNodes, Field::TotalClients, Field::CurWriteFiles,
                      Field::TotalFiles, Field::TotalSpace, Field::SpaceLeft,
                      Optional<Field::MdsUuid>, Optional<Field::ReservedCapacity>> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResOc2mdsGetSystemStatMessage",
                "SDK get System info:\n"
                "m_total_nodes: {}\n"
                "m_total_clients: {}\n"
                "m_cur_write_files: {}\n"
                "m_total_files: {}\n"
                "m_total_space: {}\n"
                "m_space_left: {}\n"
                "m_reserved_capacity: {7}\n"
                "m_mds_uuid: {6}\n",
                MessageText::kErrorAlways};
    }
};

inline PacketPtr newCOc2mdsGetSystemStatMessage() {
    return PacketPtr(new COc2mdsGetSystemStatMessage);
}
inline PacketPtr newCResOc2mdsGetSystemStatMessage() {
    return PacketPtr(new CResOc2mdsGetSystemStatMessage);
}

}  // namespace Norvale::ZELK
