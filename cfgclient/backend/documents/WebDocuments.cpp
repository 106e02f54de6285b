#include "cfgclient/backend/documents/WebDocuments.h"

#include <unistd.h>

#include "platform/windows/Paths.h"

namespace zunp_client {
namespace {

using WebService = QDataWebServiceConfig;
constexpr XmlRow kWebService[] = {
    {kRequired, "systemConfig"},
    {kRequired, "systemConfig/style"},
    {WebService::kPlxName, "systemConfig/style/plxName", 128, kUtf8},
    {WebService::kIconStyle, nullptr, kInteger},
    {WebService::kSmallResources, nullptr, kInteger},
    {kRequired, "systemConfig/excel"},
    {WebService::kExportSize, "systemConfig/excel/exportSize", kInteger},
    {kRequired, "systemConfig/local"},
    {WebService::kCarNum, "systemConfig/local/carNum", 32, kUtf8},
    {6, nullptr, kInteger},
    {WebService::kRawText, nullptr, 20480},
    {kRequired, "systemConfig/pageSet"},
    {WebService::kGisMode, "systemConfig/pageSet/gisMode", kInteger},
};

using Source = QDataSourceConfig;
constexpr XmlRow kSource[] = {
    {kRequired, "ConnectionMap/Connection/JDBCDatabaseAttr"},
    {Source::kUrl, "ConnectionMap/Connection/JDBCDatabaseAttr@url", 1024, kSetOnly},
    {Source::kDriver, "ConnectionMap/Connection/JDBCDatabaseAttr@driver", 64, kSetOnly},
    {Source::kUser, "ConnectionMap/Connection/JDBCDatabaseAttr@user", 32, kSetOnly},
    {Source::kPassword, "ConnectionMap/Connection/JDBCDatabaseAttr@password", 128, kSetOnly},
};

using PicServer = QDataPicServerConfig;
constexpr XmlRow kPicServer[] = {
    {PicServer::kServerPort, "ServerPort", 16},
    {PicServer::kRootCatolg, "RootCatolg", 256, kUtf8},
    {PicServer::kBatchText, nullptr, kUnlimited, kSetOnly},
    {kRequired, "EXConfig"},
    {PicServer::kXPosLeft, "EXConfig/XPosLeft", 16},
    {PicServer::kXPosRight, "EXConfig/XPosRight", 16},
};

bool exists(const std::string& path) {
    return !path.empty() && access(windows::localPath(path).c_str(), F_OK) == 0;
}

}  // namespace

QDataWebServiceConfig::QDataWebServiceConfig() : XmlDocument("root", kWebService) {}
QDataSourceConfig::QDataSourceConfig() : XmlDocument("DatasourceManager", kSource) {}
QDataPicServerConfig::QDataPicServerConfig() : XmlDocument("HttpServerConfig", kPicServer) {}

int QDataWebServiceConfig::Load(const char* path, int length, int* status) {
    kbl::DMutexGuard guard(m_lock);
    m_path = path;
    size_t separator = windows::lastSeparator(m_path);
    if (separator == std::string::npos) return kNoFile;
    if (m_path.substr(separator + 1) == "server.xml") m_rawText = true;
    if (!m_rawText) return XmlDocument::Load(path, length, status);
    std::string text;
    if (windows::readFileWhole(m_path, text)) {
        field(kRawText).load(text);
        m_rawPath = m_path;
    }
    return kDone;
}

int QDataWebServiceConfig::Save() {
    kbl::DMutexGuard guard(m_lock);
    if (!m_rawText) return XmlDocument::Save();
    if (exists(m_rawPath) && field(kRawText).isChanged())
        windows::writeFileWhole(m_rawPath, field(kRawText).text());
    return kFailed;
}

int QDataPicServerConfig::Load(const char* path, int length, int* status) {
    kbl::DMutexGuard guard(m_lock);
    std::string file = path;
    size_t separator = windows::lastSeparator(file);
    if (separator == std::string::npos) return kNoFile;
    if (file.substr(separator + 1) == "HttpServerEngine.xml")
        return XmlDocument::Load(path, length, status);
    m_batchPath = file;
    return kDone;
}

int QDataPicServerConfig::Save() {
    kbl::DMutexGuard guard(m_lock);
    bool batchDone = saveBatch();
    int result = XmlDocument::Save();
    return result == kDone && !batchDone ? kFailed : result;
}

// Nobody has set a text: the file keeps its own.
bool QDataPicServerConfig::saveBatch() {
    const Field& text = field(kBatchText);
    if (!text.isChanged() || !exists(m_batchPath)) return true;
    std::string old;
    CodePage codePage;
    if (windows::readFileWhole(m_batchPath, old)) codePage.decode(old);
    const auto bytes = codePage.encode(text.text(), CodePage::Lacking::kRefused);
    return bytes && windows::writeFileWhole(m_batchPath, *bytes);
}

}  // namespace zunp_client
