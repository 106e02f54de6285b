#include "cfgclient/backend/documents/DataFTPConfig.h"

#include "platform/windows/Paths.h"

namespace zunp_client {
namespace {

constexpr const char* kRoot = "FileZillaServer";
using Ftp = QDataFTPConfig;
constexpr XmlRow kFtp[] = {
    {Ftp::kMain, nullptr, 256},
    {Ftp::kAlarmPictures, nullptr, 256},
    {Ftp::kTaggedVideo, nullptr, 256},
    {Ftp::kFinance, nullptr, 256},
};

int fieldOf(const std::string& alias) {
    if (alias == "/alarm") return Ftp::kAlarmPictures;
    if (alias == "/tag") return Ftp::kTaggedVideo;
    if (alias == "/finance") return Ftp::kFinance;
    return Ftp::kMain;
}

std::string resolved(std::string directory) {
    constexpr std::string_view kPlaceholder = "<quorin>";
    std::string client = windows::programFolder();
    std::string installation = client.substr(0, windows::lastSeparator(client));
    for (size_t at = 0; (at = directory.find(kPlaceholder, at)) != std::string::npos;
         at += installation.size())
        directory.replace(at, kPlaceholder.size(), installation);
    return directory;
}

}  // namespace

QDataFTPConfig::QDataFTPConfig() : XmlDocument(kRoot, kFtp) {}

// Calls visit(field id, attribute with the directory) for each permission of the user.
template <typename Visit>
void QDataFTPConfig::visitPermissions(Visit visit) {
    for (Node user : m_dom.child(kRoot).child("Users").children()) {
        if (std::string_view(user.attribute("Name").value()) != "plxf") continue;
        for (Node permission : user.child("Permissions").children())
            if (kbl::pugi::xml_attribute directory = permission.attribute("Dir"))
                visit(fieldOf(permission.child("Aliases").child_value("Alias")), directory);
    }
}

int QDataFTPConfig::Load(const char* path, int length, int* status) {
    kbl::DMutexGuard guard(m_lock);
    if (int result = XmlDocument::Load(path, length, status)) return result;
    m_directories.clear();
    visitPermissions([&](int id, kbl::pugi::xml_attribute directory) {
        field(id).load(m_directories.emplace_back(resolved(directory.value())));
    });
    for (int id = 1; id <= kFields; ++id) m_loaded[id] = field(id).text();
    return kDone;
}

// Several permissions may share a field. Each has its own directory while the field is as it
// was loaded; a changed one goes to all of them.
int QDataFTPConfig::Save() {
    kbl::DMutexGuard guard(m_lock);
    auto own = m_directories.begin();
    visitPermissions([&](int id, kbl::pugi::xml_attribute directory) {
        const std::string& loaded = *own++;
        const Field& chosen = field(id);
        bool changed = chosen.isChanged() && chosen.text() != m_loaded[id];
        directory.set_value((changed ? chosen.text() : loaded).c_str());
    });
    return XmlDocument::Save();
}

bool QDataFTPConfig::CanStore(int id) {
    kbl::DMutexGuard guard(m_lock);
    bool found = false;
    visitPermissions([&](int field, kbl::pugi::xml_attribute) { found |= field == id; });
    return found;
}

}  // namespace zunp_client
