#pragma once

#include <memory>
#include <vector>

#include "platform/infra/ThreadLite.h"
#include "storage/base/net/BTree.h"
#include "storage/base/net/EventQueue.h"
#include "storage/base/net/IdPool.h"
#include "storage/base/net/Multiplexer.h"

namespace Norvale::NetFramework {

struct SThreadSettings {
    int priority = Infra::CThread::kPriorityNormal;
    int policy = Infra::CThread::policyNormal;
    int stackSize = 0;
};

// Workers that share one poll set and one queue, with the handlers and sockets they serve.
class CThreadPool {
  public:
    CThreadPool(int index, CIdPool& ids, unsigned threads, const SThreadSettings& settings);
    ~CThreadPool();  // carries out the closes, and frees the sockets and timers, that are left
    CThreadPool(const CThreadPool&) = delete;
    CThreadPool& operator=(const CThreadPool&) = delete;

    bool IsRunning() const { return m_running; }  // false when the pool could not be set up

    void Stop();  // ends the workers

    void OpenObject(SObjIdx* handler);
    void CloseObject(long id);         // may delete the handler
    CNetHandler* FindObject(long id);  // with a reference; null when absent

    const int index;
    CIdPool& ids;
    CBTree handlers{8};
    CBTree sockets{8};
    CMultiplexer poll{sockets};
    CEventQueue queue{poll};

  private:
    void ThreadProc(Infra::CThreadLite& thread);
    void dispatch(SEvent* event);

    std::vector<std::unique_ptr<Infra::CThreadLite>> m_threads;
    bool m_running = false;
};

}  // namespace Norvale::NetFramework
