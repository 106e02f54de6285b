#include "cfgclient/legacy/CacheFolders.h"

#include "cfgclient/shell/LoginDialog.h"
#include "cfgclient/shell/widgets/MessageBox.h"

namespace {

constexpr struct {
    const char* name;
    const char* failure;
} kFolders[] = {
    {"CMS", "CMS filefolder create failed!"},
    {"DMS", "DMS filefolder create failed!"},
    {"MTS", "MTD filefolder create failed!"},
    {"SS", "SS filefolder create failed!"},
    {"VMS", "VMS filefolder create failed!"},
    {"ARS", "ARS filefolder create failed!"},
    {"MGW", "MGW filefolder create failed!"},
    {"ADS", "ADS filefolder create failed!"},
    {"ASC", "ASC filefolder create failed!"},
    {"PES", "PES filefolder create failed!"},
    {"MCD_ALARM", "MCD_ALARM filefolder create failed!"},
    {"MCD_DOOR", "MCD_DOOR filefolder create failed!"},
    {"MCD_POWER", "MCD_POWER filefolder create failed!"},
    {"APPMAIL", "APPMial filefolder create failed!"},
    {"APPSS", "APPSS filefolder create failed!"},
    {"APPSMS", "APPSMS filefolder create failed!"},
    {"APPMATRIX", "APPMATRIX filefolder create failed!"},
    {"Util", "Unit filefolder create failed!"},
    {"ADP", "ADP filefolder create failed!"},
    {"PTS", "PTS filefolder create failed!"},
    {"PicService", "PicService filefolder create failed!"},
    {"PCS", "PCS filefolder create failed!"},
    {"EAS", "EAS filefolder create failed!"},
    {"WEBCLIENT", "WEBCLIENT filefolder create failed!"},
    {"StayupService", "StayupService filefolder create failed!"},
    {"DBScript", "DBScript filefolder create failed!"},
    {"EMap", "EMap filefolder create failed!"},
    {"BindTool", "BindTool filefolder create failed!"},
    {"PCPS", "PCPS filefolder create failed!"},
    {"FileZilla Server", "FileZilla Server filefolder create failed!"},
    {"IEConfig", "IEConfig filefolder create failed!"},
    {"APPSNAP", "APPSNAP filefolder create failed!"},
    {"APP_AlarmPush", "AlarmPushPath filefolder create failed!"},
    {"QRT_DMS", "QrtDMSPath filefolder create failed!"},
    {"QRT_FTS", "QrtFTSPath filefolder create failed!"},
    {"QRT_SGS", "QrtSGSPath filefolder create failed!"},
    {"QRT_WEB", "QrtWebPath filefolder create failed!"},
};

}  // namespace

void CreateCacheFolders(QDir& dir, QString root) {
    for (const auto& [name, failure] : kFolders) {
        const QString path = root + '/' + name;
        if (!dir.exists(path) && !dir.mkdir(path))
            showWarning(QLoginDialog::tr("Cfgdesk Tool"), QLoginDialog::tr(failure), "Yes");
    }
}
