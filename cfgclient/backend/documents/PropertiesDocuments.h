#pragma once

#include "cfgclient/backend/documents/base/PropertiesDocument.h"

// The documents that are properties files; PropertiesDocuments.cpp lists their keys.
namespace zunp_client {

// sgs.properties. Alone of these, it answers an unknown id with 8.
class QDataSGSConfig : public PropertiesDocument {
  public:
    QDataSGSConfig();
    int SetValue(int id, const std::string& value) override;
    int GetValue(int id, std::string& value) override;

    int SetAddressValue(int id, const std::string& address);  // ids 1 and 3; a missing key is 0
    int SetReportIp(const std::string& address);              // both of them
    bool IsRootPathExist() { return isFolder(2); }
};

class QDataQrtFtsConfig : public PropertiesDocument {  // fts.properties
  public:
    QDataQrtFtsConfig();
    int Reset() override { return kFailed; }

    int SetAddressValue(int id, const std::string& address);  // id 1; a missing key is 0
    int SetReportIp(const std::string& address) { return SetAddressValue(1, address); }
    bool IsRootPathExist() { return isFolder(2); }
};

// basic.properties of the sub-platform's web application, whose values are addresses.
class QDataQrtWebConfig : public PropertiesDocument {
  public:
    QDataQrtWebConfig();

    int SetAddressHost(int id, const std::string& host);  // keeps scheme, port and path
    int SetAddress(int id, const std::string& port);      // keeps the host; id 8 is "serverIp"
    int SetAllAddresses(const std::string& host);
};

class QDataEMapConfig : public PropertiesDocument {  // config.properties of the map application
  public:
    QDataEMapConfig();
};

// configurations.properties of the admin application. Setting a key that the file lacks adds
// its line; ids 1 to 5 can only be set.
class QDataAdminConfig : public PropertiesDocument {
  public:
    QDataAdminConfig();
    int SetValue(int id, const std::string& value) override;
    int GetValue(int id, std::string& value) override;
};

class QDataJDBCConfig : public PropertiesDocument {  // jdbc.properties; can only be set
  public:
    QDataJDBCConfig();
    int GetValue(int, std::string&) override { return kDone; }
};

}  // namespace zunp_client
