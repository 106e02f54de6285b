#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdint>
#include <system_error>

// Plain TCP sockets on 127.0.0.1, for the other side of what is tested.

// A descriptor that is closed with its owner.
class Fd {
  public:
    Fd(int fd = -1) : m_fd(fd) {}
    Fd(Fd&& other) noexcept : m_fd(other.release()) {}
    Fd& operator=(Fd&& other) noexcept {
        reset(other.release());
        return *this;
    }
    ~Fd() { reset(); }

    int get() const { return m_fd; }
    explicit operator bool() const { return m_fd >= 0; }
    int release() {
        int fd = m_fd;
        m_fd = -1;
        return fd;
    }
    void reset(int fd = -1) {
        if (m_fd >= 0) ::close(m_fd);
        m_fd = fd;
    }

  private:
    int m_fd;
};

inline sockaddr_in loopback(uint16_t port) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(port);
    return address;
}

inline Fd connectTo(uint16_t port) {
    Fd fd(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
    sockaddr_in address = loopback(port);
    if (::connect(fd.get(), reinterpret_cast<sockaddr*>(&address), sizeof address) != 0)
        throw std::system_error(errno, std::generic_category(), "connect");
    return fd;
}

// Takes a port of this host: any that is free for 0, which then becomes its number.
inline Fd bindTo(uint16_t& port) {
    Fd fd(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
    int on = 1;
    ::setsockopt(fd.get(), SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    sockaddr_in address = loopback(port);
    socklen_t length = sizeof address;
    auto* raw = reinterpret_cast<sockaddr*>(&address);
    if (::bind(fd.get(), raw, length) != 0 || ::getsockname(fd.get(), raw, &length) != 0)
        throw std::system_error(errno, std::generic_category(), "bind");
    port = ntohs(address.sin_port);
    return fd;
}

// Nobody else gets this port. It refuses connections, but for those to a TcpListener on it.
struct ReservedPort {
    uint16_t number = 0;
    Fd fd = bindTo(number);
};

class TcpListener {
  public:
    explicit TcpListener(uint16_t port = 0) : m_port(port), m_fd(bindTo(m_port)) {
        if (::listen(m_fd.get(), 1024) != 0)
            throw std::system_error(errno, std::generic_category(), "listen");
    }

    uint16_t port() const { return m_port; }
    int fd() const { return m_fd.get(); }
    Fd accept() const { return ::accept4(m_fd.get(), nullptr, nullptr, SOCK_CLOEXEC); }

  private:
    uint16_t m_port;
    Fd m_fd;
};
