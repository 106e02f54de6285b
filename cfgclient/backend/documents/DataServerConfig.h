#pragma once

#include <string>
#include <vector>

#include "cfgclient/backend/documents/base/DataXmlBase.h"

namespace zunp_client {

// servers.cfg: the server programs that are installed and switched on, as one line of paths.
// A field id is a server type.
class QDataServerConfig : public QDATAXmlBase {
  public:
    enum {
        kCms = 1,
        kDms,
        kMts,
        kSs,
        kVms,
        kAds,
        kAdp,
        kAsc,
        kPes,
        kMcdAlarm = 11,
        kMcdDoor,
        kMcdPower,
        kAppMail,
        kAppSms,
        kAppSs,
        kAppMatrix,
        kArs,
        kSearchDevice,
        kPcs,
        kPts,
        kEas,
        kWebClient,
        kBindTool,
        kCfgdeskServer,
        kPcps,
        kAppSnap,
        kLogarch,
        kAppAlarmPush
    };

    int Load(const char* path, int length, int* status) override;
    int Reset() override { return forgetPath(); }
    int Save() override;
    int SetValue(int type, const std::string& value) override;  // "add", else it is taken out
    int GetValue(int type, std::string& path) override;         // empty: not installed

    virtual int IsCmsInstalled();  // 0, or -1
    virtual bool IsModified();

  private:
    static constexpr int kOther = -1;  // a program that has no type
    struct Program {
        int type;
        std::string path;
    };
    std::string pathOf(int type) const;

    std::vector<Program> m_installed;  // in the file's order
    bool m_modified = false;
};

}  // namespace zunp_client
