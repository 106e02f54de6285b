#pragma once

#include "cfgclient/backend/documents/StreamServerFields.h"
#include "cfgclient/backend/documents/base/XmlDocument.h"

// The documents of the platform's server modules. Each is a table in ServerDocuments.cpp;
// SS, PTS and the controllers have files of their own. A field bears the name of its place in
// the file; kBLS and kCMS are the address of the CMS.
namespace zunp_client {

class QDataCmsConfig : public XmlDocument {  // CMS.xml
  public:
    enum {
        kServerId = 1,
        kListenInfo,
        kLogInfoLevel,
        kLogInfoFilename,
        kConsoleLogLevel,
        kExpires,
        kReconnInterval,
        kAlarmPreRecordDelay,
        kAlarmPreRecordRetryInterval,
        kDatabaseType,
        kDatabaseName,
        kDatabaseUser,
        kDatabasePassword,
        kDatabaseHost,
        kDatabasePort,
        kDatabasePath,
        kDatabaseCommonType,
        kDatabaseCommonName,
        kDatabaseCommonUser,
        kDatabaseCommonPassword,
        kDatabaseCommonHost,
        kDatabaseCommonPort,
        kDatabaseCommonPath,
        kIdleCameraCheckInterval = 25,
        kWebIp,
        kWebPort,
        kRegisterMethod = 29
    };

    QDataCmsConfig();
    int Save() override;
};

class QDataDmsConfig : public XmlDocument {  // DMS.conf
  public:
    enum {
        kServerId = 1,
        kServerType,
        kModel,
        kBLS,
        kDmsListenInfo,
        kInitPassword,
        kEncrypt,
        kAlarmLimite,
        kCapacity,
        kQDeviceStateTimeInte,
        kTcpListenInfo,
        kHttpEnableToken,
        kTcpDmzAddr1,
        kTcpDmzAddr2,
        kTcpDmzAddr3,
        kTcpDmzAddr4,
        kAlarmExEnable,
        kAlarmExInterval,
        kIVSEnable,
        kIVSPicStoragePath
    };

    QDataDmsConfig();
};

class QDataMtsConfig : public XmlDocument, public StreamServerFields {  // MTS.xml
  public:
    enum {
        kLogInfoEnable = 19,
        kLogInfoLevel,
        kLogInfoFilename,
        kConsoleLogEnable,
        kDVRLoginExtension,
        kThreadNum,
        kThreadReceivPriority
    };

    QDataMtsConfig();
};

class QDataVmsConfig : public XmlDocument {  // VMS.conf
  public:
    enum {
        kServerId = 1,
        kServerType,
        kCMS,
        kInitPassword,
        kEncrypt,
        kRtpProtocol,
        kTransModel,
        kCapacity,
        kRTPPortBegin,
        kRTPPortEnd,
        kDatabaseType,
        kDatabaseName,
        kDatabaseUser,
        kDatabasePassword,
        kDatabaseHost,
        kDatabasePort,
        kDatabasePath
    };

    QDataVmsConfig();
};

class QDataMgwConfig : public XmlDocument {  // MGW.xml of the media gateway
  public:
    enum {
        kListenInfo = 1,
        kBLS,
        kDatabaseType,
        kDatabaseName,
        kDatabaseUser,
        kDatabasePassword,
        kDatabaseHost,
        kDatabasePort,
        kDatabasePath
    };

    QDataMgwConfig();
};

class QDataADPConfig : public XmlDocument {  // ADP.conf
  public:
    enum {
        kServerId = 1,
        kServerType,
        kBLS,
        kTcpListenInfo,
        kHttpEnableToken,
        kTcpADPAddr,
        kTcpADPAddr1,
        kTcpADPAddr2,
        kTcpADPAddr3
    };

    QDataADPConfig();
};

class QDataAdsConfig : public XmlDocument {  // ADS.conf
  public:
    enum {
        kServerId = 1,
        kServerType,
        kBLS,
        kTcpListenInfo,
        kHttpEnableToken,
        kTcpADSAddr,
        kTcpADSAddr1,
        kTcpADSAddr2,
        kTcpADSAddr3,
        kDatabaseType,
        kDatabaseName,
        kDatabaseUser,
        kDatabasePassword,
        kDatabaseHost,
        kDatabasePort,
        kDatabasePath,
        kDispatchThreadamount,
        kDispatchQueuesize,
        kDispatchPrintlog,
        kIVSEnable,
        kIVSPicStoragePath = 22
    };

    QDataAdsConfig();
};

class QDataArsConfig : public XmlDocument {  // ARS.xml
  public:
    enum {
        kServerId = 1,
        kServerType,
        kBLS,
        kVirDevListenIP,
        kARSIP1,
        kARSIP2,
        kARSIP3,
        kARSIP4,
        kRegListenAddr,
        kStreamType
    };

    QDataArsConfig();
};

class QDataPCPSConfig : public QDataArsConfig {};  // the ARS.xml of PCPS

class QDataPCPSSipConfig : public XmlDocument {  // SipModuleInfo.xml of PCPS
  public:
    enum { kServer = 1 };

    QDataPCPSSipConfig();
    // Field 1 takes a host and keeps the port of the server's address.
    int SetValue(int id, const std::string& value) override;
};

class QDataAscConfig : public XmlDocument {  // ASC.xml
  public:
    enum {
        kCMS = 1,
        kASCUnitID,
        kASC,
        kDMZ1,
        kDMZ2,
        kDMZ3,
        kDMZ4,
        kDatabaseType,
        kDatabaseName,
        kDatabaseUser,
        kDatabasePassword,
        kDatabaseHost,
        kDatabasePort,
        kDatabasePath
    };

    QDataAscConfig();
};

class QDataPesConfig : public XmlDocument {  // PES.xml
  public:
    enum { kCMS = 1, kPESUnitID, kPES, kDMZ1, kDMZ2, kDMZ3, kDMZ4 };

    QDataPesConfig();
};

class QDataPcsConfig : public XmlDocument {  // PCS.xml
  public:
    enum {
        kListenInfo = 1,
        kDatabaseType,
        kDatabaseName,
        kDatabaseUser,
        kDatabasePassword,
        kDatabaseHost,
        kDatabasePort,
        kDatabasePath,
        kLogLevel,
        kGrade
    };

    QDataPcsConfig();
};

class QDataEasConfig : public XmlDocument {  // EAS.xml
  public:
    enum {
        kServerId = 1,
        kBLSIP,
        kPCSCommRefreshTime,
        kPTSCommRefreshTime,
        kVELHandleClearTime,
        kFRHandleClearTime,
        kFunctionMark,
        kDatabaseType,
        kDatabaseName,
        kDatabaseUser,
        kDatabasePassword,
        kDatabaseHost,
        kDatabasePort,
        kDatabasePath,
        kLogInfoLevel
    };

    QDataEasConfig();
};

class QDataQrtDmsConfig : public XmlDocument {  // DMS.xml of the sub-platform
  public:
    enum { kDevReportIP = 1, kClientReportIP };

    QDataQrtDmsConfig();
    int Load(const char* path, int length, int* status) override;
    void SetReportIp(const std::string& address);
};

}  // namespace zunp_client
