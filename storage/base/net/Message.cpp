#include "storage/base/net/Message.h"

#include <deque>

#include "storage/base/net/FileThread.h"
#include "storage/base/net/NetHandler.h"
#include "storage/base/net/NetThread.h"

namespace Norvale::NetFramework {

namespace {

constexpr unsigned kCloseMessage = 12;  // when a handler sends it to itself

// Messages for the file threads.
struct IoQueue {
    void Push(SEvent* event) {
        Infra::CGuard guard(lock);
        events.push_back(event);
    }
    SEvent* Pop() {  // null when there is none
        Infra::CGuard guard(lock);
        if (events.empty()) return nullptr;
        SEvent* event = events.front();
        events.pop_front();
        return event;
    }

    Infra::CMutex lock;
    std::deque<SEvent*> events;
};
IoQueue& sm_io_queue = *new IoQueue;

SEvent* get_msg(long from, long to, unsigned message, long param) {
    SEvent* event = CNetThread::sm_reclaim_pool.Pop();
    event->key = kMessageCode;
    event->handler = from;
    event->message = {to, param, message};
    event->next = nullptr;
    return event;
}

void deliver(CNetHandler* receiver, const SEvent& event) {
    receiver->handle_message(event.handler, event.message.number, event.message.param);
}

}  // namespace

void CMessage::Notify(long from, long to, unsigned message, long param, bool io) {
    if (to >= 0) return;
    SEvent* event = get_msg(from, to, message, param);
    if (io) {
        sm_io_queue.Push(event);
        CFileThread::RegisterMsg();
    } else {
        CNetThread::push_event(poolOfId(to), event);
    }
}

bool CMessage::NotifyCloseObj(long handler) {
    CPoolUse pool(poolOfId(handler));
    if (!pool) return false;
    CNetHandler* found = pool->FindObject(handler);
    if (!found) return false;  // it belonged to an earlier pool
    found->DecRef();           // never the last: the index holds one until the close
    pool->queue.PushToHead(get_msg(handler, handler, kCloseMessage, 0));
    return true;
}

bool CMessage::IsClose(const SEvent* event) {
    return event->key == kMessageCode && event->message.number == kCloseMessage &&
           event->handler == event->message.receiver;
}

void CMessage::handle_message(CThreadPool& pool, SEvent* event) {
    long to = event->message.receiver;
    if (CNetHandler* receiver = pool.FindObject(to)) {
        if (IsClose(event))
            pool.CloseObject(to);
        else
            deliver(receiver, *event);
        receiver->DecRef();
    }
    CNetThread::sm_reclaim_pool.Push(event);
}

void CMessage::handle_notify_IO() {
    while (SEvent* event = sm_io_queue.Pop()) {
        CNetHandler* receiver = nullptr;
        if (CPoolUse pool(poolOfId(event->message.receiver)); pool)
            receiver = pool->FindObject(event->message.receiver);
        if (receiver) {
            deliver(receiver, *event);
            receiver->DecRef();
        }
        CNetThread::sm_reclaim_pool.Push(event);
    }
}

}  // namespace Norvale::NetFramework
