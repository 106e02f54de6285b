#include "cfgclient/shell/StartScript.h"

#include <algorithm>

std::string platformFolder(const std::string& programFolder) {
    size_t end = programFolder.rfind('/');
    std::string folder = end == std::string::npos ? "" : programFolder.substr(0, end);
    std::replace(folder.begin(), folder.end(), '/', '\\');
    return folder;
}

std::optional<std::string> startScript(const std::string& platformFolder) {
    size_t root = platformFolder.find('\\');
    if (root == std::string::npos) return std::nullopt;
    return platformFolder.substr(0, root) + "\r\ncd" + platformFolder.substr(root) +
           "\r\nstart \"Zezuza\" /d\".\\Zezuza\" \".\\zezuza\\Zezuza.exe\" -d";
}
