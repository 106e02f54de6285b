#include "storage/base/net/Multiplexer.h"

#include <fcntl.h>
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
    for (int fd : {m_epoll_fd, m_pipe[0], m_pipe[1]})
        if (fd >= 0) ::close(fd);
}

int CMultiplexer::Init(unsigned threads) {
    m_epoll_fd = ::epoll_create1(EPOLL_CLOEXEC);
    if (m_epoll_fd < 0) {
        NET_ERROR("epoll_create failed, %s", strerror(errno));
        return -1;
    }
    if (::pipe2(m_pipe, O_NONBLOCK | O_CLOEXEC) != 0) {
        NET_ERROR("CreatePipe failed!");
        return -1;
    }
    epoll_event event{};
    event.events = EPOLLIN | EPOLLPRI;
    event.data.u64 = m_pipe[0];
    if (::epoll_ctl(m_epoll_fd, EPOLL_CTL_ADD, m_pipe[0], &event) != 0) {
        NET_ERROR("epoll_ctl EPOLL_CTL_ADD failed! %s.  m_epoll_fd=%d , fd=%ld.", strerror(errno),
                  m_epoll_fd, static_cast<long>(m_pipe[0]));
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
        if (!socket) {
            if (descriptor == static_cast<uint32_t>(m_pipe[0])) drain();
            continue;
        }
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
    [[maybe_unused]] ssize_t written = ::write(m_pipe[1], "M", 1);  // a full pipe wakes as well
}

void CMultiplexer::drain() {
    char bytes[64];
    [[maybe_unused]] ssize_t read = ::read(m_pipe[0], bytes, sizeof bytes);
    if (m_stopped) Wake();  // for the others
}

void CMultiplexer::Stop() {
    m_stopped = true;
    Wake();
}

}  // namespace Norvale::NetFramework
