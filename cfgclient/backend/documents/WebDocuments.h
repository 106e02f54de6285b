#pragma once

#include <string>

#include "cfgclient/backend/documents/base/XmlDocument.h"

// The documents of the platform's web side.
namespace zunp_client {

// config.xml of the web client. Once it was given a file named "server.xml", the document only
// holds that file's whole text, and Save returns -1.
class QDataWebServiceConfig : public XmlDocument {
  public:
    // The icon style and the switch for small resources have no place in the file.
    enum {
        kPlxName = 1,
        kIconStyle,
        kSmallResources,
        kExportSize,
        kCarNum,
        kRawText = 7,
        kGisMode
    };

    QDataWebServiceConfig();
    int Load(const char* path, int length, int* status) override;
    int Save() override;

  private:
    bool m_rawText = false;
    std::string m_rawPath;  // set when the text was read
};

class QDataSourceConfig : public XmlDocument {  // datasource.xml; can only be set
  public:
    enum { kUrl = 1, kDriver, kUser, kPassword };

    QDataSourceConfig();
};

// The picture service's HttpServerEngine.xml, and its batch file MapDisk.bat as a
// text that is written only. Load knows the two apart by their names.
class QDataPicServerConfig : public XmlDocument {
  public:
    enum { kRootCatolg = 1, kServerPort, kBatchText, kXPosLeft, kXPosRight };

    QDataPicServerConfig();
    int Load(const char* path, int length, int* status) override;
    int Save() override;

  private:
    bool saveBatch();

    std::string m_batchPath;
};

}  // namespace zunp_client
