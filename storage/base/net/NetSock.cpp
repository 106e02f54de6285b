#include "storage/base/net/NetSock.h"

#include <csignal>

#include "storage/base/net/Log.h"
#include "storage/base/net/NetHandler.h"
#include "storage/base/net/NetThread.h"
#include "storage/base/net/Sock.h"
#include "storage/base/net/SockTimer.h"
#include "storage/base/net/ThreadPool.h"

namespace Norvale::NetFramework {

namespace {

bool check_valid(int fd) {
    if (fd < 0) {
        NET_STATIC_ERROR("RegisterSock sock fd error, fd: %d", fd);
        return false;
    }
    if (fd <= 2)
        NET_STATIC_WARN("RegisterSock sock fd specially with standard stream value: %d", fd);
    return true;
}

void register_new_event(CThreadPool& pool, CNetHandler* handler, int fd, unsigned mask, int ms) {
    SEvent* socket = CNetThread::sm_reclaim_pool.Pop();
    socket->lock.enter();
    socket->key = fd;
    socket->handler = handler->GetID();
    socket->sock = {};
    socket->sock.mask = mask;
    pool.sockets.InsertInLock(socket);
    pool.sockets.UnLockForWrite();
    CSockTimer::instance().Set(socket, ms);
    pool.poll.Register(socket);
    handler->AddSock();
    socket->lock.leave();
}

// The record is locked, and unlocked at the end.
void modify_exist_event(CThreadPool& pool, CNetHandler* handler, SEvent* socket, unsigned mask,
                        int ms) {
    SSockState& state = socket->sock;
    bool removed = state.mask & kSockRemoving;
    bool taken = socket->handler != handler->GetID();
    unsigned wanted = (state.mask & ~kSockRemoving) | mask;
    bool changed = wanted != state.mask || taken;
    state.mask = wanted;
    socket->handler = handler->GetID();
    if (removed || taken) handler->AddSock();

    if (state.inFlight) {
        if (removed || taken) {
            state.renewed = true;
            state.pending = 0;
        }
        state.timer.timeout = ms;  // counts after the callback
    } else {
        CSockTimer::instance().Set(socket, ms);
        if (changed) pool.poll.Change(socket);
    }
    socket->lock.leave();
}

// A descriptor that was closed and is used again while a callback of its former handler still
// runs. That may take long, or even wait for the new socket: the new one gets its own record, and
// the old one ends with the callback. The index is locked for writing and the record is locked.
bool replace_removed(CThreadPool& pool, CNetHandler* handler, SEvent* socket) {
    if (!(socket->sock.mask & kSockRemoving) || socket->handler == handler->GetID()) return false;
    pool.sockets.DeleteInLock(socket->key);
    CSockTimer::instance().Delete(socket);
    socket->sock.replaced = true;
    socket->lock.leave();
    return true;
}

// Ends a registration. The index is locked for writing and the record is locked.
void remove_sock(CThreadPool& pool, SEvent* socket) {
    if (!socket->sock.replaced) pool.sockets.DeleteInLock(socket->key);
    pool.sockets.UnLockForWrite();
    CSockTimer::instance().Delete(socket);
    socket->lock.leave();
    CNetThread::sm_reclaim_pool.Push(socket);
}

// Events are gone when the registration has ended or is a new one.
unsigned undelivered(SEvent* socket) {
    Infra::CGuard guard(socket->lock);
    return socket->sock.pending;
}

int deliver(CNetHandler* handler, SEvent* socket, unsigned events) {
    int fd = static_cast<int>(socket->key);
    int result = -1;
    if (events & kInputTimeout) {
        handler->handle_input_timeout(fd);
    } else if (events & kOutputTimeout) {
        handler->handle_output_timeout(fd);
    } else if (events & kFailed) {
        result = handler->handle_exception(fd);
    } else {
        if (events & kReadable) {
            result = handler->handle_input(fd);
            if (events & kWritable) events = undelivered(socket);
        }
        if (events & kWritable) result = handler->handle_output(fd);
    }
    return result;
}

}  // namespace

bool CNetSock::InitEnvironment() {
    ::signal(SIGPIPE, SIG_IGN);
    return CSockTimer::instance().Init();
}

void CNetSock::UnInit() {
    CSockTimer::instance().Destory();
}

int CNetSock::RegisterSock(CNetHandler* handler, CSock& sock, unsigned mask, int timeout) {
    int fd = sock.GetHandle();
    if (!check_valid(fd)) return -1;
    CPoolUse pool(poolOfId(handler->GetID()));
    if (!pool) return -1;
    int ms = timeout > 0 ? timeout / 1000 : 0;
    pool->sockets.LockForWrite();
    auto* socket = static_cast<SEvent*>(pool->sockets.SearchInLock(fd));
    if (!socket || replace_removed(*pool, handler, socket)) {
        register_new_event(*pool, handler, fd, mask, ms);
    } else {
        pool->sockets.UnLockForWrite();
        modify_exist_event(*pool, handler, socket, mask, ms);
    }
    return 0;
}

int CNetSock::UnregisterSock(CNetHandler* handler, CSock& sock, unsigned mask) {
    CPoolUse pool(poolOfId(handler->GetID()));
    if (!pool || !sock.IsValid()) return 0;
    auto* socket = static_cast<SEvent*>(pool->sockets.Search(sock.GetHandle()));
    if (!socket) return 0;
    SSockState& state = socket->sock;
    if (state.mask & mask) {
        state.mask &= ~mask;
        if (!(state.mask & (kSockInput | kSockOutput))) CSockTimer::instance().Delete(socket);
        if (!state.inFlight) pool->poll.Change(socket);
    }
    socket->lock.leave();
    return 0;
}

int CNetSock::RemoveSock(CNetHandler* handler, CSock& sock) {
    CPoolUse pool(poolOfId(handler->GetID()));
    if (!pool || !sock.IsValid()) return 0;
    pool->sockets.LockForWrite();
    auto* socket = static_cast<SEvent*>(pool->sockets.SearchInLock(sock.GetHandle()));
    if (!socket) {
        pool->sockets.UnLockForWrite();
        return 0;
    }
    SSockState& state = socket->sock;
    if (!(state.mask & kSockRemoving)) {
        handler->DecSock();
        pool->poll.Remove(socket);  // now, while the descriptor is still this socket's
    }
    if (!state.inFlight) {
        remove_sock(*pool, socket);
        return 0;
    }
    pool->sockets.UnLockForWrite();
    state.mask = kSockRemoving;
    state.pending = 0;
    socket->lock.leave();
    return 0;
}

void CNetSock::handle_netevent(CThreadPool& pool, SEvent* socket) {
    socket->lock.enter();
    unsigned events = socket->sock.pending;
    long owner = socket->handler;
    socket->lock.leave();

    int result = -1;
    CNetHandler* handler = events ? pool.FindObject(owner) : nullptr;
    if (handler) {
        result = deliver(handler, socket, events);
        handler->DecRef();
    }

    socket->lock.enter();
    SSockState& state = socket->sock;
    if (state.mask & kSockRemoving) {
        // The index comes before a record; the socket may be registered again meanwhile.
        socket->lock.leave();
        pool.sockets.LockForWrite();
        socket->lock.enter();
        if (state.mask & kSockRemoving) {
            remove_sock(pool, socket);
            return;
        }
        pool.sockets.UnLockForWrite();
    }
    // An event that nobody takes would come again at once and for ever: the socket stays silent
    // until it is registered anew.
    bool orphaned = events != 0 && !handler && !state.renewed;
    if (state.renewed || result == 0) result = state.timer.timeout;
    state.inFlight = state.renewed = false;
    state.pending = 0;
    CSockTimer::instance().Set(socket, result);
    if (!orphaned) pool.poll.Change(socket);
    socket->lock.leave();
}

}  // namespace Norvale::NetFramework
