#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "storage/client/include/ZelkTypes.h"
#include "storage/protocol/wire/FileRecords.h"

namespace Norvale::ZELK {

// Asks the location service which regions there are. Each listing has a connection of its own.
class CLocationClient {
  public:
    // False for a config without address, port, user or password.
    bool initialize(const Config& config, uint32_t timeoutMs);

    // Waits up to three time-outs. False when the service gave no list.
    bool listRegion(std::vector<RegionInfo>& regions) const;

  private:
    std::string m_address;
    uint16_t m_port = 0;
    uint32_t m_time_out = 0;
};

}  // namespace Norvale::ZELK
