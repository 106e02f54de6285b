#include "platform/kbl/NetEngine.h"

#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <map>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "platform/kbl/TcpSocket.h"

namespace kbl {
namespace {

constexpr int kDrainTickMs = 20;
constexpr size_t kReceiveSize = 65536;
constexpr int kLastReads = 64;  // of a peer that goes on sending to a closed socket

std::atomic<DSocketId> nextId{1};

struct Connection {
    explicit Connection(DRef<DSocketHandler> owner) : handler(std::move(owner)) {}

    DRef<DSocketHandler> handler;
    TcpSocket link;
    bool connected = false;  // guarded by the engine's lock
};
using ConnectionRef = std::shared_ptr<Connection>;

}  // namespace

// The table holds every socket until it is closed. Only the I/O thread calls handlers.
// Neither that nor dropping a handler's last reference happens under the lock.
class DNetEngine::Impl : public std::enable_shared_from_this<Impl> {
  public:
    ~Impl() {
        if (m_epoll >= 0) ::close(m_epoll);
        if (m_wake >= 0) ::close(m_wake);
    }

    int start(int maxSockets) {
        std::lock_guard guard(m_lock);
        if (m_thread.joinable()) return 0;
        if (!prepareEpoll()) return -1;
        m_maxSockets = static_cast<size_t>(std::max(maxSockets, 1));
        m_stopping = false;
        try {
            m_thread = std::thread([self = shared_from_this()] { self->run(); });
        } catch (const std::system_error&) {
            m_stopping = true;
            return -1;
        }
        return 0;
    }

    void stop() {
        std::map<DSocketId, ConnectionRef> sockets;
        std::thread thread;
        {
            std::lock_guard guard(m_lock);
            m_stopping = true;
            sockets.swap(m_sockets);
            for (const auto& [id, connection] : sockets)
                if (connection->connected) m_closing.emplace_back(id, connection);
            thread.swap(m_thread);
        }
        sockets.clear();
        if (!thread.joinable()) return;
        wake();
        // A handler that goes with its last socket may be the one that owns the engine.
        if (thread.get_id() == std::this_thread::get_id())
            thread.detach();
        else
            thread.join();
    }

    DSocketId create(DRef<DSocketHandler> handler) {
        std::lock_guard guard(m_lock);
        if (m_stopping || m_sockets.size() >= m_maxSockets) return kNoSocket;
        DSocketId id = nextId++;
        m_sockets.emplace(id, std::make_shared<Connection>(std::move(handler)));
        return id;
    }

    int connect(DSocketId id, const char* address, int port, int timeoutMs) {
        ConnectionRef connection = find(id);
        if (!connection) return -1;
        bool linked = connection->link.connect(address, port, std::chrono::milliseconds(timeoutMs));

        std::lock_guard guard(m_lock);
        auto place = m_sockets.find(id);
        if (place == m_sockets.end()) return -1;  // closed meanwhile
        if (linked) {
            epoll_event event{};
            event.events = EPOLLIN;
            event.data.u64 = static_cast<uint64_t>(id);
            linked = epoll_ctl(m_epoll, EPOLL_CTL_ADD, connection->link.descriptor(), &event) == 0;
        }
        if (!linked) m_sockets.erase(place);
        connection->connected = linked;
        return linked ? 0 : -1;
    }

    int send(DSocketId id, const void* data, int length) {
        ConnectionRef connection = find(id, true);
        if (!connection || length < 0) return -1;
        bool sent = connection->link.send(static_cast<const char*>(data), length);
        return sent ? 0 : -1;
    }

    int finishSending(DSocketId id) {
        ConnectionRef connection = find(id, true);
        if (!connection) return -1;
        connection->link.finish();
        return 0;
    }

    int close(DSocketId id) {
        ConnectionRef connection = find(id);
        if (!connection) return -1;
        {
            std::lock_guard guard(m_lock);
            if (m_sockets.erase(id) == 0) return -1;
            if (connection->connected) m_closing.emplace_back(id, connection);
        }
        wake();
        return 0;
    }

  private:
    bool prepareEpoll() {
        if (m_epoll >= 0) return true;
        if (m_wake < 0) m_wake = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
        int epoll = epoll_create1(EPOLL_CLOEXEC);
        epoll_event event{};  // its number 0 is no socket's
        event.events = EPOLLIN;
        if (epoll_ctl(epoll, EPOLL_CTL_ADD, m_wake, &event) == 0) {
            m_epoll = epoll;
        } else if (epoll >= 0) {
            ::close(epoll);
        }
        return m_epoll >= 0;
    }

