#pragma once

#include <string>

#include "cfgclient/backend/documents/base/XmlDocument.h"

// The documents of the platform's web side.
namespace zunp_client {

// config.xml of the web client. Once it was given a file named "server.xml", the document only
// holds that file's whole text (field 7), and Save returns -1.
class QDataWebServiceConfig : public XmlDocument {
  public:
    QDataWebServiceConfig();
    int Load(const char* path, int length, int* status) override;
    int Save() override;

  private:
    bool m_rawText = false;
    std::string m_rawPath;  // set when the text was read
};

class QDataSourceConfig : public XmlDocument {  // datasource.xml; can only be set
  public:
    QDataSourceConfig();
};

// The picture service's HttpServerEngine.xml, and its batch file MapDisk.bat as the text of
// field 3, which is written only. Load knows the two apart by their names.
class QDataPicServerConfig : public XmlDocument {
  public:
    QDataPicServerConfig();
    int Load(const char* path, int length, int* status) override;
    int Save() override;

  private:
    bool saveBatch();

    std::string m_batchPath;
};

}  // namespace zunp_client
