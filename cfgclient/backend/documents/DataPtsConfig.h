#pragma once

#include <string>
#include <vector>

#include "cfgclient/backend/documents/base/XmlDocument.h"

namespace zunp_client {

// PTS.xml: the server of pictures and plate identification, and the folders it stores in.
class QDataPtsConfig : public XmlDocument {
  public:
    static constexpr int kStoragePaths = 34;

    QDataPtsConfig();

    virtual int GetStoragePaths(int id, std::vector<std::string>& paths);  // appends
    // Any id but kStoragePaths leaves the document without paths.
    virtual int SetStoragePaths(int id, const std::vector<std::string>& paths);
};

}  // namespace zunp_client
