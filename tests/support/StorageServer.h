#pragma once

#include <poll.h>
#include <sys/syscall.h>

#include <chrono>
#include <condition_variable>
#include <cstring>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "tests/support/Loopback.h"

// A packet as it travels, made and read without the code under test.
struct StoragePacket {
    uint8_t type = 0x20;  // 0x10 request, 0x20 response, 0x30 notify
    uint16_t cmd = 0;
    uint32_t seq = 0;
    std::string body;

    std::string bytes(const char* magic = "NVCS") const {
        std::string result{1, static_cast<char>(type)};
        auto put = [&result](uint32_t value, int size) {
            for (; size > 0; --size, value >>= 8) result += static_cast<char>(value);
        };
        put(cmd, 2);
        put(seq, 4);
        put(static_cast<uint32_t>(body.size()), 4);
        return result + magic + body;
    }
};

// A storage server that does what a test says. A request is answered by the script of its
// command; one without a script waits for the test, which takes it and answers when it likes, in
// any order, or never.
//
//     StorageServer server;
//     server.on(21006, [](auto& request) { request.answer("body"); });
//     auto first = server.take(), second = server.take();
//     second.answer("b");
//     first.link->cut();
class StorageServer {
  public:
    // One client's connection.
    class Link {
      public:
        explicit Link(Fd fd) : m_fd(std::move(fd)) {}

        void send(const StoragePacket& packet) { sendBytes(packet.bytes()); }
        void sendBytes(std::string_view bytes) {
            std::lock_guard lock(m_sending);
            while (!bytes.empty()) {
                ssize_t sent = ::send(m_fd.get(), bytes.data(), bytes.size(), MSG_NOSIGNAL);
                if (sent <= 0) return;  // the client has gone
                bytes.remove_prefix(sent);
            }
        }
        void cut() { ::shutdown(m_fd.get(), SHUT_RDWR); }
        void reset() {  // the client gets an error, not an end
            sockaddr none{};
            none.sa_family = AF_UNSPEC;
            // Not through connect(), which the thread sanitizer takes for a new descriptor.
            ::syscall(SYS_connect, m_fd.get(), &none, sizeof none);
        }

      private:
        friend StorageServer;

        // Up to `size` bytes; fewer when the connection ends.
        std::string receive(size_t size) {
            std::string data(size, 0);
            size_t have = 0;
            while (have < size) {
                // Waiting outside of recv lets reset() work.
                pollfd readable{m_fd.get(), POLLIN, 0};
                ::poll(&readable, 1, -1);
                ssize_t more = ::recv(m_fd.get(), data.data() + have, size - have, MSG_DONTWAIT);
                if (more <= 0) break;
                have += more;
            }
            data.resize(have);
            return data;
        }

        Fd m_fd;
        std::mutex m_sending;
    };

    struct Request : StoragePacket {
        std::shared_ptr<Link> link;

        StoragePacket response(std::string text) const { return {0x20, cmd, seq, std::move(text)}; }
        void answer(std::string text = "") const { link->send(response(std::move(text))); }
        void answerWithWrongMagic() const { link->sendBytes(response("").bytes("NVCX")); }
        void answerHalf(std::string text) const {
            std::string whole = response(std::move(text)).bytes();
            link->sendBytes(std::string_view(whole).substr(0, whole.size() / 2));
        }
    };
    using Script = std::function<void(const Request&)>;

    explicit StorageServer(uint16_t port = 0)
        : m_listener(port), m_acceptor([this] { acceptLinks(); }) {}
    ~StorageServer() {
        ::shutdown(m_listener.fd(), SHUT_RDWR);
        m_acceptor.join();
        cutAll();
        for (;;) {  // a script that still runs may start more
            std::vector<std::thread> threads;
            {
                std::lock_guard lock(m_mutex);
                threads.swap(m_threads);
            }
            if (threads.empty()) return;
            for (std::thread& thread : threads) thread.join();
        }
    }

    uint16_t port() const { return m_listener.port(); }

    // Runs on the link's thread, one request after the other.
    void on(uint16_t cmd, Script script) {
        std::lock_guard lock(m_mutex);
        m_scripts[cmd] = std::make_shared<Script>(std::move(script));
    }
    // Answers after a while; the requests that come meanwhile do not wait for it.
    void answerLater(const Request& request, std::chrono::milliseconds delay, std::string text) {
        std::lock_guard lock(m_mutex);
        m_threads.emplace_back([=] {
            std::this_thread::sleep_for(delay);
            request.answer(text);
        });
    }

    // The oldest request that no script has answered; waits for one.
    Request take() { return takeFrom(m_requests, "no request came"); }
    // The oldest new connection; waits for one.
    std::shared_ptr<Link> takeLink() { return takeFrom(m_newLinks, "no client came"); }

    void cutAll() {
        std::lock_guard lock(m_mutex);
        for (auto& link : m_links)
            if (auto open = link.lock()) open->cut();
    }

  private:
    template <typename T>
    T takeFrom(std::deque<T>& queue, const char* nothing) {
        std::unique_lock lock(m_mutex);
        if (!m_came.wait_for(lock, std::chrono::minutes(1), [&] { return !queue.empty(); }))
            throw std::runtime_error(nothing);
        T result = std::move(queue.front());
        queue.pop_front();
        return result;
    }

    void acceptLinks() {
        while (Fd fd = m_listener.accept()) {
            auto link = std::make_shared<Link>(std::move(fd));
            std::lock_guard lock(m_mutex);
            m_links.push_back(link);
            m_newLinks.push_back(link);
            m_threads.emplace_back([this, link] { serve(link); });
            m_came.notify_all();
        }
    }

    void serve(const std::shared_ptr<Link>& link) {
        for (;;) {
            std::string header = link->receive(16);
            if (header.size() < 16 || header.substr(12) != "NVCS") break;
            Request request;
            uint32_t length;
            request.type = header[1];
            memcpy(&request.cmd, &header[2], 2);
            memcpy(&request.seq, &header[4], 4);
            memcpy(&length, &header[8], 4);
            request.body = link->receive(length & 0x3FFFFF);
            request.link = link;
            handle(std::move(request));
        }
        link->cut();
        std::lock_guard lock(m_mutex);
        std::erase(m_newLinks, link);  // else its descriptor stays open
    }

    void handle(Request request) {
        std::unique_lock lock(m_mutex);
        auto found = m_scripts.find(request.cmd);
        if (found == m_scripts.end()) {
            m_requests.push_back(std::move(request));
            m_came.notify_all();
            return;
        }
        std::shared_ptr<Script> script = found->second;
        lock.unlock();
        (*script)(request);
    }

    TcpListener m_listener;
    std::mutex m_mutex;  // guards all below but m_acceptor
    std::condition_variable m_came;
    std::map<uint16_t, std::shared_ptr<Script>> m_scripts;
    std::deque<Request> m_requests;
    std::deque<std::shared_ptr<Link>> m_newLinks;
    std::vector<std::weak_ptr<Link>> m_links;
    std::vector<std::thread> m_threads;
    std::thread m_acceptor;
};
