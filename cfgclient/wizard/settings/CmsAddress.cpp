#include "cfgclient/wizard/settings/CmsAddress.h"

#include <cstdlib>

#include "cfgclient/backend/documents/DataCenter.h"

using namespace zunp_client;

CmsAddress::CmsAddress(std::string host) : m_host(std::move(host)) {
    std::string listen;
    CDataCenter::Instance()->GetCmsConfig()->GetValue(QDataCmsConfig::kListenInfo, listen);
    m_port = listen.substr(listen.rfind(':') + 1);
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
    const std::string next = m_host + ":" + std::to_string(atoll(m_port.c_str()) + 1);
    documents->GetPtsConfig()->SetValue(QDataPtsConfig::kBLS, next);
    documents->GetEasConfig()->SetValue(QDataEasConfig::kBLSIP, next);
}
