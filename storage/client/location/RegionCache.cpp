#include "storage/client/location/RegionCache.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace Norvale::ZELK {

namespace {

constexpr size_t kMaxLine = 254;

}  // namespace

bool writeRegionCache(const std::string& path, const std::vector<RegionInfo>& regions) {
    std::error_code ignored;
    std::filesystem::create_directories(std::filesystem::path(path).parent_path(), ignored);
    std::string text;
    for (const RegionInfo& region : regions) {
        std::string line = region.vip + "/" + std::to_string(region.port) + "/" + region.name;
        if (line.size() > kMaxLine) continue;
        if (!text.empty()) text += '\n';
        text += line;
    }
    std::ofstream file(path, std::ios::binary | std::ios::trunc);
    file << text;
    file.close();
    return file.good();
}

bool readRegionCache(const std::string& path, std::vector<RegionInfo>& regions) {
    std::ifstream file(path, std::ios::binary);
    if (!file) return false;
    for (std::string line; std::getline(file, line);) {
        const size_t port = line.find('/');
        const size_t name = port != line.npos ? line.find('/', port + 1) : line.npos;
        if (name == line.npos) continue;
        RegionInfo region;
        region.vip = line.substr(0, port);
        region.port = static_cast<uint16_t>(atoi(line.c_str() + port + 1));
        region.name = line.substr(name + 1);
        regions.push_back(region);
    }
    return true;
}

}  // namespace Norvale::ZELK
