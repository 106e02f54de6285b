#include "cfgclient/backend/operations/FileCatalogue.h"

#include "cfgclient/backend/documents/DataCenter.h"

namespace opt_net {
namespace {

using zunp_client::CDataCenter;

template <auto Get>
int load(const char* path, int length, int* status) {
    return (CDataCenter::Instance()->*Get)()->Load(path, length, status);
}

// The controller services share one document.
template <int index>
int loadController(const char* path, int length, int* status) {
    return CDataCenter::Instance()->GetMcdConfig()->LoadAt(path, length, status, index);
}

// clang-format off
constexpr ConfigFile kFiles[] = {
    /*  0 */ {R"(*\CMS\CMS.xml)", R"(\opt\PLX\CMS\CMS.xml)", load<&CDataCenter::GetCmsConfig>},
    /*  1 */ {R"(*\DMS\DMS.conf)", R"(\opt\PLX\DMS\DMS.conf)", load<&CDataCenter::GetDmsConfig>},
    /*  2 */ {R"(*\MTS\MTS.xml)", R"(\opt\PLX\MTS\MTS.xml)", load<&CDataCenter::GetMtsConfig>},
    /*  3 */ {R"(*\SS\SS.xml)", R"(\opt\PLX\SS\SS.xml)", load<&CDataCenter::GetSsConfig>},
    /*  4 */ {R"(*\VMS\VMS.conf)", R"(\opt\PLX\VMS\VMS.conf)", load<&CDataCenter::GetVmsConfig>},
    /*  5 */ {R"(*\ARS\ARS.xml)", R"(\opt\PLX\ARS\ARS.xml)", load<&CDataCenter::GetArsConfig>},
    /*  6 */ {R"(*\MediaGateway\MGW.xml)", R"(\opt\PLX\MediaGateway\MGW.xml)", load<&CDataCenter::GetMgwConfig>},
    /*  7 */ {R"(*\ADS\ADS.conf)", R"(\opt\PLX\ADS\ADS.conf)", load<&CDataCenter::GetAdsConfig>},
    /*  8 */ {R"(*\ASC\ASC.xml)", R"(\opt\PLX\ASC\ASC.xml)", load<&CDataCenter::GetAscConfig>},
    /*  9 */ {R"(*\PES\PES.xml)", R"(\opt\PLX\PES\PES.xml)", load<&CDataCenter::GetPesConfig>},
    /* 10 */ {R"(*\MCD_ALARM\MCD.xml)", R"(\opt\PLX\MCD_ALARM\MCD.xml)", loadController<0>},
    /* 11 */ {R"(*\MCD_DOOR\MCD.xml)", R"(\opt\PLX\MCD_DOOR\MCD.xml)", loadController<1>},
    /* 12 */ {R"(*\MCD_POWER\MCD.xml)", R"(\opt\PLX\MCD_POWER\MCD.xml)", loadController<2>},
    /* 13 */ {R"(*\APP_Mail\APP.xml)", R"(\opt\PLX\APPMAIL\APP.xml)", load<&CDataCenter::GetAppMailAppConfig>},
    /* 14 */ {R"(*\APP_Mail\Mail.xml)", R"(\opt\PLX\APPMAIL\Mail.xml)", load<&CDataCenter::GetAppMailConfig>},
    /* 15 */ {R"(*\APP_SMS\APP.xml)", R"(\opt\PLX\APPSMS\APP.xml)", load<&CDataCenter::GetAppSmsAppConfig>},
    /* 16 */ {R"(*\APP_SMS\SMS.xml)", R"(\opt\PLX\APPSMS\SMS.xml)", load<&CDataCenter::GetAppSmsConfig>},
    /* 17 */ {R"(*\APP_SS\APP.xml)", R"(\opt\PLX\APPSS\APP.xml)", load<&CDataCenter::GetAppSsAppConfig>},
    /* 18 */ {R"(*\APP_Matrix\APP.xml)", R"(\opt\PLX\APPMATRIX\APP.xml)", load<&CDataCenter::GetAppMatrixAppConfig>},
    /* 19 */ {R"(*\ADP\ADP.conf)", R"(\opt\PLX\ADP\ADP.conf)", load<&CDataCenter::GetADPConfig>},
    /* 20 */ {R"(*\APP_AlarmPush\AlarmPush.xml)", R"(\opt\PLX\APP_AlarmPush\AlarmPush.xml)", load<&CDataCenter::GetAlarmPushConfig>},
    /* 21 */ {R"(*\PTS\PTS.xml)", R"(\opt\PLX\PTS\PTS.xml)", load<&CDataCenter::GetPtsConfig>},
    /* 22 */ {R"(*\PCS\PCS.xml)", R"(\opt\PLX\PCS\PCS.xml)", load<&CDataCenter::GetPcsConfig>},
    /* 23 */ {R"(*\EAS\EAS.xml)", R"(\opt\PLX\EAS\EAS.xml)", load<&CDataCenter::GetEasConfig>},
    /* 24 */ {R"(*\PTS\Recog0.ini)", R"(\opt\PLX\PTS\Recog0.ini)", load<&CDataCenter::GetRecogConfig>},
    /* 25 */ {R"(*\PTS\PicService\HttpServerEngine.xml)", R"(\opt\PLX\PTS\PicService\HttpServerEngine.xml)", load<&CDataCenter::GetPicServerConfig>},
    /* 26 */ {R"(*\PTS\PicService\MapDisk.bat)", R"(\opt\PLX\PTS\PicService\MapDisk.bat)", load<&CDataCenter::GetPicServerConfig>},
    /* 27 */ {R"(*\WEBCLIENT\webclient\apache-tomcat-6.0.35\webapps\tpz\WEB-INF\classes\config.xml)", R"(\opt\PLX\WEBCLIENT\config.xml)", load<&CDataCenter::GetWebServiceConfig>},
    /* 28 */ {R"(*\WEBCLIENT\webclient\apache-tomcat-6.0.35\webapps\tpz\WEB-INF\classes\jdbc.properties)", R"(\opt\PLX\WEBCLIENT\jdbc.properties)", load<&CDataCenter::GetJDBCConfig>},
    /* 29 */ {R"(*\WEBCLIENT\webclient\apache-tomcat-6.0.35\webapps\WebReport\WEB-INF\resources\datasource.xml)", R"(\opt\PLX\WEBCLIENT\datasource.xml)", load<&CDataCenter::GetSourceConfig>},
    /* 30 */ {R"(*\WEBCLIENT\initdatabase.bat)", R"(\opt\PLX\WEBCLIENT\initdatabase.bat)", load<&CDataCenter::GetDBScriptConfig>},
    /* 31 */ {R"(*\mysql5\my.ini)", R"(\opt\PLX\WEBCLIENT\my.ini)", load<&CDataCenter::GetDBScriptConfig>},
    /* 32 */ {R"(*\zezuza\config.ini)", R"(\opt\PLX\StayupService\config.ini)", load<&CDataCenter::GetStayupServiceConfig>},
    /* 33 */ {R"(*\CfgdeskClient\sql\updateserver.bat)", R"(\opt\PLX\DBScript\updateserver.bat)", load<&CDataCenter::GetDBScriptConfig>},
    /* 34 */ {R"(*\CfgdeskClient\sql\updateserver_t.sql)", R"(\opt\PLX\DBScript\updateserver_t.sql)", load<&CDataCenter::GetDBScriptConfig>},
    /* 35 */ {R"(*\CfgdeskClient\sql\updateserver.sql)", R"(\opt\PLX\DBScript\updateserver.sql)", load<&CDataCenter::GetDBScriptConfig>},
    /* 36 */ {R"(*\CfgdeskClient\sql\insertserver.bat)", R"(\opt\PLX\DBScript\insertserver.bat)", load<&CDataCenter::GetDBScriptConfig>},
    /* 37 */ {R"(*\CfgdeskClient\sql\insertserver_t.sql)", R"(\opt\PLX\DBScript\insertserver_t.sql)", load<&CDataCenter::GetDBScriptConfig>},
    /* 38 */ {R"(*\CfgdeskClient\sql\insertserver.sql)", R"(\opt\PLX\DBScript\insertserver.sql)", load<&CDataCenter::GetDBScriptConfig>},
    /* 39 */ {R"(*\WEBCLIENT\webclient\apache-tomcat-6.0.35\webapps-conf\emap\config.properties)", R"(\opt\PLX\EMap\config.properties)", load<&CDataCenter::GetEMapConfig>},
    /* 40 */ {R"(*\WEBCLIENT\webclient\apache-tomcat-6.0.35\webapps\admin\WEB-INF\classes\configurations.properties)", R"(\opt\PLX\WEBCLIENT\configurations.properties)", load<&CDataCenter::GetAdminConfig>},
    /* 41 */ {R"(*\BindTool\bindTool\BindTool.xml)", R"(\opt\PLX\BindTool\BindTool.xml)", load<&CDataCenter::GetBindToolConfig>},
    /* 42 */ {R"(*\PCPS\ARS.xml)", R"(\opt\PLX\PCPS\ARS.xml)", load<&CDataCenter::GetPCPSConfig>},
    /* 43 */ {R"(*\PCPS\SipModuleInfo.xml)", R"(\opt\PLX\PCPS\SipModuleInfo.xml)", load<&CDataCenter::GetPCPSSipConfig>},
    /* 44 */ {R"(*\FileZilla Server\FileZilla Server.xml)", R"(\opt\PLX\FileZilla Server\FileZilla Server.xml)", load<&CDataCenter::GetFTPConfig>},
    /* 45 */ {R"(*\APP_SNAP\APP.xml)", R"(\opt\PLX\APPSNAP\APP.xml)", load<&CDataCenter::GetSnapAppConfig>},
    /* 46 */ {R"(*\APP_SNAP\SNAP.xml)", R"(\opt\PLX\APPSNAP\SNAP.xml)", load<&CDataCenter::GetSnapConfig>},
    /* 47 */ {R"(*\WEBCLIENT\webclient\apache-tomcat-6.0.35\webapps\tpz\IETool.zip)", R"(\opt\PLX\IEConfig\IETool.zip)", nullptr},
    /* 48 */ {R"(*\ShareDll\sqlplus.bat)", R"(\opt\PLX\DBScript\sqlplus.bat)", load<&CDataCenter::GetDBScriptConfig>},
    /* 49 */ {R"(*\runAX.bat)", R"(\opt\PLX\Util\runAX.bat)", load<&CDataCenter::GetDBScriptConfig>},
    /* 50 */ {R"(*\CfgdeskClient\logininfo.xml)", R"(\logininfo.xml)", load<&CDataCenter::GetLogin>},
    /* 51 */ {R"(*\J-SGS\properties\sgs.properties)", R"(\opt\PLX\QRT_SGS\sgs.properties)", load<&CDataCenter::GetSGSConfig>},
    /* 52 */ {R"(*\FTS\properties\fts.properties)", R"(\opt\PLX\QRT_FTS\fts.properties)", load<&CDataCenter::GetQrtFtsConfig>},
    /* 53 */ {R"(*\DMS-M\conf\DMS.xml)", R"(\opt\PLX\QRT_DMS\DMS.xml)", load<&CDataCenter::GetQrtDmsConfig>},
    /* 54 */ {R"(*\tomcat\webapps\mps\WEB-INF\config\basic.properties)", R"(\opt\PLX\QRT_WEB\basic.properties)", load<&CDataCenter::GetQrtWebConfig>},
    /* 55 */ {R"(*\Util\servers.cfg)", R"(\opt\PLX\Util\servers.cfg)", load<&CDataCenter::GetServerConfig>},
};
// clang-format on

constexpr int kLoadOrder[] = {19, 7,  13, 18, 17, 15, 14, 16, 5,  6,  8,  9,  10, 11,
                              12, 0,  1,  2,  3,  4,  55, 50, 21, 22, 23, 24, 25, 26,
                              27, 28, 29, 32, 33, 34, 35, 36, 37, 38, 30, 31, 39, 40,
                              41, 42, 43, 44, 45, 46, 48, 49, 20, 51, 52, 53, 54};

}  // namespace

std::span<const ConfigFile> ConfigFileCatalogue() {
    return kFiles;
}

void loadDocuments(const std::map<int, std::string>& localPaths) {
    int status = 0;
    for (int id : kLoadOrder) {
        const std::string& path = localPaths.at(id);
        kFiles[id].load(path.c_str(), static_cast<int>(path.size()), &status);
    }
}

}  // namespace opt_net
