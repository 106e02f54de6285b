#include "storage/base/net/Sock.h"

#include <fcntl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

#include "storage/base/net/Log.h"
#include "storage/base/net/SockAddrStorage.h"

namespace Norvale::NetFramework {

namespace {

using NameCall = int (*)(int, sockaddr*, socklen_t*);

int readAddr(NameCall call, int fd, CSockAddr* out) {
    sockaddr_storage address{};
    socklen_t length = sizeof address;
    if (call(fd, reinterpret_cast<sockaddr*>(&address), &length) != 0 || !out) return -1;
    auto* ipv4 = reinterpret_cast<const sockaddr_in*>(&address);
    if (out->GetType() == SOCKADDR_TYPE_STORAGE)
        return static_cast<CSockAddrStorage*>(out)->SetAddr(ipv4);
    if (out->GetType() == SOCKADDR_TYPE_IPV4 && address.ss_family == AF_INET)
        return static_cast<CSockAddrIPv4*>(out)->SetAddr(*ipv4);
    if (out->GetType() == SOCKADDR_TYPE_IPV6 && address.ss_family == AF_INET6)
        return static_cast<CSockAddrIPv6*>(out)->SetAddr(
            reinterpret_cast<const sockaddr_in6*>(&address));
    return -1;
}

}  // namespace

CSock::~CSock() {
    Close();
}

int CSock::Attach(int fd) {
    if (IsValid()) return -1;
    m_fd = fd;
    return fd >= 1 ? set_block_opt() : 0;
}

int CSock::Detach() {
    int fd = m_fd;
    m_fd = -1;
    return fd;
}

int CSock::Close() {
    if (!IsValid()) return -1;
    return ::close(Detach()) == 0 ? 0 : -1;
}

void CSock::SetBlockOpt(bool block) {
    if (block == m_block) return;
    m_block = block;
    set_block_opt();
}

int CSock::set_block_opt() {
    if (!IsValid()) return 0;
    int flags = ::fcntl(m_fd, F_GETFL);
    int wanted = m_block ? flags & ~O_NONBLOCK : flags | O_NONBLOCK;
    if (flags >= 0 && ::fcntl(m_fd, F_SETFL, wanted) >= 0) return 0;
    NET_ERROR("%s : set socket block failed! %s", __func__, strerror(errno));
    return -1;
}

int CSock::GetRemoteAddr(CSockAddr* out) const {
    return readAddr(::getpeername, m_fd, out);
}

int CSock::GetLocalAddr(CSockAddr* out) const {
    return readAddr(::getsockname, m_fd, out);
}

}  // namespace Norvale::NetFramework
