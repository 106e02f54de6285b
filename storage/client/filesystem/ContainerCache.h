#pragma once

#include <functional>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <string>

#include "storage/client/filesystem/SmallFileContainer.h"

namespace Norvale::ZELK {

using ContainerPtr = std::unique_ptr<CSmallFileContainer>;

// The open containers of one mode: counts them all, and keeps those that no file uses, by key.
// Thread-safe. Containers are closed without the lock, since that waits for the network.
class CContainerCache {
  public:
    static constexpr int kMaxContainers = 1024;

    explicit CContainerCache(FileMode mode) : m_mode(mode) {}
    ~CContainerCache();  // every container has come back

    ContainerPtr newContainer(CObjectCollection collection, uint64_t limit);
    void deleteContainer(ContainerPtr container);

    // The latest valid one that fits; null when there is none.
    ContainerPtr take(const std::string& key,
                      const std::function<bool(const CSmallFileContainer&)>& fits);
    void add(const std::string& key, ContainerPtr container);

    // Whether all that may be open are in use; closes an idle one otherwise, to make room.
    bool isFull();

    void deleteIdle(uint64_t ms);  // those that have been idle for longer
    int count() const;

  private:
    struct ContainerInfo {
        ContainerPtr container;
        uint64_t since;  // milliseconds
        uint64_t links;  // to data nodes, at most
    };
    using Idle = std::map<std::string, std::list<ContainerInfo>>;

    ContainerPtr remove(Idle::iterator key);  // the one of a key that has been idle longest
    void limitLinks();

    const FileMode m_mode;
    mutable std::mutex m_mutex;  // guards what follows
    Idle m_idle;                 // no list is empty; latest first
    int m_count = 0;
};

}  // namespace Norvale::ZELK
