#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "storage/client/include/ZelkGlobalFileSystem.h"
#include "storage/client/location/LocationClient.h"

namespace Norvale::ZELK {

// Knows the regions from the location service, or from the file of the last listing, and opens
// their file systems when they are first asked for.
class CZGlobalFileSystemInternal {
  public:
    CZGlobalFileSystemInternal();
    ~CZGlobalFileSystemInternal();

    bool initialize(const Config& config, bool singleDomain);
    CZFileSystem* getFileSystem(const char* region);
    bool listRegion(CRegionList& regions);

    bool setOption(ZELKOption option, const void* value, uint32_t length);
    bool getOption(ZELKOption option, void* value, uint32_t length) const;
    void setListener(IZELKListener* listener) { m_listener = listener; }

  private:
    struct Address {
        std::string vip;
        uint32_t port = 0;
    };
    struct Option {
        bool isSet = false;
        uint32_t number = 0;
        std::string text;
    };

    bool updateRegions(std::vector<RegionInfo>& regions);
    void remember(const std::vector<RegionInfo>& regions);
    bool verifyRegion();
    CZFileSystem* getFileSystemInternal(const char* region, bool isForUser);
    std::unique_ptr<CZFileSystem> openFileSystem(const Address& address);

    bool m_isInitialized = false;
    bool m_isSingleDomain = false;
    std::string m_userName, m_password, m_defaultRegion;
    Address m_singleDomain;
    IZELKListener* m_listener = nullptr;
    Option m_options[zelkOptSmallFileCacheSize + 1];

    std::mutex m_mutex;  // guards what follows; held while a region is opened
    CLocationClient m_location;
    std::map<std::string, Address> m_regions;
    // Each region's latest one last. Those before it were closed by their user, and stay since
    // others may still hold them.
    std::map<std::string, std::vector<std::unique_ptr<CZFileSystem>>> m_fileSystems;
    const CZFileSystem* m_unused = nullptr;  // made by verifyRegion, until a user gets it
};

}  // namespace Norvale::ZELK
