#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Tells the metadata server which blocks a data node failed to serve.
class COc2mdsReportBadBlockNofity final
    : public Message<kNotify, 6001, 8, Field::BadType, Field::BadBlock> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"COc2mdsReportBadBlockNofity", "bad type:{}\nbad block list:{1}",
                MessageText::kLineEntries};
    }
};

inline PacketPtr newCOc2mdsReportBadBlockNofity() {
    return PacketPtr(new COc2mdsReportBadBlockNofity);
}

}  // namespace Norvale::ZELK
