#pragma once

#include "platform/infra/Timer.h"
#include "storage/client/filesystem/ContainerCache.h"

namespace Norvale::ZELK {

// Keeps the containers that no small file uses open for a while, so that the next file goes into
// one that is there. The file system and its open small files share it.
class CSmallFileContainerMgr {
  public:
    CSmallFileContainerMgr();
    ~CSmallFileContainerMgr();

    ContainerPtr newContainer(FileMode mode, CObjectCollection collection, uint64_t limit = 0) {
        return cacheOf(mode).newContainer(std::move(collection), limit);
    }
    void deleteContainer(ContainerPtr container) {
        CContainerCache& cache = cacheOf(container->getMode());
        cache.deleteContainer(std::move(container));
    }

    // An idle container for a new file of this layout that no data node has left, or null. It
    // belongs to the caller until it is given back.
    ContainerPtr getWriteContainer(const std::string& bucket, int dataNum, int parityNum);
    void addWriteContainer(const std::string& bucket, int dataNum, int parityNum,
                           ContainerPtr container);
    bool isWriteContainerFull() { return m_write.isFull(); }

    ContainerPtr getReadContainer(const std::string& bucket, uint64_t id);
    void addReadContainer(const std::string& bucket, ContainerPtr container);

    void releaseAllContainers();  // that are idle

    // When the process is short of descriptors, closes the idle containers, first those for reading.
    // Before a file is opened, and once a second for the next objects of those that are open.
    void makeRoom();

  private:
    CContainerCache& cacheOf(FileMode mode) { return mode == FileModeWrite ? m_write : m_read; }
    void timerProc(unsigned long);
    void roomProc(unsigned long) { makeRoom(); }

    CContainerCache m_write{FileModeWrite};
    CContainerCache m_read{FileModeRead};
    Infra::CTimer m_timer, m_roomTimer;
};

// The key of a bucket's containers of one layout.
std::string stringAppend(const std::string& text, int a, int b);

}  // namespace Norvale::ZELK
