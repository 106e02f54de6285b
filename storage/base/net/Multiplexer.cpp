#include "storage/base/net/Multiplexer.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <iterator>

#include "storage/base/net/Log.h"
#include "storage/base/net/SockTimer.h"
#include "storage/base/net/SystemInfo.h"

namespace Norvale::NetFramework {

namespace {

int workersFor(int threads) {
    int processors = CSystemInfo::GetCpuNum();
    if (processors <= 1) return threads;
    if (threads < processors) return processors;
    return (threads + processors - 1) / processors * processors;
}

}  // namespace

CMultiplexer::~CMultiplexer() {
    for (int fd : {m_epoll_fd, m_wake_fd})
        if (fd >= 0) ::close(fd);
}

int CMultiplexer::Init(unsigned threads) {
    m_epoll_fd = ::epoll_create1(EPOLL_CLOEXEC);
    if (m_epoll_fd < 0) {
        NET_ERROR("epoll_create failed, %s", strerror(errno));
        return -1;
    }
    m_wake_fd = ::eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC);
    epoll_event event{};
    event.events = EPOLLIN | EPOLLET;  // each write wakes one worker; it is never read
    event.data.u64 = m_wake_fd;
    if (m_wake_fd < 0 || ::epoll_ctl(m_epoll_fd, EPOLL_CTL_ADD, m_wake_fd, &event) != 0) {
        NET_ERROR("CreatePipe failed!");
        return -1;
    }
    return workersFor(static_cast<int>(threads));
}

int CMultiplexer::arm(int operation, SEvent* socket) {
    epoll_event event{};
    event.events = EPOLLONESHOT;
    if (socket->sock.mask & kSockInput) event.events |= EPOLLIN | EPOLLPRI;
    if (socket->sock.mask & kSockOutput) event.events |= EPOLLOUT;
    socket->sock.ticket = ++m_ticket;
    event.data.u64 = static_cast<uint64_t>(socket->sock.ticket) << 32 | socket->key;
    return ::epoll_ctl(m_epoll_fd, operation, static_cast<int>(socket->key), &event);
}

int CMultiplexer::Register(SEvent* socket) {
    if (arm(EPOLL_CTL_ADD, socket) == 0) return 0;
    NET_ERROR("epoll_ctl EPOLL_CTL_ADD failed! %s.  m_epoll_fd=%d , fd=%ld.", strerror(errno),
              m_epoll_fd, socket->key);
    return -1;
}

int CMultiplexer::Change(SEvent* socket) {
    if (arm(EPOLL_CTL_MOD, socket) == 0 || arm(EPOLL_CTL_ADD, socket) == 0) return 0;
    NET_ERROR("epoll_ctl EPOLL_CTL_MOD failed! %s.  m_epoll_fd=%d, fd=%ld.", strerror(errno),
              m_epoll_fd, socket->key);
    return -1;
}

int CMultiplexer::Remove(SEvent* socket) {
    epoll_event unused{};
    if (::epoll_ctl(m_epoll_fd, EPOLL_CTL_DEL, static_cast<int>(socket->key), &unused) == 0 ||
        errno == ENOENT)  // a time-out has taken it out
        return 0;
    NET_ERROR("epoll_ctl EPOLL_CTL_DEL failed! %s. m_epoll_fd=%d , fd=%ld.", strerror(errno),
              m_epoll_fd, socket->key);
    return -1;
}

SEvent* CMultiplexer::Wait(bool block) {
    epoll_event ready[256];
    int count = ::epoll_wait(m_epoll_fd, ready, std::size(ready), block ? -1 : 0);
    if (count < 0) {
        if (errno != EINTR) NET_ERROR("epoll failed!%d,%s", errno, strerror(errno));
        return nullptr;
    }
    SEvent* first = nullptr;
    SEvent** link = &first;
    for (int i = 0; i < count; ++i) {
        auto descriptor = static_cast<uint32_t>(ready[i].data.u64);
        auto ticket = static_cast<uint32_t>(ready[i].data.u64 >> 32);
        auto* socket = static_cast<SEvent*>(m_sockets.Search(descriptor));
        if (!socket) continue;  // removed, or the call of Wake
        SSockState& state = socket->sock;
        if (state.ticket == ticket && state.inFlight) {
            NET_ERROR(
                "CMultiplexer::Wait, some events has not processed, please check it, fd:%ld, "
                "revents:%d",
                socket->key, static_cast<int>(ready[i].events));
        } else if (state.ticket == ticket) {
            CSockTimer::Cancel(socket);
            unsigned events = ready[i].events;
            if (events & (EPOLLERR | EPOLLHUP)) {
                state.pending = kFailed;
            } else {
                if (events & (EPOLLIN | EPOLLPRI)) state.pending |= kReadable;
                if (events & EPOLLOUT) state.pending |= kWritable;
            }
            state.inFlight = true;
            socket->next = nullptr;
            *link = socket;
            link = &socket->next;
        }
        socket->lock.leave();
    }
    return first;
}

void CMultiplexer::Wake() {
    ::eventfd_write(m_wake_fd, 1);
}

}  // namespace Norvale::NetFramework
