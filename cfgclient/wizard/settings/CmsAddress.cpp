#include "cfgclient/wizard/settings/CmsAddress.h"

#include <charconv>
#include <cstdint>

#include "cfgclient/backend/documents/DataCenter.h"

using namespace zunp_client;

namespace {

// Behind the last colon; the whole address without one.
std::string cmsPort() {
    std::string listen;
    CDataCenter::Instance()->GetCmsConfig()->GetValue(QDataCmsConfig::kListenInfo, listen);
    return listen.substr(listen.rfind(':') + 1);
}

}  // namespace

std::string NextCmsPort() {
    const std::string text = cmsPort();
    uint16_t port = 0;
    const char* end = text.data() + text.size();
    if (std::from_chars(text.data(), end, port).ptr != end || port == 0 || port == 65535)
        port = 9000;
    return std::to_string(port + 1);
}

CmsAddress::CmsAddress(std::string host) : m_host(std::move(host)), m_port(cmsPort()) {
    if (m_port.empty()) m_port = "9000";
}

void CmsAddress::writeToModules() const {
    CDataCenter* documents = CDataCenter::Instance();
    const std::pair<QDATAXmlBase*, int> fields[] = {
        {documents->GetADPConfig(), QDataADPConfig::kBLS},
        {documents->GetDmsConfig(), QDataDmsConfig::kBLS},
        {documents->GetMtsConfig(), QDataMtsConfig::kBLS},
        {documents->GetSsConfig(), QDataSsConfig::kBLS},
        {documents->GetVmsConfig(), QDataVmsConfig::kCMS},
        {documents->GetArsConfig(), QDataArsConfig::kBLS},
        {documents->GetAdsConfig(), QDataAdsConfig::kBLS},
        {documents->GetMgwConfig(), QDataMgwConfig::kBLS},
        {documents->GetAppMailAppConfig(), QDataAppConfig::kCMS},
        {documents->GetAppSsAppConfig(), QDataAppConfig::kCMS},
        {documents->GetAppMatrixAppConfig(), QDataAppConfig::kCMS},
        {documents->GetAppSmsAppConfig(), QDataAppConfig::kCMS},
        {documents->GetPCPSConfig(), QDataPCPSConfig::kBLS},
    };
    for (auto [document, field] : fields) document->SetValue(field, text());
}

void CmsAddress::writeToMainModules() const {
    CDataCenter* documents = CDataCenter::Instance();
    documents->GetAscConfig()->SetValue(QDataAscConfig::kCMS, text());
    const std::string next = m_host + ":" + NextCmsPort();
    documents->GetPtsConfig()->SetValue(QDataPtsConfig::kBLS, next);
    documents->GetEasConfig()->SetValue(QDataEasConfig::kBLSIP, next);
}

void CmsAddress::writeToSubModules() const {
    CDataCenter* documents = CDataCenter::Instance();
    documents->GetPesConfig()->SetValue(QDataPesConfig::kCMS, text());
    documents->GetMcdConfig()->SetValueAt(QDataMcdConfig::kCMS, text(), QDataMcdConfig::kAlarm);
    documents->GetSnapConfig()->SetValue(QDataSnapConfig::kCMSIp, m_host);
    documents->GetSnapConfig()->SetValue(QDataSnapConfig::kCMSPort, m_port);
    documents->GetSnapAppConfig()->SetValue(QDataSnapAppConfig::kCMS, text());
}
