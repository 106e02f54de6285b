#include "cfgclient/shell/MirrorFolders.h"

#include "cfgclient/backend/operations/FileCatalogue.h"
#include "cfgclient/shell/Common.h"
#include "cfgclient/shell/SystemUtil.h"
#include "platform/windows/Paths.h"

void InitCacheFolders() {
    const std::string root = GetModulePath();
    for (const opt_net::ConfigFile& file : opt_net::ConfigFileCatalogue()) {
        std::string path = root + file.localPath;
        QCommon::CreateDir(path.substr(0, windows::lastSeparator(path)));
    }
    // The one module whose files are kept in another one's folder.
    QCommon::CreateDir(root + R"(\opt\PLX\PicService)");
}
