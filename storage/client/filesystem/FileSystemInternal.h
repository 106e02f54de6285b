#pragma once

#include <atomic>
#include <memory>
#include <vector>

#include "storage/client/catalog/CatalogClient.h"
#include "storage/client/filesystem/ConnectionState.h"
#include "storage/client/filesystem/FileInternal.h"
#include "storage/client/filesystem/ObjectBucketCache.h"
#include "storage/client/filesystem/SmallFileContainerMgr.h"
#include "storage/client/objectsystem/ObjectSystem.h"

namespace Norvale::ZELK {

// What a bucket's handles share.
struct CBucketInternal {
    bool isValid() const {
        return !name.empty() && bucket.isValid() && catalog->getState() != ServerSession::closed;
    }

    std::string name;
    std::shared_ptr<CCatalogClient> catalog;
    CObjectBucket bucket;
};

// Two servers as one file system: the catalog has the names of buckets and files, the object
// system their data. Open files and buckets share the clients, so they outlive it.
//
// initialize, close and destruction don't overlap other calls; all else may run on many threads.
class CZFileSystemInternal final : private IZOSListener {
  public:
    CZFileSystemInternal();
    ~CZFileSystemInternal();

    bool initialize(const Config& config);
    // Fails with kErrorNotEmpty, and leaves everything usable, while a file is open.
    bool close();
    bool isOpen() const { return m_isOpen; }

    void setListener(IZELKListener* listener, CZFileSystem* owner);
    bool getOption(ZELKOption option, void* value, uint32_t length);
    bool setOption(ZELKOption option, const void* value, uint32_t length);
    bool getSystemInfo(SystemInfo& info);
    bool getRedundanceCaps(std::vector<uint32_t>& caps);

    using BucketPtr = std::shared_ptr<CBucketInternal>;
    BucketPtr createBucketInternal(const char* name);
    BucketPtr getBucketInternal(const char* name);
    bool removeBucket(const char* name);
    bool listBucket(uint32_t pageIndex, uint32_t count, std::vector<std::string>& names);

    using FilePtr = std::shared_ptr<CFileInternal>;
    FilePtr create(const char* path, uint16_t dataNum, uint16_t parityNum, bool bigFile);
    FilePtr open(const char* path, FileMode mode);
    bool remove(const char* path);
    bool rename(const char* oldPath, const char* newPath);

  private:
    // Where a file goes or comes from, and the time it took to find out.
    struct Place;

    bool isReady(const char* function) const;
    void makeCatalog();
    void onZOSStateChanged(CZObjectSystem* system, ZOSState state) override;

    CObjectBucket findObjectBucket(const std::string& name);  // asks both servers
    CObjectBucket getObjectBucket(const std::string& name);
    void checkOldBucketAndUpdate(const std::string& name);

    FilePtr createSmallFile(Place& place, uint16_t dataNum, uint16_t parityNum);
    FilePtr createBigFile(Place& place, uint16_t dataNum, uint16_t parityNum);
    FilePtr openBigFile(Place& place);
    FilePtr openSmallFile(Place& place);
    bool updateCatalog(Place& place, CObjectCollection& collection);
    ContainerPtr getWriteContainer(const Place& place, int dataNum, int parityNum);
    ContainerPtr getReadContainer(const Place& place, bool isNew);
    void setCacheSize(CObjectCollection& collection) const;
    CFileInternal::Origin originOf(const Place& place, FileMode mode, int dataNum,
                                   int parityNum) const;

    const std::shared_ptr<ConnectionState> m_state;
    std::shared_ptr<CCatalogClient> m_catalog;
    const std::shared_ptr<CSmallFileContainerMgr> m_containerMgr;
    CObjectBucketCache m_buckets;
    std::atomic<bool> m_isOpen{false};
    bool m_wasInitialized = false;
    std::atomic<bool> m_syncWrite{false};
    std::atomic<uint32_t> m_smallFileCacheSize{0};
    std::atomic<bool> m_hasSmallFileCacheSize{false};
    CZObjectSystem m_zos;  // ends first
};

}  // namespace Norvale::ZELK
