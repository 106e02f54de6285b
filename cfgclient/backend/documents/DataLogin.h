#pragma once

#include "cfgclient/backend/documents/base/XmlDocument.h"

namespace zunp_client {

// logininfo.xml, the client's own memory of the last login and of whether the first set-up is
// still to be done. Unlike the other documents it makes its file when there is none. It never
// keeps a password.
class QDataLogin : public XmlDocument {
  public:
    enum {
        kUserName = 1,
        kPassword,  // of an older file
        kServerIP,
        kPort,
        kFirstLogin,
    };

    QDataLogin();
    int Load(const char* path, int length, int* status) override;
    int Save() override;
    int SetValue(int id, const std::string& value) override;

    virtual void SetFirstLogin(bool first);
    virtual bool IsFirstLogin();

  private:
    void createRoot();
};

}  // namespace zunp_client
