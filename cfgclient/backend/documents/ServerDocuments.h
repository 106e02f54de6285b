#pragma once

#include "cfgclient/backend/documents/base/XmlDocument.h"

// The documents of the platform's server modules. Each is a table in ServerDocuments.cpp;
// SS, PTS and the controllers have files of their own.
namespace zunp_client {

class QDataCmsConfig : public XmlDocument {  // CMS.xml
  public:
    QDataCmsConfig();
    int Save() override;
};

class QDataDmsConfig : public XmlDocument {  // DMS.conf
  public:
    QDataDmsConfig();
};

class QDataMtsConfig : public XmlDocument {  // MTS.xml
  public:
    QDataMtsConfig();
};

class QDataVmsConfig : public XmlDocument {  // VMS.conf
  public:
    QDataVmsConfig();
};

class QDataMgwConfig : public XmlDocument {  // MGW.xml of the media gateway
  public:
    QDataMgwConfig();
};

class QDataADPConfig : public XmlDocument {  // ADP.conf
  public:
    QDataADPConfig();
};

class QDataAdsConfig : public XmlDocument {  // ADS.conf
  public:
    QDataAdsConfig();
};

class QDataArsConfig : public XmlDocument {  // ARS.xml
  public:
    QDataArsConfig();
};

class QDataPCPSConfig : public QDataArsConfig {};  // the ARS.xml of PCPS

class QDataPCPSSipConfig : public XmlDocument {  // SipModuleInfo.xml of PCPS
  public:
    QDataPCPSSipConfig();
    // Field 1 takes a host and keeps the port of the server's address.
    int SetValue(int id, const std::string& value) override;
};

class QDataAscConfig : public XmlDocument {  // ASC.xml
  public:
    QDataAscConfig();
};

class QDataPesConfig : public XmlDocument {  // PES.xml
  public:
    QDataPesConfig();
};

class QDataPcsConfig : public XmlDocument {  // PCS.xml
  public:
    QDataPcsConfig();
};

class QDataEasConfig : public XmlDocument {  // EAS.xml
  public:
    QDataEasConfig();
};

class QDataQrtDmsConfig : public XmlDocument {  // DMS.xml of the sub-platform
  public:
    QDataQrtDmsConfig();
    int Load(const char* path, int length, int* status) override;
    void SetReportIp(const std::string& address);
};

}  // namespace zunp_client
