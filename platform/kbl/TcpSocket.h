#pragma once

#include <chrono>
#include <cstdint>
#include <mutex>
#include <string>

namespace kbl {

// One TCP client connection, without a thread of its own. Calls may come from several
// threads; the descriptor lives as long as the object.
class TcpSocket {
  public:
    TcpSocket() = default;
    ~TcpSocket();
    TcpSocket(const TcpSocket&) = delete;
    TcpSocket& operator=(const TcpSocket&) = delete;

    // False when no address of the host answered in time.
    bool connect(const std::string& host, int port, std::chrono::milliseconds timeout);
    // Returns when the system has taken all bytes; false when the link is gone or took
    // nothing for a while. Messages of several threads don't mix.
    bool send(const char* data, size_t length);
    // The bytes read, 0 at the end of the stream, -1 with errno; never waits.
    ssize_t receive(char* buffer, size_t size);

    // Ends our direction of the link; what was sent before still goes out.
    void finish();
    // After finish: whether the descriptor may be closed without losing sent bytes. Waits
    // for nothing, and gives up on a peer that takes none for a while.
    bool drained();

    int descriptor() const { return m_descriptor; }
    const std::string& peerAddress() const { return m_peerAddress; }
    int peerPort() const { return m_peerPort; }

  private:
    using Clock = std::chrono::steady_clock;

    int m_descriptor = -1;
    std::string m_peerAddress;
    int m_peerPort = 0;
    std::mutex m_sendLock;

    // What drained() saw last.
    int m_unsent = INT32_MAX;
    Clock::time_point m_giveUp;
};

}  // namespace kbl
