#pragma once

#include <string>

#include "cfgclient/backend/documents/base/DataXmlBase.h"

// The documents that are INI files. They change single keys in the file and keep no text of it.
namespace zunp_client {

// The watchdog's config.ini: which server programs it keeps running. The fields 1 to 30 and 34
// are the watch flags of its program entries; these can only be set.
class QDataStayupServiceConfig : public QDATAXmlBase {
  public:
    static constexpr int kAutoStart = 32;
    static constexpr int kProcessShow = 33;

    int Load(const char* path, int length, int* status) override;
    int Save() override;
    int SetValue(int id, const std::string& value) override;
    int GetValue(int id, std::string& value) override;

  private:
    static constexpr int kEntries = 30;
    int m_flags[kEntries] = {};  // by entry number
    Field m_autoStart{16};
    Field m_processShow{16};
};

// Recog0.ini: field 1 is its one value.
class QDataRecogConfig : public QDATAXmlBase {
  public:
    int Load(const char* path, int length, int* status) override;
    int Reset() override { return forgetPath(); }
    int Save() override;
    int SetValue(int id, const std::string& value) override;
    int GetValue(int id, std::string& value) override;

  private:
    std::string m_value;
};

}  // namespace zunp_client
