#include "platform/kbl/TcpSocket.h"

#include <arpa/inet.h>
#include <linux/sockios.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <memory>

namespace kbl {
namespace {

using std::chrono::milliseconds;

constexpr int kSendStallMs = 30'000;
constexpr milliseconds kDrainStall{2'000};

int pollOne(int descriptor, short events, int timeoutMs) {
    pollfd entry{descriptor, events, 0};
    int count;
    do count = poll(&entry, 1, timeoutMs);
    while (count < 0 && errno == EINTR);
    return count;
}

bool connectWithin(int descriptor, const addrinfo& target, milliseconds time) {
    if (connect(descriptor, target.ai_addr, target.ai_addrlen) == 0) return true;
    if (errno != EINPROGRESS || pollOne(descriptor, POLLOUT, static_cast<int>(time.count())) != 1)
        return false;
    int error = 0;
    socklen_t size = sizeof error;
    return getsockopt(descriptor, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0;
}

}  // namespace

TcpSocket::~TcpSocket() {
    if (m_descriptor >= 0) close(m_descriptor);
}

bool TcpSocket::connect(const std::string& host, int port, milliseconds timeout) {
    Clock::time_point end = Clock::now() + timeout;
    addrinfo hints{};
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    if (getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &found) != 0) return false;
    std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> targets(found, freeaddrinfo);

    for (const addrinfo* target = found; target; target = target->ai_next) {
        auto left = std::chrono::ceil<milliseconds>(end - Clock::now());
        if (left.count() <= 0) return false;
        int descriptor = socket(target->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
        if (descriptor < 0) continue;
        if (!connectWithin(descriptor, *target, left)) {
            close(descriptor);
            continue;
        }
        int on = 1;
        setsockopt(descriptor, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        char address[NI_MAXHOST] = "";
        getnameinfo(target->ai_addr, target->ai_addrlen, address, sizeof address, nullptr, 0,
                    NI_NUMERICHOST);
        m_peerAddress = address;
        m_peerPort = port;
        m_descriptor = descriptor;
        return true;
    }
    return false;
}

bool TcpSocket::send(const char* data, size_t length) {
    std::lock_guard guard(m_sendLock);
    while (length > 0) {
        ssize_t taken = ::send(m_descriptor, data, length, MSG_NOSIGNAL);
        if (taken >= 0) {
            data += taken;
            length -= static_cast<size_t>(taken);
        } else if (errno == EAGAIN) {
            if (pollOne(m_descriptor, POLLOUT, kSendStallMs) != 1) return false;
        } else if (errno != EINTR) {
            return false;
        }
    }
    return true;
}

ssize_t TcpSocket::receive(char* buffer, size_t size) {
    ssize_t count;
    do count = recv(m_descriptor, buffer, size, 0);
    while (count < 0 && errno == EINTR);
    return count;
}

void TcpSocket::finish() {
    shutdown(m_descriptor, SHUT_WR);
}

// Closing a descriptor with unread bytes resets the link, which can destroy sent bytes
// on their way. So the peer's answers are read away until it ends the link too.
bool TcpSocket::drained() {
    int unsent = 0;
    if (ioctl(m_descriptor, SIOCOUTQ, &unsent) != 0) return true;
    if (unsent < m_unsent) {
        m_unsent = unsent;
        m_giveUp = Clock::now() + kDrainStall;
    }
    char ignored[16384];
    for (int reads = 0; reads < 64; ++reads) {
        ssize_t count = receive(ignored, sizeof ignored);
        if (count == 0 && unsent == 0) return true;
        if (count < 0 && errno != EAGAIN) return true;
        if (count <= 0) break;
    }
    return Clock::now() >= m_giveUp;
}

}  // namespace kbl
