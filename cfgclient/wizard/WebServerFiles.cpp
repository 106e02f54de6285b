#include "cfgclient/wizard/WebServerFiles.h"

#include <filesystem>
#include <functional>
#include <string_view>

#include "cfgclient/backend/documents/base/XmlFile.h"
#include "cfgclient/shell/Common.h"
#include "platform/windows/Paths.h"

namespace pugi = kbl::pugi;

namespace {

// Calls `use` with the first connector of each such service; false when one has none.
bool forEachConnector(const pugi::xml_document& server,
                      const std::function<void(pugi::xml_node)>& use) {
    auto isElement = [](pugi::xml_node node) { return node.type() == pugi::node_element; };
    for (pugi::xml_node service : server.document_element()) {
        if (std::string_view(service.attribute("name").value()) != "Catalina") continue;
        pugi::xml_node connector = service.find_child(isElement);
        if (!connector) return false;
        use(connector);
    }
    return true;
}

// The port stands in "[scheme://]host[:port][/path]".
void setPort(std::string& address, const std::string& port) {
    const size_t scheme = address.find("://");
    if (scheme == address.npos && address.find(':') == address.npos) return;
    size_t host = scheme == address.npos ? 0 : scheme + 3;
    const size_t end = std::min(address.find('/', host), address.size());
    // A password and an IPv6 address hold colons of their own.
    const size_t last = address.find_last_of("@]", end);
    if (last != address.npos && last >= host) host = last + 1;
    const size_t colon = std::min(address.find(':', host), end);
    address.replace(colon, end - colon, ":" + port);
}

}  // namespace

bool ReadCatalinaPort(const std::string& path, std::string& port) {
    zunp_client::XmlDom server;
    if (!zunp_client::loadXml(path, server)) return false;
    bool found = false;
    forEachConnector(server, [&](pugi::xml_node connector) {
        port = connector.attribute("port").value();
        found = true;
    });
    return found;
}

void WriteCatalinaPort(const std::string& path, const std::string& port) {
    zunp_client::XmlDom server;
    if (!zunp_client::loadXml(path, server)) return;
    if (forEachConnector(server, [&](pugi::xml_node connector) {
            connector.attribute("port").set_value(port.c_str());
        }))
        zunp_client::saveXml(path, server);
}

void WritePushUrl(const std::string& path, const std::string& key, const std::string& port) {
    std::string text;
    std::error_code error;
    if (!windows::readFileWhole(path, text) &&
        std::filesystem::exists(windows::localPath(path), error))
        return;

    std::string result;
    bool done = false;
    for (size_t begin = 0; begin < text.size();) {
        const size_t end = std::min(text.find('\n', begin), text.size());
        std::string line = text.substr(begin, end - begin);
        begin = end + 1;
        const size_t equals = line.find('=');
        if (!line.starts_with('#') && equals != line.npos && equals > 0) {
            std::string name = line.substr(0, equals);
            std::string value = line.substr(equals + 1);
            QCommon::TrimSpaces(name);
            QCommon::TrimSpaces(value);
            if (name == key && !done) {
                setPort(value, port);
                done = true;
            }
            line = name + "=" + value;
        }
        result += line + "\n";
    }
    windows::writeFileWhole(path, result);
}
