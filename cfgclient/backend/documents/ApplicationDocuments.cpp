#include "cfgclient/backend/documents/ApplicationDocuments.h"

#include "cfgclient/backend/documents/MailPassword.h"

namespace zunp_client {
namespace {

using App = QDataAppConfig;
constexpr XmlRow kApp[] = {
    {App::kCMS, "CMS", 128},
    {kRequired, "APP"},
    {App::kAPPUnitID, "APP@unitID", 16},
    {App::kTool, "Tool", 128},
    {kRequired, "Language"},
    {App::kLanguage, "Language", 128},
    {App::kLanguageOutFormat, "Language@outFormat", 4},
};

using AppMail = QDataAppMailConfig;
constexpr XmlRow kMail[] = {
    {AppMail::kSenderAddress, "SenderAddress", 128},
    {AppMail::kSMTPServer, "SMTPServer", 128},
    {AppMail::kPort, "Port", kInteger},
    {AppMail::kUserName, "UserName", 32},
    {AppMail::kPassword, "Password", 128},
    {AppMail::kIntervalSame, "IntervalSame", kInteger},
};

using AppSms = QDataAppSmsConfig;
constexpr XmlRow kSms[] = {
    {AppSms::kModemSN, "ModemSN", 32},
    {AppSms::kModemCommPort, "ModemCommPort", kInteger},
    {AppSms::kModemProtocol, "ModemProtocol", 16},
    {AppSms::kModemFlowControl, "ModemFlowControl", kInteger},
    {AppSms::kLimitPerHour, "LimitPerHour", kInteger},
    {AppSms::kLimitPerDay, "LimitPerDay", kInteger},
    {AppSms::kIntervalSame, "IntervalSame", kInteger},
};

using AlarmPush = QDataAlarmPushConfig;
constexpr XmlRow kAlarmPush[] = {
    {AlarmPush::kWebServiceUrl, "WebServiceUrl", 128},
    {kNoId, "Language", 128},
};

using SnapApp = QDataSnapAppConfig;
constexpr XmlRow kSnapApp[] = {
    {SnapApp::kCMS, "CMS", 128},
    {kRequired, "APP"},
    {SnapApp::kAPPUnitID, "APP@unitID", 16},
};

using Snap = QDataSnapConfig;
constexpr XmlRow kSnap[] = {
    {Snap::kServerId, "ServerId", kInteger}, {Snap::kCMSIp, "CMSIp", 128},
    {Snap::kCMSPort, "CMSPort", 16},         {Snap::kUserName, "UserName", 32},
    {Snap::kPassWord, "PassWord", 128},
};

using BindTool = QDataBindToolConfig;
constexpr XmlRow kBindTool[] = {
    {BindTool::kUserName, "UserName", 32},       {BindTool::kPassword, "Password", 128},
    {BindTool::kServerName, "ServerName", 256},  {BindTool::kTruePath, "TruePath", 256},
    {BindTool::kServerID, "ServerID", kInteger},
};

}  // namespace

QDataAppConfig::QDataAppConfig() : XmlDocument("APPConfig", kApp) {}
QDataAppMailConfig::QDataAppMailConfig() : XmlDocument("MailConfig", kMail) {}
QDataAppSmsConfig::QDataAppSmsConfig() : XmlDocument("SMSConfig", kSms) {}
QDataAlarmPushConfig::QDataAlarmPushConfig() : XmlDocument("PushAlarmConfig", kAlarmPush) {}
QDataSnapAppConfig::QDataSnapAppConfig() : XmlDocument("APPConfig", kSnapApp) {}
QDataSnapConfig::QDataSnapConfig() : XmlDocument("SNAPToolConfig", kSnap) {}
QDataBindToolConfig::QDataBindToolConfig() : XmlDocument("Config", kBindTool) {}

int QDataAppMailConfig::SetValue(int id, const std::string& value) {
    return XmlDocument::SetValue(id, id == kPassword ? ScrambleMailPassword(value) : value);
}

int QDataAppMailConfig::GetValue(int id, std::string& value) {
    int result = XmlDocument::GetValue(id, value);
    if (id == kPassword) value = UnscrambleMailPassword(value);
    return result;
}

}  // namespace zunp_client
