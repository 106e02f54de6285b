#pragma once

#include <string>
#include <vector>

#include "cfgclient/backend/documents/base/CodePage.h"
#include "cfgclient/backend/documents/base/DataXmlBase.h"

// The documents that are INI files. They change single keys in the file and keep no text of it.
namespace zunp_client {

// The watchdog's config.ini: which server programs it keeps running. But for two settings of the
// watchdog itself, a field is the watch flag of a program, which can only be set.
class QDataStayupServiceConfig : public QDATAXmlBase {
  public:
    enum {
        kCms = 1,
        kDms,
        kMts,
        kSs,
        kVms,
        kArs,
        kWebClient,
        kLogarch,
        kPes,
        kMcdAlarm = 11,
        kMcdDoor,
        kMcdPower,
        kAds,
        kAsc,
        kAppMail,
        kAppSms,
        kAppSs,
        kAdp = 20,
        kAppMatrix,
        kPts,
        kEas = 26,
        kSearchDevice,
        kBindTool,
        kCfgdeskServer,
        kPcps,
        kAutoStart = 32,
        kProcessShow,
        kAppSnap
    };

    int Load(const char* path, int length, int* status) override;
    int Save() override;
    int SetValue(int id, const std::string& value) override;
    int GetValue(int id, std::string& value) override;

  private:
    static constexpr int kEntries = 30;
    std::vector<Field> m_flags{kEntries, Field(kInteger)};  // by entry number
    Field m_autoStart{16};
    Field m_processShow{16};
};

// Recog0.ini, which has one value.
class QDataRecogConfig : public QDATAXmlBase {
  public:
    enum { kNeib = 1 };

    int Load(const char* path, int length, int* status) override;
    int Reset() override { return forgetPath(); }
    int Save() override;
    int SetValue(int id, const std::string& value) override;
    int GetValue(int id, std::string& value) override;

  private:
    Field m_value{kUnlimited};
    CodePage m_codePage;
};

}  // namespace zunp_client
