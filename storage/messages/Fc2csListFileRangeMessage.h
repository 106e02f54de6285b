#pragma once

#include "storage/messages/FileListResponse.h"

namespace Norvale::ZELK {

// Lists one page of the files between two names.
class CFc2csListFileRangeMessage final
    : public Request<21016, 25, Field::BucketName, Field::BeginFileName, Field::EndFileName,
                     Field::BucketId, Field::PageSize, Field::WantAttr> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {
            "CFc2csListFileRangeMessage",
            "bucket: {} begin name:{} end name:{} bucket id:{} page size:{} is want attr:{u}\n"};
    }
};

class CResFc2csListFileRangeMessage final : public FileListResponse<21016> {
  public:
    using FileListResponse::FileListResponse;
    MessageText text() const override { return listText("CResFc2csListFileRangeMessage"); }
};

inline PacketPtr newCFc2csListFileRangeMessage() {
    return PacketPtr(new CFc2csListFileRangeMessage);
}
inline PacketPtr newCResFc2csListFileRangeMessage() {
    return PacketPtr(new CResFc2csListFileRangeMessage);
}

}  // namespace Norvale::ZELK
