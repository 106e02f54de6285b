#pragma once

#include <QString>

#include "cfgclient/backend/documents/ApplicationDocuments.h"
#include "cfgclient/backend/documents/DataDBScriptConfig.h"
#include "cfgclient/backend/documents/DataFTPConfig.h"
#include "cfgclient/backend/documents/DataLogin.h"
#include "cfgclient/backend/documents/DataMcdConfig.h"
#include "cfgclient/backend/documents/DataPtsConfig.h"
#include "cfgclient/backend/documents/DataServerConfig.h"
#include "cfgclient/backend/documents/DataSsConfig.h"
#include "cfgclient/backend/documents/DataUi.h"
#include "cfgclient/backend/documents/DiskInfoList.h"
#include "cfgclient/backend/documents/IniDocuments.h"
#include "cfgclient/backend/documents/PropertiesDocuments.h"
#include "cfgclient/backend/documents/ServerDocuments.h"
#include "cfgclient/backend/documents/WebDocuments.h"
#include "platform/kbl/Mutex.h"

namespace zunp_client {

template <typename T>
class Singleton {
  public:
    virtual ~Singleton() = default;
};

// The client's one store of configuration: a document for every file it handles, and the
// server's disks. The lock is held only while a member is fetched; what is then called on the
// member runs under the member's own lock. No document calls back into the data centre.
class CDataCenter : public Singleton<CDataCenter> {
  public:
    static CDataCenter* Instance();  // made by the first call, never destroyed

    QDataADPConfig* GetADPConfig() { return locked(m_adpConfig); }
    QDataAdsConfig* GetAdsConfig() { return locked(m_adsConfig); }
    QDataAppConfig* GetAppMailAppConfig() { return locked(m_appMailAppConfig); }
    QDataAppMailConfig* GetAppMailConfig() { return locked(m_appMailConfig); }
    QDataAppConfig* GetAppSmsAppConfig() { return locked(m_appSmsAppConfig); }
    QDataAppSmsConfig* GetAppSmsConfig() { return locked(m_appSmsConfig); }
    QDataAppConfig* GetAppSsAppConfig() { return locked(m_appSsAppConfig); }
    QDataAppConfig* GetAppMatrixAppConfig() { return locked(m_appMatrixAppConfig); }
    QDataArsConfig* GetArsConfig() { return locked(m_arsConfig); }
    QDataMgwConfig* GetMgwConfig() { return locked(m_mgwConfig); }
    QDataAscConfig* GetAscConfig() { return locked(m_ascConfig); }
    QDataPesConfig* GetPesConfig() { return locked(m_pesConfig); }
    QDataMcdConfig* GetMcdConfig() { return locked(m_mcdConfig); }
    QDataCmsConfig* GetCmsConfig() { return locked(m_cmsConfig); }
    QDataDmsConfig* GetDmsConfig() { return locked(m_dmsConfig); }
    QDataMtsConfig* GetMtsConfig() { return locked(m_mtsConfig); }
    QDataSsConfig* GetSsConfig() { return locked(m_ssConfig); }
    QDataVmsConfig* GetVmsConfig() { return locked(m_vmsConfig); }
    CDiskInfoList* GetDiskInfoList() { return locked(m_diskInfoList); }
    QDataLogin* GetLogin() { return locked(m_login); }
    QDataServerConfig* GetServerConfig() { return locked(m_serverConfig); }
    QDataUi* GetUi() { return locked(m_ui); }
    QDataPtsConfig* GetPtsConfig() { return locked(m_ptsConfig); }
    QDataPcsConfig* GetPcsConfig() { return locked(m_pcsConfig); }
    QDataEasConfig* GetEasConfig() { return locked(m_easConfig); }
    QDataWebServiceConfig* GetWebServiceConfig() { return locked(m_webServiceConfig); }
    QDataSourceConfig* GetSourceConfig() { return locked(m_sourceConfig); }
    QDataJDBCConfig* GetJDBCConfig() { return locked(m_jdbcConfig); }
    QDataPicServerConfig* GetPicServerConfig() { return locked(m_picServerConfig); }
    QDataRecogConfig* GetRecogConfig() { return locked(m_recogConfig); }
    QDataStayupServiceConfig* GetStayupServiceConfig() { return locked(m_stayupServiceConfig); }
    QDataDBScriptConfig* GetDBScriptConfig() { return locked(m_dbScriptConfig); }
    QDataEMapConfig* GetEMapConfig() { return locked(m_eMapConfig); }
    QDataAdminConfig* GetAdminConfig() { return locked(m_adminConfig); }
    QDataBindToolConfig* GetBindToolConfig() { return locked(m_bindToolConfig); }
    QDataPCPSConfig* GetPCPSConfig() { return locked(m_pcpsConfig); }
    QDataPCPSSipConfig* GetPCPSSipConfig() { return locked(m_pcpsSipConfig); }
    const QString& GetAppDir() { return *locked(m_appDir); }
    QDataFTPConfig* GetFTPConfig() { return locked(m_ftpConfig); }
    QDataSnapConfig* GetSnapConfig() { return locked(m_snapConfig); }
    QDataSnapAppConfig* GetSnapAppConfig() { return locked(m_snapAppConfig); }
    QDataAlarmPushConfig* GetAlarmPushConfig() { return locked(m_alarmPushConfig); }
    QDataSGSConfig* GetSGSConfig() { return locked(m_sgsConfig); }
    QDataQrtFtsConfig* GetQrtFtsConfig() { return locked(m_qrtFtsConfig); }
    QDataQrtWebConfig* GetQrtWebConfig() { return locked(m_qrtWebConfig); }
    QDataQrtDmsConfig* GetQrtDmsConfig() { return locked(m_qrtDmsConfig); }

