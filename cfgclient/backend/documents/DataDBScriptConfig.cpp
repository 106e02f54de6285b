#include "cfgclient/backend/documents/DataDBScriptConfig.h"

#include <unistd.h>

#include "platform/windows/Paths.h"

namespace zunp_client {
namespace {

enum Use { kReads = 1, kWrites = 2 };  // the text comes from the file; goes to the file

// The SQL scripts are made from templates, which themselves stay as they are.
using Scripts = QDataDBScriptConfig;
constexpr struct {
    const char* name;
    int id;
    int use;
} kFiles[] = {
    {"updateserver.bat", Scripts::kUpdateServerBatch, kReads | kWrites},
    {"updateserver_t.sql", Scripts::kUpdateServerSql, kReads},
    {"updateserver.sql", Scripts::kUpdateServerSql, kWrites},
    {"insertserver.bat", Scripts::kInsertServerBatch, kReads | kWrites},
    {"insertserver_t.sql", Scripts::kInsertServerSql, kReads},
    {"insertserver.sql", Scripts::kInsertServerSql, kWrites},
    {"initdatabase.bat", Scripts::kInitDatabaseBatch, kReads | kWrites},
    {"my.ini", Scripts::kMyIni, kReads | kWrites},
    {"sqlplus.bat", Scripts::kSqlPlusBatch, kReads | kWrites},
    {"runAX.bat", Scripts::kRunAxBatch, kReads | kWrites},
};

bool exists(const std::string& path) {
    return !path.empty() && access(windows::localPath(path).c_str(), F_OK) == 0;
}

}  // namespace

int QDataDBScriptConfig::Load(const char* path, int, int*) {
    kbl::DMutexGuard guard(m_lock);
    m_path = path;
    if (!exists(m_path)) return kNoElement;
    std::string text;
    if (!windows::readFileWhole(m_path, text)) return kNoFile;
    size_t separator = windows::lastSeparator(m_path);
    if (separator == std::string::npos) return kNoFile;

    for (const auto& file : kFiles) {
        if (m_path.substr(separator + 1) != file.name) continue;
        Script& script = m_scripts[file.id];
        if (file.use & kReads) script.text.load(script.codePage.decode(text));
        if (file.use & kWrites) script.path = m_path;
    }
    return kDone;
}

int QDataDBScriptConfig::Save() {
    kbl::DMutexGuard guard(m_lock);
    m_writeFailed = false;
    bool complete = true;
    for (const Script& script : m_scripts) {
        if (!script.text.isChanged()) continue;
        const auto bytes = script.codePage.encode(script.text.text(), CodePage::Lacking::kRefused);
        if (!exists(script.path))
            complete = false;
        else if (!bytes || !windows::writeFileWhole(script.path, *bytes))
            m_writeFailed = true;
    }
    return complete && !m_writeFailed ? kDone : kNoElement;
}

int QDataDBScriptConfig::SetValue(int id, const std::string& value) {
    kbl::DMutexGuard guard(m_lock);
    if (id >= 1 && id <= kScripts) m_scripts[id].text.set(value);
    return kDone;
}

int QDataDBScriptConfig::GetValue(int id, std::string& value) {
    kbl::DMutexGuard guard(m_lock);
    if (id >= 1 && id <= kScripts && id != kSqlPlusBatch) value = m_scripts[id].text.text();
    return kDone;
}

}  // namespace zunp_client
