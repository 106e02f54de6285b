#include "storage/client/filesystem/SmallFileContainerMgr.h"

#include <poll.h>
#include <sys/resource.h>

#include <algorithm>
#include <array>
#include <climits>

#include "storage/client/filesystem/ContainerLog.h"

namespace Norvale::ZELK {

namespace {

constexpr unsigned kSweepPeriodMs = 120000;
constexpr unsigned kSweepTimeoutMs = 60000;
constexpr uint64_t kMaxIdleMs = 300001;
constexpr unsigned kRoomPeriodMs = 1000;

// Whether a few files can be opened, which take a descriptor for each of their data nodes. New ones
// get the lowest numbers, so that there mostly are enough among the highest.
bool hasDescriptors() {
    constexpr int kEnough = 24;
    rlimit limit{};
    getrlimit(RLIMIT_NOFILE, &limit);
    std::array<pollfd, 32> numbers{};
    int free = 0;
    auto next = static_cast<int>(std::min<rlim_t>(limit.rlim_cur, INT_MAX));
    while (next > 0 && free < kEnough) {
        for (pollfd& each : numbers) each.fd = --next;  // negative ones are left out
        poll(numbers.data(), numbers.size(), 0);
        free += static_cast<int>(std::ranges::count(numbers, POLLNVAL, &pollfd::revents));
    }
    return free >= kEnough;
}

}  // namespace

std::string stringAppend(const std::string& text, int a, int b) {
    return text + "_" + std::to_string(a) + "_" + std::to_string(b);
}

CSmallFileContainerMgr::CSmallFileContainerMgr()
    : m_timer("SmallFileContainerMgr"), m_roomTimer("makeRoom") {
    m_timer.start({&CSmallFileContainerMgr::timerProc, this}, kSweepPeriodMs, kSweepPeriodMs, 0,
                  kSweepTimeoutMs);
    m_roomTimer.start({&CSmallFileContainerMgr::roomProc, this}, kRoomPeriodMs, kRoomPeriodMs, 0,
                      kSweepTimeoutMs);
}

CSmallFileContainerMgr::~CSmallFileContainerMgr() {
    m_roomTimer.stopAndWait();
    m_timer.stopAndWait();
    releaseAllContainers();
}

ContainerPtr CSmallFileContainerMgr::getWriteContainer(const std::string& bucket, int dataNum,
                                                       int parityNum) {
    return m_write.take(
        stringAppend(bucket, dataNum, parityNum),
        [](const CSmallFileContainer& each) { return each.collection().isConnected(); });
}

void CSmallFileContainerMgr::addWriteContainer(const std::string& bucket, int dataNum,
                                               int parityNum, ContainerPtr container) {
    const std::string key = stringAppend(bucket, dataNum, parityNum);
    const uint64_t id = container->getId();
    const ObjectCollectionState state = container->collection().getObjColState();
    bool isUsable = false;
    if (!container->collection().isValid())
        MGR_LOG(Error, 0, "container(%lu) of bucket(%s) is invalid", id, key.c_str());
    else if (state == ObjectCollectionDegraded || state == ObjectCollectionBroken)
        MGR_LOG(Info, 0, "container(%lu) state is: %d, need close.", id, state);
    else if (container->isWriteFull())
        MGR_LOG(Info, 0, "container(%lu) of bucket(%s) is full", id, key.c_str());
    else
        isUsable = true;
    if (isUsable)
        m_write.add(key, std::move(container));
    else
        m_write.deleteContainer(std::move(container));
}

ContainerPtr CSmallFileContainerMgr::getReadContainer(const std::string& bucket, uint64_t id) {
    return m_read.take(bucket,
                       [id](const CSmallFileContainer& each) { return each.getId() == id; });
}

void CSmallFileContainerMgr::addReadContainer(const std::string& bucket, ContainerPtr container) {
    if (container->collection().isValid()) return m_read.add(bucket, std::move(container));
    MGR_LOG(Error, 0, "container(%lu) of bucket(%s) is invalid", container->getId(),
            bucket.c_str());
    m_read.deleteContainer(std::move(container));
}

void CSmallFileContainerMgr::releaseAllContainers() {
    m_write.deleteIdle(0);
    m_read.deleteIdle(0);
    MGR_LOG(Debug, 0, "release all container");
}

void CSmallFileContainerMgr::makeRoom() {
    for (CContainerCache* cache : {&m_read, &m_write}) {
        if (hasDescriptors()) return;
        cache->deleteIdle(0);
    }
}

void CSmallFileContainerMgr::timerProc(unsigned long) {
    MGR_LOG(Info, 0, "before cleaning, writeNum=%d, readNum=%d", m_write.count(), m_read.count());
    m_write.deleteIdle(kMaxIdleMs);
    m_read.deleteIdle(kMaxIdleMs);
    MGR_LOG(Info, 0, "after cleaning, writeNum=%d, readNum=%d", m_write.count(), m_read.count());
}

}  // namespace Norvale::ZELK
