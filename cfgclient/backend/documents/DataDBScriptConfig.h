#pragma once

#include <string>

#include "cfgclient/backend/documents/base/CodePage.h"
#include "cfgclient/backend/documents/base/DataXmlBase.h"

namespace zunp_client {

// The scripts that set up the database and start the platform, each a plain text. Load knows
// a file by its name. Save writes the texts that callers have set, each into its own file.
class QDataDBScriptConfig : public QDATAXmlBase {
  public:
    enum {
        kUpdateServerBatch = 1,
        kUpdateServerSql,
        kInsertServerBatch,
        kInsertServerSql,
        kInitDatabaseBatch,
        kMyIni,
        kSqlPlusBatch,  // can only be set
        kRunAxBatch,
    };

    int Load(const char* path, int length, int* status) override;
    int Save() override;
    int SetValue(int id, const std::string& value) override;
    int GetValue(int id, std::string& value) override;

  private:
    static constexpr int kScripts = kRunAxBatch;
    struct Script {
        Field text{kUnlimited};
        CodePage codePage;
        std::string path;  // of the file to write, once it was loaded
    };
    Script m_scripts[kScripts + 1];  // by field id
};

}  // namespace zunp_client
