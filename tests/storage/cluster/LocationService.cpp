#include "tests/storage/cluster/LocationService.h"

#include "storage/messages/Fc2lsGetRegionsMessage.h"
#include "storage/messages/Fc2lsLoginMessage.h"

using namespace Norvale::ZELK;

LocationService::LocationService() {
    on<CFc2lsLoginMessage, CResFc2lsLoginMessage>([](auto&, auto&) {});
    on<CFc2lsGetRegionsMessage, CResFc2lsGetRegionsMessage>(
        [this](auto&, auto& response) { response.setRegions(m_regions); });
}

void LocationService::addRegion(const std::string& name, uint16_t catalogPort) {
    std::lock_guard lock(m_mutex);
    RegionInfo region;
    region.name = name;
    region.nickName = name + " nick";
    region.vip = "127.0.0.1";
    region.port = catalogPort;
    m_regions.push_back(region);
}
