// Calls over a stream beside plain send and recv of the same bytes, against the same server: small
// ones one after the other, and large ones several at a time in either direction.

#include <benchmark/benchmark.h>
#include <netinet/tcp.h>

#include <atomic>
#include <chrono>
#include <cstring>
#include <thread>
#include <vector>

#include "platform/infra/Semaphore.h"
#include "storage/base/net/NetThread.h"
#include "storage/base/net/SockAddr.h"
#include "storage/protocol/transport/ProtoParser.h"
#include "storage/protocol/transport/Stream.h"
#include "tests/support/Loopback.h"

using namespace Norvale;
using namespace Norvale::ZELK;

namespace {

constexpr uint16_t kCommand = 1;
constexpr uint32_t kLarge = 1 << 20;
constexpr int kSocketBuffer = 163840;  // on both clients

// A header with any bytes behind it.
class BulkPacket : public CPacketBase {
  public:
    BulkPacket() = default;
    BulkPacket(uint8_t type, uint32_t seq, uint32_t bodySize) : m_bytes(16 + bodySize) {
        m_header.type = type;
        m_header.cmd = kCommand;
        m_header.seq = seq;
        m_header.bodyLength = bodySize;
        memcpy(m_bytes.data(), &m_header, sizeof m_header);
    }
    bool append(const char* data, unsigned int len) override {
        if (m_bytes.empty()) {
            set_proto_header(data, len);
            m_bytes.reserve(16 + m_header.bodyLength);
        }
        m_bytes.insert(m_bytes.end(), data, data + len);
        return true;
    }
    char* getData() override { return m_bytes.data(); }
    unsigned int getDataLen() override { return static_cast<unsigned>(m_bytes.size()); }
    void printPacket() const override {}

  private:
    std::vector<char> m_bytes;
};
using Packet = TSmartObjectPtr<CPacketBase>;

bool receive(int fd, char* data, size_t size) {
    while (size > 0) {
        ssize_t more = ::recv(fd, data, size, 0);
        if (more <= 0) return false;
        data += more;
        size -= more;
    }
    return true;
}

void sendAll(int fd, const char* data, size_t size) {
    while (size > 0) {
        ssize_t more = ::send(fd, data, size, MSG_NOSIGNAL);
        if (more <= 0) return;
        data += more;
        size -= more;
    }
}

void setNoDelay(int fd) {
    int on = 1;
    ::setsockopt(fd, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
}

// Answers each request with a response of a fixed size. Serves one client.
class Server {
  public:
    explicit Server(uint32_t responseSize)
        : m_thread([this, responseSize] {
              Fd fd = m_listener.accept();
              setNoDelay(fd.get());
              BulkPacket response(kResponse, 0, responseSize);
              std::vector<char> body(kLarge);
              ProtoHeader header;
              while (receive(fd.get(), reinterpret_cast<char*>(&header), sizeof header) &&
                     receive(fd.get(), body.data(), header.bodyLength)) {
                  memcpy(response.getData() + 4, &header.seq, 4);
                  sendAll(fd.get(), response.getData(), response.getDataLen());
              }
          }) {}
    ~Server() { m_thread.join(); }
    uint16_t port() const { return m_listener.port(); }

  private:
    TcpListener m_listener;
    std::thread m_thread;
};

struct Load {
    uint32_t requestSize, responseSize;
    int calls, atATime;
};

double secondsSince(std::chrono::steady_clock::time_point start) {
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// Requests are sent by one thread and responses read by another, when there are several at a time.
double plain(const Load& load) {
    Server server(load.responseSize);
    Fd fd = connectTo(server.port());
    setNoDelay(fd.get());
    for (int option : {SO_SNDBUF, SO_RCVBUF})
        ::setsockopt(fd.get(), SOL_SOCKET, option, &kSocketBuffer, sizeof kSocketBuffer);
    BulkPacket request(kRequest, 0, load.requestSize);
    std::vector<char> response(16 + load.responseSize);
    auto start = std::chrono::steady_clock::now();
    if (load.atATime == 1) {
        for (int i = 0; i < load.calls; ++i) {
            sendAll(fd.get(), request.getData(), request.getDataLen());
            receive(fd.get(), response.data(), response.size());
        }
    } else {
        std::thread sender([&] {
            for (int i = 0; i < load.calls; ++i)
                sendAll(fd.get(), request.getData(), request.getDataLen());
        });
        for (int i = 0; i < load.calls; ++i) receive(fd.get(), response.data(), response.size());
        sender.join();
    }
    return load.calls / secondsSince(start);
}

class Client {
  public:
    explicit Client(const Load& load) : m_load(load), m_server(load.responseSize) {
        m_stream.setConnectOption(2000, true);
        m_stream.setRecvBufSize(kSocketBuffer);
        m_stream.setSendBufSize(kSocketBuffer);
        NetFramework::CSockAddrIPv4 address(INADDR_LOOPBACK, m_server.port());
        if (m_stream.connect({&Client::hear, this}, &address) != 0) abort();
    }
    ~Client() {
        m_stream.close();
        m_closed.pend();
    }

    double run() {
        auto start = std::chrono::steady_clock::now();
        if (m_load.atATime == 1) {
            Packet sent = request(0);
            for (int i = 0; i < m_load.calls; ++i) {
                Packet response;
                m_stream.call(sent, &response, 60000);
            }
        } else {
            for (int i = 0; i < m_load.atATime; ++i) next(request(i));
            m_done.pend();
        }
        return m_load.calls / secondsSince(start);
    }

  private:
    Packet request(uint32_t seq) {
        return Packet(new BulkPacket(kRequest, seq, m_load.requestSize));
    }
    void next(const Packet& sent) {
        if (m_started++ < m_load.calls) m_stream.call(sent, {&Client::respond, this}, 0);
    }
    void respond(Packet sent, Packet) {
        if (++m_answered == m_load.calls) m_done.post();
        next(sent);
    }
    void hear(int event, Packet) {
        if (event == StreamClosed) m_closed.post();
    }

    const Load m_load;
    std::atomic<int> m_started{0}, m_answered{0};
    Infra::CSemaphore m_done, m_closed;
    Server m_server;
    CStream m_stream;
};

void calls(benchmark::State& state, Load load) {
    CProtoParser::setPacketFactory(kResponse, kCommand, [] { return Packet(new BulkPacket); });
    NetFramework::CreateThreadPool(4, 0);
    double plainRate = 0, streamRate = 0;
    for (auto _ : state) {
        plainRate += plain(load);
        streamRate += Client(load).run();
    }
    NetFramework::DestroyThreadPool();
    double bytes = (load.requestSize + load.responseSize + 32) / 1e6 / state.iterations();
    state.counters["plain/s"] = plainRate / state.iterations();
    state.counters["stream/s"] = streamRate / state.iterations();
    state.counters["plain MB/s"] = plainRate * bytes;
    state.counters["stream MB/s"] = streamRate * bytes;
    state.counters["ratio"] = streamRate / plainRate;
}
BENCHMARK_CAPTURE(calls, small, Load{100, 100, 20000, 1})
    ->Iterations(5)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(calls, upload, Load{kLarge, 100, 1000, 8})
    ->Iterations(5)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(calls, download, Load{100, kLarge, 1000, 8})
    ->Iterations(5)
    ->Unit(benchmark::kMillisecond);

}  // namespace