    void wake() { eventfd_write(m_wake, 1); }

    ConnectionRef find(DSocketId id, bool connected = false) {
        std::lock_guard guard(m_lock);
        auto place = m_sockets.find(id);
        if (place == m_sockets.end() || (connected && !place->second->connected)) return nullptr;
        return place->second;
    }

    void run() {
        for (;;) {
            epoll_event events[64];
            int count = epoll_wait(m_epoll, events, 64, m_draining.empty() ? -1 : kDrainTickMs);
            for (int i = 0; i < count; ++i) {
                if (events[i].data.u64 == 0) {
                    eventfd_t ignored;
                    eventfd_read(m_wake, &ignored);
                } else {
                    receive(static_cast<DSocketId>(events[i].data.u64));
                }
            }
            bool stopping = closeRequested();
            std::erase_if(m_draining, [](auto& connection) { return connection->link.drained(); });
            if (stopping && m_draining.empty()) return;
        }
    }

    void receive(DSocketId id) {
        ConnectionRef connection = find(id);
        if (!connection) return;
        ssize_t count = handOut(id, *connection);
        if (int error = count < 0 ? errno : 0; count <= 0 && error != EAGAIN) {
            {
                std::lock_guard guard(m_lock);
                if (m_sockets.erase(id) == 0) return;  // a caller closed it at this moment
            }
            end(id, connection, error);
        }
    }

    // Gives the handler what one read brings; returns as TcpSocket::receive does.
    ssize_t handOut(DSocketId id, Connection& connection) {
        TcpSocket& link = connection.link;
        ssize_t count = link.receive(m_buffer.data(), m_buffer.size());
        if (count > 0)
            connection.handler->OnRecv(id, m_buffer.data(), static_cast<int>(count),
                                       link.peerAddress().c_str(), link.peerPort());
        return count;
    }

    // Ends what callers have closed; true once the engine is to stop.
    bool closeRequested() {
        std::vector<std::pair<DSocketId, ConnectionRef>> closing;
        bool stopping;
        {
            std::lock_guard guard(m_lock);
            closing.swap(m_closing);
            stopping = m_stopping;
        }
        for (auto& [id, connection] : closing) {
            for (int reads = 0; reads < kLastReads && handOut(id, *connection) > 0;) ++reads;
            end(id, connection, 0);
        }
        return stopping;
    }

    void end(DSocketId id, const ConnectionRef& connection, int error) {
        epoll_ctl(m_epoll, EPOLL_CTL_DEL, connection->link.descriptor(), nullptr);
        connection->link.finish();
        m_draining.push_back(connection);
        DRef<DSocketHandler> handler = std::exchange(connection->handler, {});
        handler->OnClose(id, error);
    }

    int m_epoll = -1;
    int m_wake = -1;
    // The I/O thread's own.
    std::vector<ConnectionRef> m_draining;
    std::vector<char> m_buffer = std::vector<char>(kReceiveSize);

    std::mutex m_lock;  // guards what follows
    std::map<DSocketId, ConnectionRef> m_sockets;
    std::vector<std::pair<DSocketId, ConnectionRef>> m_closing;  // closed by a caller
    size_t m_maxSockets = 0;
    bool m_stopping = true;
    std::thread m_thread;
};

DNetEngine::DNetEngine() : m_impl(std::make_shared<Impl>()) {}
DNetEngine::~DNetEngine() {
    StopEngine();
}

int DNetEngine::StartEngine(int /*type*/, int maxSockets, int /*threads*/) {
    return m_impl->start(maxSockets);
}
void DNetEngine::StopEngine() {
    m_impl->stop();
}

DSocketId DNetEngine::CreateSocket(DRef<DSocketHandler> handler) {
    return m_impl->create(std::move(handler));
}
int DNetEngine::StartTcpClient(DSocketId socket, const char* address, int port, int timeoutMs) {
    return m_impl->connect(socket, address, port, timeoutMs);
}
int DNetEngine::Send(DSocketId socket, const void* data, int length) {
    return m_impl->send(socket, data, length);
}
int DNetEngine::FinishSending(DSocketId socket) {
    return m_impl->finishSending(socket);
}
int DNetEngine::CloseSocket(DSocketId socket) {
    return m_impl->close(socket);
}

}  // namespace kbl
