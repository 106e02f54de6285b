#include "cfgclient/wizard/settings/CmsAddress.h"

#include <cstdlib>

#include "cfgclient/backend/documents/DataCenter.h"

using zunp_client::CDataCenter;

CmsAddress::CmsAddress(std::string host) : m_host(std::move(host)) {
    std::string listen;
    CDataCenter::Instance()->GetCmsConfig()->GetValue(2, listen);
    m_port = listen.substr(listen.rfind(':') + 1);
    if (m_port.empty()) m_port = "9000";
}

void CmsAddress::writeToModules() const {
    CDataCenter* documents = CDataCenter::Instance();
    const std::pair<zunp_client::QDATAXmlBase*, int> fields[] = {
        {documents->GetADPConfig(), 3},          {documents->GetDmsConfig(), 4},
        {documents->GetMtsConfig(), 2},          {documents->GetSsConfig(), 2},
        {documents->GetVmsConfig(), 3},          {documents->GetArsConfig(), 3},
        {documents->GetAdsConfig(), 3},          {documents->GetMgwConfig(), 2},
        {documents->GetAppMailAppConfig(), 1},   {documents->GetAppSsAppConfig(), 1},
        {documents->GetAppMatrixAppConfig(), 1}, {documents->GetAppSmsAppConfig(), 1},
        {documents->GetPCPSConfig(), 3},
    };
    for (auto [document, field] : fields) document->SetValue(field, text());
}

void CmsAddress::writeToMainModules() const {
    CDataCenter* documents = CDataCenter::Instance();
    documents->GetAscConfig()->SetValue(1, text());
    const std::string next = m_host + ":" + std::to_string(atoll(m_port.c_str()) + 1);
    documents->GetPtsConfig()->SetValue(2, next);
    documents->GetEasConfig()->SetValue(2, next);
}
