// An echo server on the reactor beside one on a bare epoll loop, with the same client: round
// trips of 64 bytes with one message under way on each socket.

#include <benchmark/benchmark.h>
#include <sys/epoll.h>
#include <sys/socket.h>

#include <chrono>
#include <memory>
#include <thread>
#include <vector>

#include "storage/base/net/NetHandler.h"
#include "storage/base/net/NetThread.h"
#include "storage/base/net/SockStream.h"
#include "tests/support/Loopback.h"

using namespace Norvale::NetFramework;

namespace {

constexpr int kMessage = 64;

class PollLoop {
  public:
    void add(int fd) {
        epoll_event event{};
        event.events = EPOLLIN;
        event.data.fd = fd;
        ::epoll_ctl(m_epoll.get(), EPOLL_CTL_ADD, fd, &event);
    }
    template <typename Handle>
    void turn(Handle handle) {
        epoll_event ready[256];
        int count = ::epoll_wait(m_epoll.get(), ready, 256, -1);
        for (int i = 0; i < count; ++i) handle(ready[i].data.fd);
    }

  private:
    Fd m_epoll{::epoll_create1(0)};
};

class PlainServer {
  public:
    explicit PlainServer(std::vector<Fd> sockets) : m_sockets(std::move(sockets)) {
        for (Fd& fd : m_sockets) m_loop.add(fd.get());
        m_thread = std::thread([this] {
            for (bool open = true; open;)
                m_loop.turn([&](int fd) {
                    char data[kMessage];
                    ssize_t size = ::recv(fd, data, sizeof data, 0);
                    if (size > 0)
                        ::send(fd, data, size, 0);
                    else
                        open = false;
                });
        });
    }
    ~PlainServer() {
        ::shutdown(m_sockets[0].get(), SHUT_RDWR);
        m_thread.join();
    }

  private:
    std::vector<Fd> m_sockets;
    PollLoop m_loop;
    std::thread m_thread;
};

class ReactorServer {
  public:
    explicit ReactorServer(std::vector<Fd> sockets) {
        for (Fd& fd : sockets) m_echoes.push_back(new Echo(fd.release()));
    }
    ~ReactorServer() {
        for (Echo* echo : m_echoes) echo->end();
    }

  private:
    class Echo : public CNetHandler {
      public:
        explicit Echo(int fd) {
            m_sock.Attach(fd);
            RegisterSock(m_sock, kSockInput, 0);
        }
        int handle_input(int) override {
            char data[kMessage];
            int size = m_sock.Recv(data, sizeof data);
            if (size > 0) m_sock.Send(data, size);
            return 0;
        }
        int handle_close(CNetHandler*) override { return delete this, 0; }
        void end() {
            RemoveSock(m_sock);
            Close();
        }

      private:
        CSockStream m_sock;
    };
    std::vector<Echo*> m_echoes;
};

template <typename Server>
double roundTripsPerSecond(int sockets) {
    TcpListener listener;
    std::vector<Fd> clients, servers;
    PollLoop loop;
    for (int i = 0; i < sockets; ++i) {
        clients.push_back(connectTo(listener.port()));
        servers.push_back(listener.accept());
        loop.add(clients.back().get());
    }
    Server server(std::move(servers));
    char data[kMessage] = {};
    for (Fd& fd : clients) ::send(fd.get(), data, sizeof data, 0);
    auto run = [&](int trips) {
        while (trips > 0)
            loop.turn([&](int fd) {
                ::recv(fd, data, sizeof data, 0);
                ::send(fd, data, sizeof data, 0);
                --trips;
            });
    };
    constexpr int kTrips = 50000;
    run(kTrips / 10);
    auto start = std::chrono::steady_clock::now();
    run(kTrips);
    return kTrips / std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void roundTrips(benchmark::State& state) {
    CreateThreadPool(4, 0);
    double plain = 0, reactor = 0;
    for (auto _ : state) {
        plain += roundTripsPerSecond<PlainServer>(state.range(0));
        reactor += roundTripsPerSecond<ReactorServer>(state.range(0));
    }
    DestroyThreadPool();
    state.counters["plain/s"] = plain / state.iterations();
    state.counters["reactor/s"] = reactor / state.iterations();
    state.counters["ratio"] = reactor / plain;
}
BENCHMARK(roundTrips)->Arg(1)->Arg(100)->Arg(1000)->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace
