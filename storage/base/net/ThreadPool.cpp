#include "storage/base/net/ThreadPool.h"

#include <string>

#include "platform/infra/Assert.h"
#include "storage/base/net/Log.h"
#include "storage/base/net/Message.h"
#include "storage/base/net/NetHandler.h"
#include "storage/base/net/NetSock.h"
#include "storage/base/net/NetThread.h"
#include "storage/base/net/NetTimer.h"
#include "storage/base/net/SockTimer.h"
#include "storage/base/net/TsMemory.h"

namespace Norvale::NetFramework {

CThreadPool::CThreadPool(int index, CIdPool& ids, unsigned threads, const SThreadSettings& settings)
    : index(index), ids(ids) {
    int workers = poll.Init(threads);
    if (workers < 0) {
        NET_ERROR("socket mutiplexer init fail, Please check it!");
        return;
    }
    std::string name = "NetFramework" + std::to_string(index);
    m_running = true;
    for (int i = 0; i < workers && m_running; ++i) {
        m_threads.push_back(std::make_unique<Infra::CThreadLite>(
            Infra::CThreadLite::Proc(&CThreadPool::ThreadProc, this), name.c_str(),
            settings.priority, settings.policy, settings.stackSize));
        m_running = m_threads.back()->createThread();
    }
}

void CThreadPool::Stop() {
    for (auto& thread : m_threads)
        if (!thread->isThreadOver()) thread->cancelThread();
    queue.Stop();
    for (auto& thread : m_threads)
        while (!thread->isThreadOver()) Infra::CThread::sleep(1);
    m_threads.clear();
}

CThreadPool::~CThreadPool() {
    Stop();
    // Handlers that were asked to close still do; all else goes. The sockets belong to the index.
    for (SEvent* next = queue.Rest(); SEvent* event = next;) {
        next = event->next;
        if (CMessage::IsClose(event))
            CMessage::handle_message(*this, event);
        else if (event->key < 0 || event->sock.replaced)
            CNetThread::sm_reclaim_pool.Push(event);
    }
    CSockTimer::instance().DropPool(index);
    CNetTimer::DropPool(index);
}

void CThreadPool::OpenObject(SObjIdx* handler) {
    handler->handler->AddRef();
    handler->key = ids.GetId();
    handlers.Insert(handler);
}

void CThreadPool::CloseObject(long id) {
    auto* closed = static_cast<SObjIdx*>(handlers.Delete(id));
    if (!closed) return;
    ids.ReleaseId(id);
    closed->handler->DecRef();
}

CNetHandler* CThreadPool::FindObject(long id) {
    auto* found = static_cast<SObjIdx*>(handlers.Search(id));
    return found ? found->handler : nullptr;
}

void CThreadPool::ThreadProc(Infra::CThreadLite& thread) {
    CTsMemory::CreateMemPool();
    while (thread.looping())
        if (SEvent* event = queue.Pop()) dispatch(event);
}

void CThreadPool::dispatch(SEvent* event) {
    if (event->key >= 0) {
        CNetSock::handle_netevent(*this, event);
    } else if (event->key <= kLastTimerId) {
        CNetTimer::handle_timeout(*this, event);
    } else if (event->key == kMessageCode) {
        CMessage::handle_message(*this, event);
    } else {
        NET_ERROR("Exist unexpected event, Please check it!");
        CNetThread::sm_reclaim_pool.Push(event);
        INFRA_ASSERT(!"unexpected event");
    }
}

}  // namespace Norvale::NetFramework
