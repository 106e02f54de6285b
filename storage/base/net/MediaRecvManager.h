#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/infra/ThreadLite.h"
#include "storage/base/net/ThreadPool.h"

namespace Norvale::NetFramework {

class CMediaStreamReceiver;

// Gives its receivers their turns, one after the other, on a thread that runs while there are
// any. A receiver stays until it is closed.
class CMediaRecvHandler {
  public:
    // Worker `index` of `count`, which begin their turns at different times within a slot.
    CMediaRecvHandler(unsigned count, unsigned index, bool writes, const SThreadSettings& settings);
    ~CMediaRecvHandler();  // closes the receivers that are left

    bool PushRecver(CMediaStreamReceiver* receiver);  // false when no thread can be started
    size_t Stat() const;                              // the number of receivers

  private:
    void ThreadProc(Infra::CThreadLite& thread);
    bool beginTurn(std::vector<CMediaStreamReceiver*>& turn);
    int64_t slotGrid() const;

    const unsigned m_count;
    const unsigned m_index;
    const bool m_writes;
    const int64_t m_slot;  // microseconds
    Infra::CThreadLite m_thread;

    mutable std::mutex m_mutex;  // guards the list
    std::vector<CMediaStreamReceiver*> m_receivers;
};

// The workers of the process: for receivers and for writers one per processor each. They come and
// go with the reactor.
class CMediaRecvManager {
  public:
    static void Init(int workers, const SThreadSettings& settings);
    static void Destroy();

    static void SetTimerSlot(int ms);
    static int64_t timeSlot();  // microseconds

    // Puts the receiver with the worker that has the fewest. False when nobody can serve it.
    static bool OpenRecver(CMediaStreamReceiver* receiver, int mode);
};

}  // namespace Norvale::NetFramework