  private:
    CDataCenter();

    template <typename T>
    T* locked(T& member) {
        kbl::DMutexGuard guard(m_lock);
        return &member;
    }

    QDataADPConfig m_adpConfig;
    QDataAdsConfig m_adsConfig;
    QDataAppConfig m_appMailAppConfig;
    QDataAppMailConfig m_appMailConfig;
    QDataAppConfig m_appSmsAppConfig;
    QDataAppSmsConfig m_appSmsConfig;
    QDataAppConfig m_appSsAppConfig;
    QDataAppConfig m_appMatrixAppConfig;
    QDataArsConfig m_arsConfig;
    QDataMgwConfig m_mgwConfig;
    QDataAscConfig m_ascConfig;
    QDataPesConfig m_pesConfig;
    QDataMcdConfig m_mcdConfig;
    QDataCmsConfig m_cmsConfig;
    QDataDmsConfig m_dmsConfig;
    QDataMtsConfig m_mtsConfig;
    QDataSsConfig m_ssConfig;
    QDataVmsConfig m_vmsConfig;
    CDiskInfoList m_diskInfoList;
    QDataLogin m_login;
    QDataServerConfig m_serverConfig;
    QDataUi m_ui;
    QDataPtsConfig m_ptsConfig;
    QDataPcsConfig m_pcsConfig;
    QDataEasConfig m_easConfig;
    QDataWebServiceConfig m_webServiceConfig;
    QDataSourceConfig m_sourceConfig;
    QDataJDBCConfig m_jdbcConfig;
    QDataPicServerConfig m_picServerConfig;
    QDataRecogConfig m_recogConfig;
    QDataStayupServiceConfig m_stayupServiceConfig;
    QDataDBScriptConfig m_dbScriptConfig;
    QDataEMapConfig m_eMapConfig;
    QDataAdminConfig m_adminConfig;
    QDataBindToolConfig m_bindToolConfig;
    QDataPCPSConfig m_pcpsConfig;
    QDataPCPSSipConfig m_pcpsSipConfig;
    const QString m_appDir;
    QDataFTPConfig m_ftpConfig;
    QDataSnapConfig m_snapConfig;
    QDataSnapAppConfig m_snapAppConfig;
    QDataAlarmPushConfig m_alarmPushConfig;
    QDataSGSConfig m_sgsConfig;
    QDataQrtFtsConfig m_qrtFtsConfig;
    QDataQrtWebConfig m_qrtWebConfig;
    QDataQrtDmsConfig m_qrtDmsConfig;
    kbl::DMutex m_lock;
};

}  // namespace zunp_client
