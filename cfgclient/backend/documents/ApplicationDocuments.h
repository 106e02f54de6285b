#pragma once

#include "cfgclient/backend/documents/base/XmlDocument.h"

// The documents of the platform's applications (the APP_... folders) and tools. Each is a
// table in ApplicationDocuments.cpp.
namespace zunp_client {

// APP.xml, which the mail, SMS, SS and matrix applications each have.
class QDataAppConfig : public XmlDocument {
  public:
    QDataAppConfig();
};

// Mail.xml. Callers see the password in plain text, field and file hold it scrambled.
class QDataAppMailConfig : public XmlDocument {
  public:
    QDataAppMailConfig();
    int SetValue(int id, const std::string& value) override;
    int GetValue(int id, std::string& value) override;
};

class QDataAppSmsConfig : public XmlDocument {  // SMS.xml
  public:
    QDataAppSmsConfig();
};

class QDataAlarmPushConfig : public XmlDocument {  // AlarmPush.xml
  public:
    QDataAlarmPushConfig();
};

class QDataSnapAppConfig : public XmlDocument {  // APP.xml of the SNAP application
  public:
    QDataSnapAppConfig();
};

class QDataSnapConfig : public XmlDocument {  // SNAP.xml
  public:
    QDataSnapConfig();
};

class QDataBindToolConfig : public XmlDocument {  // BindTool.xml
  public:
    QDataBindToolConfig();
};

}  // namespace zunp_client
