#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <optional>

#include "storage/messages/Message.h"
#include "tests/support/StorageServer.h"

// What a server of the test cluster does to a request instead of answering it well.
struct Fault {
    enum Kind {
        kRefuse,     // answers with the error `code`
        kLate,       // answers well, after `delay`
        kSilent,     // never answers
        kTwice,      // answers well, then again
        kCut,        // closes the connection
        kUnheard,    // closes it before the request has any effect
        kHalf,       // sends half of the answer, then closes
        kOtherClass  // answers with a response of another command's class
    };
    Kind kind = kRefuse;
    int code = 0;
    std::chrono::milliseconds delay{0};
};

// One server of the test cluster: answers requests by the handlers of its class, writes them down,
// and can be told to misbehave, to go away and to come back.
class ClusterServer {
  public:
    virtual ~ClusterServer() = default;

    uint16_t port() const { return m_port.number; }

    // The next `times` requests of a command meet the fault; all of them with -1.
    void fail(uint16_t cmd, Fault fault, int times = -1);
    void refuse(uint16_t cmd, int code, int times = -1) {
        fail(cmd, {Fault::kRefuse, code}, times);
    }
    void behave();  // forgets all faults

    void stop();   // refuses connections, cuts those it has
    void start();  // on the same port, with all it knew
    bool isRunning() const { return m_isRunning; }
    void cut();  // the links only

    int count(uint16_t cmd) const;           // requests that came
    std::vector<uint16_t> commands() const;  // in order, without heartbeats

    // Keeps what is asked from now on, with its bytes and without heartbeats.
    using Records = std::vector<std::pair<uint16_t, std::string>>;
    void record();
    Records takeRecords();

  protected:
    ClusterServer() : m_server(std::make_unique<StorageServer>(m_port.number)) {}

    // Derived classes register their handlers in the constructor and call stop() in the
    // destructor, as requests come at any time. A handler runs with m_mutex held.
    template <class Request, class Response>
    void on(std::function<void(const Request&, Response&)> handler) {
        addHandler(
            Request().getPktCmd(),
            [handler](const Norvale::ZELK::PacketPtr& request, std::optional<int> error) {
                auto* response = new Response(request->getSequence());
                Norvale::ZELK::PacketPtr owned(response);
                if constexpr (requires { response->setErrorType(0); })
                    if (error) response->setErrorType(*error);
                if (!error) handler(static_cast<const Request&>(*request), *response);
                return owned;
            },
            [] { return Norvale::ZELK::PacketPtr(new Request); });
    }
    template <class Notify>
    void onNotify(std::function<void(const Notify&)> handler) {
        addHandler(
            Notify().getPktCmd(),
            [handler](const Norvale::ZELK::PacketPtr& notify, std::optional<int>) {
                handler(static_cast<const Notify&>(*notify));
                return Norvale::ZELK::PacketPtr();
            },
            [] { return Norvale::ZELK::PacketPtr(new Notify); });
    }

    mutable std::mutex m_mutex;  // guards what the derived class knows, and all below

  private:
    using Packet = Norvale::ZELK::PacketPtr;
    struct Handler {
        std::function<Packet(const Packet&, std::optional<int> error)> answer;
        std::function<Packet()> makeRequest;
    };
    struct Ordered {
        Fault fault;
        int times;
    };

    void addHandler(uint16_t cmd, decltype(Handler::answer) answer,
                    decltype(Handler::makeRequest) makeRequest);
    void serve(uint16_t cmd, const Handler& handler);
    void handle(StorageServer& server, const StorageServer::Request& request,
                const Handler& handler);
    std::optional<Fault> takeFault(uint16_t cmd);

    std::map<uint16_t, Handler> m_handlers;
    std::map<uint16_t, Ordered> m_faults;
    std::vector<uint16_t> m_commands;
    std::optional<Records> m_records;
    const ReservedPort m_port;  // also while the server is away
    std::unique_ptr<StorageServer> m_server;
    std::atomic<bool> m_isRunning{true};
};
