#pragma once

#include "storage/protocol/wire/FileRecords.h"
#include "tests/storage/cluster/ClusterServer.h"

// Knows the regions, each with the address of its catalog.
class LocationService : public ClusterServer {
  public:
    LocationService();
    ~LocationService() override { stop(); }

    void addRegion(const std::string& name, uint16_t catalogPort);

  private:
    std::vector<Norvale::ZELK::RegionInfo> m_regions;
};
