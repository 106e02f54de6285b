#pragma once

#include <atomic>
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

    // Those that have been idle for longer. When it returns, those that another thread deletes as
    // idle are closed too.
    void deleteIdle(uint64_t ms);
    int count() const;

  private:
    // Of a container to its data nodes, at most. Counted over all file systems of the process,
    // which share its descriptors.
    struct IdleLinks {
        IdleLinks(uint64_t number) : count(number) { total += count; }
        ~IdleLinks() { total -= count; }
        IdleLinks(const IdleLinks&) = delete;
        IdleLinks& operator=(const IdleLinks&) = delete;

        static inline std::atomic<uint64_t> total{0};
        const uint64_t count;
    };
    struct ContainerInfo {
        ContainerPtr container;
        uint64_t since;  // milliseconds
        IdleLinks links;
    };
    using Idle = std::map<std::string, std::list<ContainerInfo>>;

    ContainerPtr remove(Idle::iterator key);  // the one of a key that has been idle longest
    void limitLinks();

    const FileMode m_mode;
    std::mutex m_closing;        // held while idle ones are deleted; taken before m_mutex
    mutable std::mutex m_mutex;  // guards what follows
    Idle m_idle;                 // no list is empty; latest first
    int m_count = 0;
};

}  // namespace Norvale::ZELK
