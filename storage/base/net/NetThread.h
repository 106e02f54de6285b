#pragma once

#include "storage/base/net/ReclaimPool.h"
#include "storage/base/net/ThreadPool.h"

namespace Norvale::NetFramework {

// The thread pools of the process: slot 0 is the public one, shared and counted, slots 1 to 63
// are private. The reactor starts with the first pool and ends with the last. Results: 0 or -1
// unless said otherwise.
class CNetThread {
  public:
    static constexpr int kMaxPools = 64;

    // A reference to the public pool; `threads` counts when this call starts the reactor. The
    // pool has at least one worker per processor.
    static int CreateThreadPool(unsigned threads, bool useAio);
    static int DestroyThreadPool();

    static int CreatePrivatePool(unsigned threads, bool useAio);  // the pool's index, or -1
    static int DestroyPrivatePool(int index);

    // For the workers of the next pool created, and for the media receiver's threads, which
    // start with the reactor. Priority 1, 64 or 127; policy 0 or 1.
    static int SetThreadPriority(int priority, int policy, int stackSize);
    static int SetRecvThreadPriority(int priority, int policy, int stackSize);
    static void SetRcvPriority(int level);  // 0 to 3: how long a media receiver's turn is

    // Hands a chain of events to a pool; without the pool they are recycled. Not for sockets.
    static void push_event(int pool, SEvent* chain);

    static CReclaimPool& sm_reclaim_pool;

  private:
    static bool check_on_init(unsigned threads, bool useAio);
    static bool start(unsigned threads);
    static void check_on_destroy();
};

// Keeps a pool alive while it is used from outside its own workers. Its destruction waits for
// all uses to end, so none may call a handler.
class CPoolUse {
  public:
    explicit CPoolUse(int index);
    ~CPoolUse();
    CPoolUse(const CPoolUse&) = delete;
    CPoolUse& operator=(const CPoolUse&) = delete;

    explicit operator bool() const { return m_pool; }  // false when there is no such pool
    CThreadPool* operator->() const { return m_pool; }
    CThreadPool& operator*() const { return *m_pool; }

  private:
    static constexpr int kNoIndex = -1;

    const int m_index;
    CThreadPool* m_pool = nullptr;
};

int CreateThreadPool(unsigned threads, int useAio);
int DestroyThreadPool();
int SetRecvThreadPriority(int priority, int policy, int stackSize);

}  // namespace Norvale::NetFramework
