#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// Lists one page of the buckets.
class CFc2csListBucketMessage final : public Request<21015, 8, Field::PageIndex, Field::PageSize> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CFc2csListBucketMessage", "page index:{}, page size:{}\n"};
    }
};

class CResFc2csListBucketMessage final : public Response<21015, 9, Field::BucketNames> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CResFc2csListBucketMessage", "bucket name list:\n"};
    }

  protected:
    void printBody(std::ostringstream& out, const char* details) const override {
        out << details;
        for (const std::string& name : value) out << "bucket name:" << name << '\n';
    }
};

inline PacketPtr newCFc2csListBucketMessage() {
    return PacketPtr(new CFc2csListBucketMessage);
}
inline PacketPtr newCResFc2csListBucketMessage() {
    return PacketPtr(new CResFc2csListBucketMessage);
}

}  // namespace Norvale::ZELK
