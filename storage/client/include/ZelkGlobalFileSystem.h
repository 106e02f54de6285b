#pragma once

#include <memory>

#include "ZelkFileSystem.h"

namespace Norvale::ZELK {

class CZGlobalFileSystemInternal;

// An installation with several regions, each a file system of its own. Full names are
// "region:bucket/name".
//
// Options and listener hold for the file systems opened afterwards; they and initialize don't
// overlap other calls.
class ZELK_API CZGlobalFileSystem {
  public:
    struct ZelkRegionFileName {
        char region[64];
        char bucket[64];
        char file[256];
        char path[256];  // bucket, separator and file, as they stood in the full name
    };

    CZGlobalFileSystem();
    ~CZGlobalFileSystem();
    CZGlobalFileSystem(const CZGlobalFileSystem&) = delete;
    CZGlobalFileSystem& operator=(const CZGlobalFileSystem&) = delete;

    // `config` leads to the location service, or with a single domain to the one catalog.
    // True when at least one region could be opened.
    bool initialize(const Config& config, bool singleDomain);

    // The region's file system, which stays with this object until the process ends; null when it
    // can't be opened. A null name is the default region. With a single domain each call opens
    // another one, which belongs to the caller.
    CZFileSystem* getFileSystem(const char* region);
    bool listRegion(CRegionList& regions);  // adds them

    bool setOption(ZELKOption option, const void* value, uint32_t length);
    bool getOption(ZELKOption option, void* value, uint32_t length);
    bool setListener(IZELKListener* listener);

    // False when a part doesn't fit.
    static bool split(const char* fullName, ZelkRegionFileName& parts);
    static bool concat(const ZelkRegionFileName& parts, char* buffer, uint32_t length);  // from 256

  private:
    const std::unique_ptr<CZGlobalFileSystemInternal> m_internal;
};

}  // namespace Norvale::ZELK
