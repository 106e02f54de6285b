#pragma once

#include "storage/messages/FileListResponse.h"

namespace Norvale::ZELK {

// Lists one page of the files whose names start with a prefix.
class CFc2csListFilePrefixMessage final
    : public Request<21019, 0, Field::BucketName, Field::PrefixName, Field::Delimiter,
                     Field::BeginFileName, Field::BucketId, Field::PageSize, Field::WantAttr> {
  public:
    using Message::Message;
    MessageText text() const override {
        return {"CFc2csListFilePrefixMessage",
                "bucket: {} prefix name:{} begin name:{3} delimiter:{2} bucket id:{4}"
                " page size:{} is want attr:{u}\n"};
    }
};

class CResFc2csListFilePrefixMessage final : public FileListResponse<21019> {
  public:
    using FileListResponse::FileListResponse;
    MessageText text() const override { return listText("CResFc2csListFilePrefixMessage"); }
};

inline PacketPtr newCFc2csListFilePrefixMessage() {
    return PacketPtr(new CFc2csListFilePrefixMessage);
}
inline PacketPtr newCResFc2csListFilePrefixMessage() {
    return PacketPtr(new CResFc2csListFilePrefixMessage);
}

}  // namespace Norvale::ZELK
