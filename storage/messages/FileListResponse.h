#pragma once

#include "storage/messages/Fields.h"
#include "storage/messages/Message.h"

namespace Norvale::ZELK {

// What both file listings answer: names alone or names with attributes, as the request wanted.
template <uint16_t kCmd>
class FileListResponse : public Response<kCmd, 13, Field::FileNameList, Field::StatusList> {
  public:
    using FileListResponse::Message::Message;

  protected:
    MessageText listText(const char* name) const {
        return {name, Field::FileNameList::value.empty() ? "status list:\n{1}" : "file list:\n{0}"};
    }
};

}  // namespace Norvale::ZELK
