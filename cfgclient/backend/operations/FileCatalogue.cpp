#include "cfgclient/backend/operations/FileCatalogue.h"

#include <algorithm>
#include <vector>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/backend/documents/SaveDocuments.h"

namespace opt_net {
namespace {

using zunp_client::CDataCenter;
using zunp_client::QDATAXmlBase;

template <auto Get>
constexpr SettingsDocument document = {
    []() -> QDATAXmlBase* { return (CDataCenter::Instance()->*Get)(); },
    [](const char* path, int length, int* status) {
        return (CDataCenter::Instance()->*Get)()->Load(path, length, status);
    }};

// The controller services share one document.
template <int index>
constexpr SettingsDocument controller = {
    document<&CDataCenter::GetMcdConfig>.get, [](const char* path, int length, int* status) {
        return CDataCenter::Instance()->GetMcdConfig()->LoadAt(path, length, status, index);
    }};

// clang-format off
constexpr ConfigFile kFiles[] = {
    /*  0 */ {R"(*\CMS\CMS.xml)", R"(\opt\PLX\CMS\CMS.xml)", &document<&CDataCenter::GetCmsConfig>},
    /*  1 */ {R"(*\DMS\DMS.conf)", R"(\opt\PLX\DMS\DMS.conf)", &document<&CDataCenter::GetDmsConfig>},
    /*  2 */ {R"(*\MTS\MTS.xml)", R"(\opt\PLX\MTS\MTS.xml)", &document<&CDataCenter::GetMtsConfig>},
    /*  3 */ {R"(*\SS\SS.xml)", R"(\opt\PLX\SS\SS.xml)", &document<&CDataCenter::GetSsConfig>},
    /*  4 */ {R"(*\VMS\VMS.conf)", R"(\opt\PLX\VMS\VMS.conf)", &document<&CDataCenter::GetVmsConfig>},
    /*  5 */ {R"(*\ARS\ARS.xml)", R"(\opt\PLX\ARS\ARS.xml)", &document<&CDataCenter::GetArsConfig>},
    /*  6 */ {R"(*\MediaGateway\MGW.xml)", R"(\opt\PLX\MediaGateway\MGW.xml)", &document<&CDataCenter::GetMgwConfig>},
    /*  7 */ {R"(*\ADS\ADS.conf)", R"(\opt\PLX\ADS\ADS.conf)", &document<&CDataCenter::GetAdsConfig>},
    /*  8 */ {R"(*\ASC\ASC.xml)", R"(\opt\PLX\ASC\ASC.xml)", &document<&CDataCenter::GetAscConfig>},
    /*  9 */ {R"(*\PES\PES.xml)", R"(\opt\PLX\PES\PES.xml)", &document<&CDataCenter::GetPesConfig>},
    /* 10 */ {R"(*\MCD_ALARM\MCD.xml)", R"(\opt\PLX\MCD_ALARM\MCD.xml)", &controller<0>},
    /* 11 */ {R"(*\MCD_DOOR\MCD.xml)", R"(\opt\PLX\MCD_DOOR\MCD.xml)", &controller<1>},
    /* 12 */ {R"(*\MCD_POWER\MCD.xml)", R"(\opt\PLX\MCD_POWER\MCD.xml)", &controller<2>},
    /* 13 */ {R"(*\APP_Mail\APP.xml)", R"(\opt\PLX\APPMAIL\APP.xml)", &document<&CDataCenter::GetAppMailAppConfig>},
    /* 14 */ {R"(*\APP_Mail\Mail.xml)", R"(\opt\PLX\APPMAIL\Mail.xml)", &document<&CDataCenter::GetAppMailConfig>},
    /* 15 */ {R"(*\APP_SMS\APP.xml)", R"(\opt\PLX\APPSMS\APP.xml)", &document<&CDataCenter::GetAppSmsAppConfig>},
    /* 16 */ {R"(*\APP_SMS\SMS.xml)", R"(\opt\PLX\APPSMS\SMS.xml)", &document<&CDataCenter::GetAppSmsConfig>},
    /* 17 */ {R"(*\APP_SS\APP.xml)", R"(\opt\PLX\APPSS\APP.xml)", &document<&CDataCenter::GetAppSsAppConfig>},
    /* 18 */ {R"(*\APP_Matrix\APP.xml)", R"(\opt\PLX\APPMATRIX\APP.xml)", &document<&CDataCenter::GetAppMatrixAppConfig>},
    /* 19 */ {R"(*\ADP\ADP.conf)", R"(\opt\PLX\ADP\ADP.conf)", &document<&CDataCenter::GetADPConfig>},
    /* 20 */ {R"(*\APP_AlarmPush\AlarmPush.xml)", R"(\opt\PLX\APP_AlarmPush\AlarmPush.xml)", &document<&CDataCenter::GetAlarmPushConfig>},
    /* 21 */ {R"(*\PTS\PTS.xml)", R"(\opt\PLX\PTS\PTS.xml)", &document<&CDataCenter::GetPtsConfig>},
    /* 22 */ {R"(*\PCS\PCS.xml)", R"(\opt\PLX\PCS\PCS.xml)", &document<&CDataCenter::GetPcsConfig>},
    /* 23 */ {R"(*\EAS\EAS.xml)", R"(\opt\PLX\EAS\EAS.xml)", &document<&CDataCenter::GetEasConfig>},
    /* 24 */ {R"(*\PTS\Recog0.ini)", R"(\opt\PLX\PTS\Recog0.ini)", &document<&CDataCenter::GetRecogConfig>},
    /* 25 */ {R"(*\PTS\PicService\HttpServerEngine.xml)", R"(\opt\PLX\PTS\PicService\HttpServerEngine.xml)", &document<&CDataCenter::GetPicServerConfig>},
    /* 26 */ {R"(*\PTS\PicService\MapDisk.bat)", R"(\opt\PLX\PTS\PicService\MapDisk.bat)", &document<&CDataCenter::GetPicServerConfig>},
    /* 27 */ {R"(*\WEBCLIENT\webclient\apache-tomcat-6.0.35\webapps\tpz\WEB-INF\classes\config.xml)", R"(\opt\PLX\WEBCLIENT\config.xml)", &document<&CDataCenter::GetWebServiceConfig>},
    /* 28 */ {R"(*\WEBCLIENT\webclient\apache-tomcat-6.0.35\webapps\tpz\WEB-INF\classes\jdbc.properties)", R"(\opt\PLX\WEBCLIENT\jdbc.properties)", &document<&CDataCenter::GetJDBCConfig>},
    /* 29 */ {R"(*\WEBCLIENT\webclient\apache-tomcat-6.0.35\webapps\WebReport\WEB-INF\resources\datasource.xml)", R"(\opt\PLX\WEBCLIENT\datasource.xml)", &document<&CDataCenter::GetSourceConfig>},
    /* 30 */ {R"(*\WEBCLIENT\initdatabase.bat)", R"(\opt\PLX\WEBCLIENT\initdatabase.bat)", &document<&CDataCenter::GetDBScriptConfig>},
    /* 31 */ {R"(*\mysql5\my.ini)", R"(\opt\PLX\WEBCLIENT\my.ini)", &document<&CDataCenter::GetDBScriptConfig>},
    /* 32 */ {R"(*\zezuza\config.ini)", R"(\opt\PLX\StayupService\config.ini)", &document<&CDataCenter::GetStayupServiceConfig>},
    /* 33 */ {R"(*\CfgdeskClient\sql\updateserver.bat)", R"(\opt\PLX\DBScript\updateserver.bat)", &document<&CDataCenter::GetDBScriptConfig>},
    /* 34 */ {R"(*\CfgdeskClient\sql\updateserver_t.sql)", R"(\opt\PLX\DBScript\updateserver_t.sql)", &document<&CDataCenter::GetDBScriptConfig>},
    /* 35 */ {R"(*\CfgdeskClient\sql\updateserver.sql)", R"(\opt\PLX\DBScript\updateserver.sql)", &document<&CDataCenter::GetDBScriptConfig>},
    /* 36 */ {R"(*\CfgdeskClient\sql\insertserver.bat)", R"(\opt\PLX\DBScript\insertserver.bat)", &document<&CDataCenter::GetDBScriptConfig>},
    /* 37 */ {R"(*\CfgdeskClient\sql\insertserver_t.sql)", R"(\opt\PLX\DBScript\insertserver_t.sql)", &document<&CDataCenter::GetDBScriptConfig>},
    /* 38 */ {R"(*\CfgdeskClient\sql\insertserver.sql)", R"(\opt\PLX\DBScript\insertserver.sql)", &document<&CDataCenter::GetDBScriptConfig>},
    /* 39 */ {R"(*\WEBCLIENT\webclient\apache-tomcat-6.0.35\webapps-conf\emap\config.properties)", R"(\opt\PLX\EMap\config.properties)", &document<&CDataCenter::GetEMapConfig>},
    /* 40 */ {R"(*\WEBCLIENT\webclient\apache-tomcat-6.0.35\webapps\admin\WEB-INF\classes\configurations.properties)", R"(\opt\PLX\WEBCLIENT\configurations.properties)", &document<&CDataCenter::GetAdminConfig>},
    /* 41 */ {R"(*\BindTool\bindTool\BindTool.xml)", R"(\opt\PLX\BindTool\BindTool.xml)", &document<&CDataCenter::GetBindToolConfig>},
    /* 42 */ {R"(*\PCPS\ARS.xml)", R"(\opt\PLX\PCPS\ARS.xml)", &document<&CDataCenter::GetPCPSConfig>},
    /* 43 */ {R"(*\PCPS\SipModuleInfo.xml)", R"(\opt\PLX\PCPS\SipModuleInfo.xml)", &document<&CDataCenter::GetPCPSSipConfig>},
    /* 44 */ {R"(*\FileZilla Server\FileZilla Server.xml)", R"(\opt\PLX\FileZilla Server\FileZilla Server.xml)", &document<&CDataCenter::GetFTPConfig>},
    /* 45 */ {R"(*\APP_SNAP\APP.xml)", R"(\opt\PLX\APPSNAP\APP.xml)", &document<&CDataCenter::GetSnapAppConfig>},
    /* 46 */ {R"(*\APP_SNAP\SNAP.xml)", R"(\opt\PLX\APPSNAP\SNAP.xml)", &document<&CDataCenter::GetSnapConfig>},
    /* 47 */ {R"(*\WEBCLIENT\webclient\apache-tomcat-6.0.35\webapps\tpz\IETool.zip)", R"(\opt\PLX\IEConfig\IETool.zip)", nullptr},
    /* 48 */ {R"(*\ShareDll\sqlplus.bat)", R"(\opt\PLX\DBScript\sqlplus.bat)", &document<&CDataCenter::GetDBScriptConfig>},
    /* 49 */ {R"(*\runAX.bat)", R"(\opt\PLX\Util\runAX.bat)", &document<&CDataCenter::GetDBScriptConfig>},
    /* 50 */ {R"(*\CfgdeskClient\logininfo.xml)", R"(\logininfo.xml)", &document<&CDataCenter::GetLogin>},
    /* 51 */ {R"(*\J-SGS\properties\sgs.properties)", R"(\opt\PLX\QRT_SGS\sgs.properties)", &document<&CDataCenter::GetSGSConfig>},
    /* 52 */ {R"(*\FTS\properties\fts.properties)", R"(\opt\PLX\QRT_FTS\fts.properties)", &document<&CDataCenter::GetQrtFtsConfig>},
    /* 53 */ {R"(*\DMS-M\conf\DMS.xml)", R"(\opt\PLX\QRT_DMS\DMS.xml)", &document<&CDataCenter::GetQrtDmsConfig>},
    /* 54 */ {R"(*\tomcat\webapps\mps\WEB-INF\config\basic.properties)", R"(\opt\PLX\QRT_WEB\basic.properties)", &document<&CDataCenter::GetQrtWebConfig>},
    /* 55 */ {R"(*\Util\servers.cfg)", R"(\opt\PLX\Util\servers.cfg)", &document<&CDataCenter::GetServerConfig>},
};
// clang-format on

}  // namespace

std::span<const ConfigFile> ConfigFileCatalogue() {
    return kFiles;
}

void loadDocuments(const std::map<int, std::string>& localPaths) {
    for (const ConfigFile& file : kFiles)
        if (file.document) file.document->get()->Forget();
    int status = 0;
    for (const auto& [id, path] : localPaths)
        if (const SettingsDocument* document = kFiles[id].document)
            document->load(path.c_str(), static_cast<int>(path.size()), &status);
}

bool SaveAllDocuments() {
    std::vector<QDATAXmlBase*> documents;  // some have several files
    for (const ConfigFile& file : kFiles) {
        if (!file.document) continue;
        QDATAXmlBase* document = file.document->get();
        if (std::ranges::find(documents, document) == documents.end())
            documents.push_back(document);
    }
    return zunp_client::saveDocuments(documents);
}

}  // namespace opt_net
