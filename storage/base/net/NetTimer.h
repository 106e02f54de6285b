#pragma once

namespace Norvale::NetFramework {

class CThreadPool;
struct SEvent;

// The repeating timers of handlers. One thread looks every 5 ms for those that are due and hands
// them to their pools, so that they fire about 3 ms early to 3 ms late.
struct CNetTimer {
    static bool Init();
    static void Destory();  // forgets all timers

    // For CNetHandler, which describes them. Intervals lie between 3 ms and 24 h.
    static long SetTimer(long handlerId, long interval);
    // Without effect on a timer that is just firing: its callback's result decides.
    static void DestroyTimer(long timerId);

    // On a worker: runs the callback of a timer that is due.
    static void handle_timeout(CThreadPool& pool, SEvent* timer);

    static void DropPool(int pool);  // forgets the timers of a pool whose workers have ended
};

}  // namespace Norvale::NetFramework
