#pragma once

#include "cfgclient/backend/documents/base/XmlDocument.h"

// The documents of the platform's applications (the APP_... folders) and tools. Each is a
// table in ApplicationDocuments.cpp.
namespace zunp_client {

// APP.xml, which the mail, SMS, SS and matrix applications each have.
class QDataAppConfig : public XmlDocument {
  public:
    enum { kCMS = 1, kAPPUnitID, kTool, kLanguageOutFormat, kLanguage };

    QDataAppConfig();
};

// Mail.xml. Callers see the password in plain text, field and file hold it scrambled.
class QDataAppMailConfig : public XmlDocument {
  public:
    enum { kSenderAddress = 1, kSMTPServer, kPort, kUserName, kPassword, kIntervalSame };

    QDataAppMailConfig();
    int SetValue(int id, const std::string& value) override;
    int GetValue(int id, std::string& value) override;
};

class QDataAppSmsConfig : public XmlDocument {  // SMS.xml
  public:
    enum {
        kModemSN = 1,
        kModemCommPort,
        kModemProtocol,
        kModemFlowControl,
        kLimitPerHour,
        kLimitPerDay,
        kIntervalSame
    };

    QDataAppSmsConfig();
};

class QDataAlarmPushConfig : public XmlDocument {  // AlarmPush.xml
  public:
    enum { kWebServiceUrl = 1 };

    QDataAlarmPushConfig();
};

class QDataSnapAppConfig : public XmlDocument {  // APP.xml of the SNAP application
  public:
    enum { kCMS = 1, kAPPUnitID };

    QDataSnapAppConfig();
};

class QDataSnapConfig : public XmlDocument {  // SNAP.xml
  public:
    enum { kServerId = 1, kCMSIp, kCMSPort, kUserName, kPassWord };

    QDataSnapConfig();
};

class QDataBindToolConfig : public XmlDocument {  // BindTool.xml
  public:
    enum { kUserName = 1, kPassword, kServerName, kTruePath, kServerID };

    QDataBindToolConfig();
};

}  // namespace zunp_client
