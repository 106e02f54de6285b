#pragma once

#include <string>
#include <vector>

#include "storage/protocol/wire/FileRecords.h"

// The regions that were listed last, in a text file: one "address/port/name" a line. With it a
// client finds its regions while the location service is away.
namespace Norvale::ZELK {

// Creates the folder if need be. A region whose line is too long is left out.
bool writeRegionCache(const std::string& path, const std::vector<RegionInfo>& regions);
// False when there is no file. Lines of another form are skipped.
bool readRegionCache(const std::string& path, std::vector<RegionInfo>& regions);

}  // namespace Norvale::ZELK
