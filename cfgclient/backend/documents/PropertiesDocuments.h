#pragma once

#include "cfgclient/backend/documents/base/PropertiesDocument.h"

// The documents that are properties files; PropertiesDocuments.cpp lists their keys.
namespace zunp_client {

// sgs.properties. Alone of these, it answers an unknown id with 8.
class QDataSGSConfig : public PropertiesDocument {
  public:
    enum { kReportIp = 1, kLocalRootPath, kReportInnerIp };

    QDataSGSConfig();
    int SetValue(int id, const std::string& value) override;
    int GetValue(int id, std::string& value) override;

    int SetAddressValue(int id, const std::string& address);  // the two IPs; a missing key is 0
    int SetReportIp(const std::string& address);              // both of them
    bool IsRootPathExist() { return isFolder(kLocalRootPath); }
};

class QDataQrtFtsConfig : public PropertiesDocument {  // fts.properties
  public:
    enum { kReportIp = 1, kLocalRootPath };

    QDataQrtFtsConfig();
    int Reset() override { return kFailed; }

    int SetAddressValue(int id, const std::string& address);  // the IP; a missing key is 0
    int SetReportIp(const std::string& address) { return SetAddressValue(kReportIp, address); }
    bool IsRootPathExist() { return isFolder(kLocalRootPath); }
};

// basic.properties of the sub-platform's web application, whose values are addresses.
class QDataQrtWebConfig : public PropertiesDocument {
  public:
    enum {
        kMysqlJdbcUrl = 1,
        kPlxTAddress,
        kPlxTOutAddress,
        kFileServerPath,
        kFileVisitPath,
        kFileDeletePath,
        kMessagePath,
        kServerIp,  // of SetAddress only
    };

    QDataQrtWebConfig();

    int SetAddressHost(int id, const std::string& host);  // keeps scheme, port and path
    int SetAddress(int id, const std::string& port);      // keeps the host
    int SetAllAddresses(const std::string& host);

  private:
    // The outer address follows the inner one unless it has a host of its own.
    bool isOuterAddressShared();
};

class QDataEMapConfig : public PropertiesDocument {  // config.properties of the map application
  public:
    enum {
        kJdbcUrl = 1,
        kJdbcDriverClass,
        kJdbcUser,
        kJdbcPassword,
        kHibernateDialect,
        kMapUrl,
        kScalesLevel,
        kTargetPointX,
        kTargetPointY,
        kFindPathUrl,
        kOutNetIp,
        kGisMode,
        kPlxUrl,
        kPlxVersion,
        kServerIp,
        kGisEngine,
        kShowLev,
        kTotalLevel,
        kMinLevel,
        kMaxLevel,
        kGoogleMapLevel,
    };

    QDataEMapConfig();
};

// configurations.properties of the admin application. Setting a key that the file lacks adds
// its line; the database's fields can only be set.
class QDataAdminConfig : public PropertiesDocument {
  public:
    enum {
        kJdbcUrl = 1,
        kJdbcDriverClass,
        kJdbcUser,
        kJdbcPassword,
        kHibernateDialect,
        kZelkAddress,
        kZelkPort,
        kZelkUserName,
        kZelkPassword,
    };

    QDataAdminConfig();
    int SetValue(int id, const std::string& value) override;
    int GetValue(int id, std::string& value) override;
    bool CanStore(int) override { return true; }
};

class QDataJDBCConfig : public PropertiesDocument {  // jdbc.properties; can only be set
  public:
    enum { kJdbcUrl = 1, kJdbcDriverClass, kJdbcUser, kJdbcPassword, kHibernateDialect };

    QDataJDBCConfig();
    int GetValue(int, std::string&) override { return kDone; }
};

}  // namespace zunp_client
