#include "cfgclient/backend/documents/ApplicationDocuments.h"

#include "cfgclient/backend/documents/MailPassword.h"

namespace zunp_client {
namespace {

constexpr XmlRow kApp[] = {
    {1, "CMS", 128},         {kRequired, "APP"},   {2, "APP@unitID", 16},        {3, "Tool", 128},
    {kRequired, "Language"}, {5, "Language", 128}, {4, "Language@outFormat", 4},
};

constexpr int kMailPassword = 5;
constexpr XmlRow kMail[] = {
    {1, "SenderAddress", 128}, {2, "SMTPServer", 128},           {3, "Port", kInteger},
    {4, "UserName", 32},       {kMailPassword, "Password", 128}, {6, "IntervalSame", kInteger},
};

constexpr XmlRow kSms[] = {
    {1, "ModemSN", 32},
    {2, "ModemCommPort", kInteger},
    {3, "ModemProtocol", 16},
    {4, "ModemFlowControl", kInteger},
    {5, "LimitPerHour", kInteger},
    {6, "LimitPerDay", kInteger},
    {7, "IntervalSame", kInteger},
};

constexpr XmlRow kAlarmPush[] = {
    {1, "WebServiceUrl", 128},
    {kNoId, "Language", 128},
};

constexpr XmlRow kSnapApp[] = {
    {1, "CMS", 128},
    {kRequired, "APP"},
    {2, "APP@unitID", 16},
};

constexpr XmlRow kSnap[] = {
    {1, "ServerId", kInteger}, {2, "CMSIp", 128},    {3, "CMSPort", 16},
    {4, "UserName", 32},       {5, "PassWord", 128},
};

constexpr XmlRow kBindTool[] = {
    {1, "UserName", 32},  {2, "Password", 128},      {3, "ServerName", 256},
    {4, "TruePath", 256}, {5, "ServerID", kInteger},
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
    return XmlDocument::SetValue(id, id == kMailPassword ? ScrambleMailPassword(value) : value);
}

int QDataAppMailConfig::GetValue(int id, std::string& value) {
    int result = XmlDocument::GetValue(id, value);
    if (id == kMailPassword) value = UnscrambleMailPassword(value);
    return result;
}

}  // namespace zunp_client
