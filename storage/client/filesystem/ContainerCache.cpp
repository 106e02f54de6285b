#include "storage/client/filesystem/ContainerCache.h"

#include <sys/resource.h>

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <vector>

#include "platform/infra/Time.h"
#include "storage/client/filesystem/ContainerLog.h"
#include "storage/protocol/runtime/Assert.h"

namespace Norvale::ZELK {

namespace {

// The rest is for the host's own files, and for those that are open.
uint64_t maxIdleLinks() {
    rlimit descriptors{};
    getrlimit(RLIMIT_NOFILE, &descriptors);
    return descriptors.rlim_cur / 4;
}

}  // namespace

CContainerCache::~CContainerCache() {
    deleteIdle(0);
    ZELK_ASSERT(m_count == 0);
}

int CContainerCache::count() const {
    std::lock_guard lock(m_mutex);
    return m_count;
}

ContainerPtr CContainerCache::newContainer(CObjectCollection collection, uint64_t limit) {
    std::lock_guard lock(m_mutex);
    ++m_count;
    MGR_LOG(Info, 0, "new small file %s container. totalNum: %d.",
            m_mode == FileModeWrite ? "write" : "read", m_count);
    return std::make_unique<CSmallFileContainer>(m_mode, std::move(collection), limit);
}

void CContainerCache::deleteContainer(ContainerPtr container) {
    const uint64_t id = container->getId();
    container->collection().close();
    container.reset();
    std::lock_guard lock(m_mutex);
    --m_count;
    MGR_LOG(Info, 0, "del small file %s container(%lu). totalNum: %d.",
            m_mode == FileModeWrite ? "write" : "read", id, m_count);
}

ContainerPtr CContainerCache::take(const std::string& key,
                                   const std::function<bool(const CSmallFileContainer&)>& fits) {
    std::lock_guard lock(m_mutex);
    auto found = m_idle.find(key);
    if (found == m_idle.end()) {
        MGR_LOG(Warn, 0, "bucket %s have no containers", key.c_str());
        return nullptr;
    }
    auto& list = found->second;
    for (auto each = list.begin(); each != list.end(); ++each) {
        if (!each->container->collection().isValid() || !fits(*each->container)) continue;
        ContainerPtr container = std::move(each->container);
        list.erase(each);
        if (list.empty()) m_idle.erase(found);
        return container;
    }
    MGR_LOG(Warn, 0, "bucket %s all containers is in use", key.c_str());
    return nullptr;
}

void CContainerCache::add(const std::string& key, ContainerPtr container) {
    if (isFull()) {
        MGR_LOG(Error, 0, "list of %s containerMgr is full, and all container is used!",
                m_mode == FileModeWrite ? "write" : "read");
        return deleteContainer(std::move(container));
    }
    ObjectCollectionAttr attribute;
    container->collection().getAttribute(attribute);
    const uint64_t links = m_mode == FileModeRead ? attribute.dataNum + attribute.parityNum : 0;
    {
        std::lock_guard lock(m_mutex);
        m_idle[key].emplace_front(std::move(container), Infra::CTime::getCurrentMilliSecond(),
                                  links);
    }
    if (m_mode == FileModeRead) limitLinks();
}

ContainerPtr CContainerCache::remove(Idle::iterator key) {
    ContainerPtr container = std::move(key->second.back().container);
    key->second.pop_back();
    if (key->second.empty()) m_idle.erase(key);
    return container;
}

// Closes those that have been idle longest.
void CContainerCache::limitLinks() {
    std::vector<ContainerPtr> surplus;
    {
        std::lock_guard lock(m_mutex);
        const uint64_t limit = maxIdleLinks();
        while (IdleLinks::total > limit && !m_idle.empty())
            surplus.push_back(
                remove(std::min_element(m_idle.begin(), m_idle.end(), [](auto& a, auto& b) {
                    return a.second.back().since < b.second.back().since;
                })));
    }
    for (ContainerPtr& each : surplus) deleteContainer(std::move(each));
}

bool CContainerCache::isFull() {
    ContainerPtr evicted;
    {
        std::lock_guard lock(m_mutex);
        if (m_count < kMaxContainers) return false;
        if (m_idle.empty()) return true;
        // Of a random key the one that has been idle longest.
        auto key = std::next(m_idle.begin(), rand() % static_cast<int>(m_idle.size()));
        MGR_LOG(Debug, 0, "delete container, totalnum=%d\n", m_count);
        evicted = remove(key);
    }
    deleteContainer(std::move(evicted));
    return false;
}

void CContainerCache::deleteIdle(uint64_t ms) {
    std::lock_guard closing(m_closing);
    std::list<ContainerInfo> old;
    {
        std::lock_guard lock(m_mutex);
        const uint64_t now = Infra::CTime::getCurrentMilliSecond();
        for (auto key = m_idle.begin(); key != m_idle.end();) {
            auto& list = key->second;
            while (!list.empty() && now - list.back().since >= ms)
                old.splice(old.end(), list, std::prev(list.end()));
            key = list.empty() ? m_idle.erase(key) : std::next(key);
        }
    }
    for (ContainerInfo& each : old) deleteContainer(std::move(each.container));
}

}  // namespace Norvale::ZELK
