#include "storage/base/net/NetThread.h"

#include <algorithm>
#include <atomic>
#include <memory>

#include "storage/base/net/FileThread.h"
#include "storage/base/net/Log.h"
#include "storage/base/net/MediaRecvManager.h"
#include "storage/base/net/NetSock.h"
#include "storage/base/net/NetTimer.h"
#include "storage/base/net/SystemInfo.h"
#include "storage/base/net/TsMemory.h"

namespace Norvale::NetFramework {

namespace {

struct Slot {
    std::atomic<CThreadPool*> pool{nullptr};
    std::atomic<int> users{0};
    // Lives on when the pool goes, so that ids held from its time reach nobody in the next one.
    std::unique_ptr<CIdPool> ids;
};

// Never destroyed: objects that end late at process exit still call the reactor.
Slot* const s_slots = new Slot[CNetThread::kMaxPools];

Infra::CMutex& s_mutex = *new Infra::CMutex;  // serialises all below
SThreadSettings s_settings;
SThreadSettings s_recv_settings;
int s_pools = 0;              // 0: the reactor does not run
int s_public_references = 0;  // one is the reactor's own

bool checkSettings(const char* caller, int priority, int policy) {
    if (priority != 1 && priority != 64 && priority != 127) {
        NET_STATIC_ERROR("%s : Thread priority set error!", caller);
        return false;
    }
    if (policy != 0 && policy != 1) {
        NET_STATIC_ERROR("%s : Thread policy set error!", caller);
        return false;
    }
    return true;
}

bool openPool(int index, unsigned threads) {
    Slot& slot = s_slots[index];
    if (!slot.ids) slot.ids = std::make_unique<CIdPool>(index);
    auto pool = std::make_unique<CThreadPool>(index, *slot.ids, threads, s_settings);
    if (!pool->IsRunning()) return false;
    slot.pool = pool.release();
    ++s_pools;
    return true;
}

// The workers end first: who finds no pool may rely on no callback running any more.
void closePool(int index) {
    Slot& slot = s_slots[index];
    slot.pool.load()->Stop();
    std::unique_ptr<CThreadPool> pool(slot.pool.exchange(nullptr));
    while (slot.users > 0) Infra::CThread::sleep(1);
    --s_pools;
}

}  // namespace

CReclaimPool& CNetThread::sm_reclaim_pool = *new CReclaimPool;

CPoolUse::CPoolUse(int index)
    : m_index(index >= 0 && index < CNetThread::kMaxPools ? index : kNoIndex) {
    if (m_index == kNoIndex) return;
    ++s_slots[m_index].users;
    m_pool = s_slots[m_index].pool;
}

CPoolUse::~CPoolUse() {
    if (m_index != kNoIndex) --s_slots[m_index].users;
}

bool CNetThread::check_on_init(unsigned threads, bool useAio) {
    if (s_pools == 0 && !start(threads)) return false;
    if (!useAio || CFileThread::GetFileThreadState() != 0 ||
        CFileThread::CreateFileThread(
            static_cast<unsigned>(std::max(CSystemInfo::GetCpuNum(), 1))) == 0)
        return true;
    NET_STATIC_ERROR("CNetThread::check_on_init, the file threads cannot be started!");
    check_on_destroy();
    return false;
}

bool CNetThread::start(unsigned threads) {
    if (!CNetSock::InitEnvironment()) {
        NET_STATIC_ERROR("CNetThread::check_on_init, CNetSock init environment failed!");
        return false;
    }
    if (!CNetTimer::Init()) {
        NET_STATIC_ERROR("CNetThread::check_on_init, CNetTimer init failed!");
        CNetSock::UnInit();
        return false;
    }
    if (!openPool(0, threads)) {
        CNetTimer::Destory();
        CNetSock::UnInit();
        return false;
    }
    s_public_references = 1;
    CMediaRecvManager::Init(CSystemInfo::GetCpuNum(), s_recv_settings);
    return true;
}

void CNetThread::check_on_destroy() {
    if (s_pools != 1 || s_public_references != 1) return;
    CMediaRecvManager::Destroy();
    CNetTimer::Destory();
    CNetSock::UnInit();
    closePool(0);
    s_public_references = 0;
    CFileThread::DestroyFileThread();
    CTsMemory::DestroyMemPool();
}

int CNetThread::CreateThreadPool(unsigned threads, bool useAio) {
    Infra::CGuard guard(s_mutex);
    if (!check_on_init(threads, useAio)) return -1;
    ++s_public_references;
    s_settings = {};
    return 0;
}

int CNetThread::DestroyThreadPool() {
    Infra::CGuard guard(s_mutex);
    if (s_pools == 0) {
        NET_STATIC_ERROR("The private pool %d not exist! Can't close it!", 0);
        return -1;
    }
    if (s_public_references > 1) --s_public_references;
    check_on_destroy();
    return 0;
}

int CNetThread::CreatePrivatePool(unsigned threads, bool useAio) {
    Infra::CGuard guard(s_mutex);
    if (!check_on_init(threads, useAio)) return -1;
    int index = 1;
    while (index < kMaxPools && s_slots[index].pool) ++index;
    if (index == kMaxPools) {
        NET_STATIC_ERROR("No more private pool can be created!");
        return -1;
    }
    if (!openPool(index, threads)) {
        check_on_destroy();
        return -1;
    }
    s_settings = {};
    return index;
}

int CNetThread::DestroyPrivatePool(int index) {
    if (index < 1 || index >= kMaxPools) return -1;
    Infra::CGuard guard(s_mutex);
    if (!s_slots[index].pool) {
        NET_STATIC_ERROR("The private pool %d not exist! Can't close it!", index);
        return -1;
    }
    closePool(index);
    check_on_destroy();
    return 0;
}

int CNetThread::SetThreadPriority(int priority, int policy, int stackSize) {
    if (!checkSettings(__func__, priority, policy)) return -1;
    Infra::CGuard guard(s_mutex);
    s_settings = {priority, policy, stackSize};
    return 0;
}

int CNetThread::SetRecvThreadPriority(int priority, int policy, int stackSize) {
    if (!checkSettings(__func__, 64, policy)) return -1;  // any priority will do
    Infra::CGuard guard(s_mutex);
    s_recv_settings = {priority, policy, stackSize};
    return 0;
}

void CNetThread::SetRcvPriority(int level) {
    constexpr int slots[] = {10, 20, 25, 30};
    CMediaRecvManager::SetTimerSlot(level >= 0 && level <= 3 ? slots[level] : 20);
}

void CNetThread::push_event(int pool, SEvent* chain) {
    if (CPoolUse use(pool); use) {
        use->queue.Push(chain);
        return;
    }
    while (SEvent* event = chain) {
        chain = event->next;
        sm_reclaim_pool.Push(event);
    }
}

int CreateThreadPool(unsigned threads, int useAio) {
    return CNetThread::CreateThreadPool(threads, useAio != 0);
}
int DestroyThreadPool() {
    return CNetThread::DestroyThreadPool();
}
int SetRecvThreadPriority(int priority, int policy, int stackSize) {
    return CNetThread::SetRecvThreadPriority(priority, policy, stackSize);
}

}  // namespace Norvale::NetFramework
