#include "cfgclient/shell/MirrorFolders.h"

#include <filesystem>

#include "cfgclient/backend/operations/FileCatalogue.h"
#include "cfgclient/shell/Common.h"
#include "cfgclient/shell/SystemUtil.h"
#include "platform/kbl/Log.h"
#include "platform/windows/Paths.h"

void InitCacheFolders() {
    const std::string root = GetModulePath();
    // First, while nothing is in it yet: the files hold the passwords of the server's programs.
    QCommon::CreateDir(root + "\\opt");
    std::error_code error;
    std::filesystem::permissions(windows::localPath(root + "\\opt"),
                                 std::filesystem::perms::owner_all, error);
    if (error)
        KBL_LOG(2, "Others may read the copies of the server's files: %s", error.message().c_str());
    for (const opt_net::ConfigFile& file : opt_net::ConfigFileCatalogue()) {
        std::string path = root + file.localPath;
        QCommon::CreateDir(path.substr(0, windows::lastSeparator(path)));
    }
    // The one module whose files are kept in another one's folder.
    QCommon::CreateDir(root + R"(\opt\PLX\PicService)");
}
