#include "tools/logarch/BackupConfig.h"

#include <stdio.h>

#include <filesystem>
#include <stdexcept>

#include "platform/windows/Paths.h"
#include "tools/logarch/XmlConfigReader.h"

namespace fs = std::filesystem;

namespace {

constexpr char kFile[] = "Logarch.xml";
constexpr std::chrono::minutes kCheckInterval{5};
constexpr std::chrono::seconds kActionInterval{1};
constexpr unsigned kActionThreshold = 5;

}  // namespace

CBackupConfig::CBackupConfig(std::string programFolder)
    : m_programFolder(std::move(programFolder)) {
    ResetDefaults();
}

void CBackupConfig::ResetDefaults() {
    m_checkInterval = kCheckInterval;
    m_actionInterval = kActionInterval;
    m_actionThreshold = kActionThreshold;
    m_items.clear();
}

bool CBackupConfig::LoadConfig() try {
    CXmlConfigReader reader;
    reader.open(kFile);
    reader.enter("Logarch");

    reader.enter("Common");
    if (unsigned minutes = reader.getInt("CheckInterval"))
        m_checkInterval = std::chrono::minutes(minutes);
    if (unsigned seconds = reader.getInt("ActionInterval"))
        m_actionInterval = std::chrono::seconds(seconds);
    if (unsigned files = reader.getInt("ActionThreshold")) m_actionThreshold = files;
    reader.leave();

    reader.enter("BackupItems");
    reader.enter("Item");
    do {
        BackupItem item;
        item.tag = reader.getString("Tag");
        item.logPath = resolvePath(reader.getString("LogPath"));
        item.backupPath = resolvePath(reader.getString("BackupPath"));
        m_items.push_back(std::move(item));
    } while (reader.next("Item"));
    tell("");
    return true;
} catch (const std::runtime_error& error) {
    std::error_code ignored;
    const fs::path place = fs::current_path(ignored) / kFile;
    tell(fs::exists(place, ignored) ? place.string() + " is not complete: " + error.what()
                                    : "There is no " + place.string() +
                                          ", so nothing is archived. See Logarch.xml.sample.");
    return false;
}

// The file is read every minute.
void CBackupConfig::tell(const std::string& fault) {
    if (!fault.empty() && fault != m_fault) fprintf(stderr, "%s\n", fault.c_str());
    m_fault = fault;
}

std::string CBackupConfig::resolvePath(const std::string& path) const {
    bool absolute = path.starts_with('/') || path.starts_with('\\') || path.find(':') != path.npos;
    std::string local = windows::localPath(absolute ? path : m_programFolder + "/" + path);
    return local.ends_with('/') ? local : local + "/";
}
