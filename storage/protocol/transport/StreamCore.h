#pragma once

#include <deque>
#include <map>
#include <memory>
#include <mutex>

#include "platform/infra/Semaphore.h"
#include "storage/base/net/SockAddrStorage.h"
#include "storage/protocol/transport/Connection.h"
#include "storage/protocol/transport/Stream.h"

namespace Norvale::ZELK {

enum StreamState {
    StreamStateConnected = 0,  // where a stream without a login runs
    StreamStateLinkError = 2,
    StreamStateClosed = 3,  // no connection: for good after close(), else until the next attempt
    StreamStateInit = 4,
    StreamStateConnecting = 5,
    StreamStateSessionInit = 6,     // the login is under way
    StreamStateSessionRunning = 7,  // where a stream with a login runs
    StreamStateClosing = 8,         // the connection is being closed
};

// What is behind a CStream (see there for the operations). Who keeps what alive:
//
//   CStream --> CStreamCore --> CConnection
//                   ^---------------'  m_self, for the connection's events
//                   ^--- every event, timer pass and call that runs owner's procedures, on its
//                   stack
//
// The connection is deleted when it reports ConnClosed, and with it m_self goes: a core whose
// stream is gone lives exactly until its last connection is closed. The timer service only holds a
// bare pointer; the core leaves it in the final close, or at the latest in its destructor.
//
// Owner's procedures are called with m_mutex released. Afterwards the connection or the state may
// be another; whoever called then stops, since somebody else has taken over (callOwner).
class CStreamCore : public std::enable_shared_from_this<CStreamCore> {
  public:
    using Packet = CStream::Packet;
    using StateProc = CStream::StateProc;
    using LoginProc = CStream::LoginProc;
    using ResponseProc = CStream::ResponseProc;
    using NotifyProc = CStream::NotifyProc;

    ~CStreamCore();

    int setAutoReconnect(int count, const LoginProc& loginReqProc, const LoginProc& loginRspProc);
    int setConnectOption(uint32_t timeoutMs, bool sync);
    int setSendBufSize(uint32_t size);
    int setRecvBufSize(uint32_t size);
    int setNoDelay(bool on);

    int connect(const StateProc& stateProc, const NetFramework::CSockAddr* remote,
                const NetFramework::CSockAddr* local);
    void close();
    void reset();

    int send(const Packet& packet);
    int call(const Packet& packet, const ResponseProc& responseProc, uint32_t timeoutMs,
             bool isMore);
    void flush();
    int call(const Packet& packet, Packet* response, uint32_t timeoutMs);
    int attachNotifyProc(int16_t cmd, const NotifyProc& proc);
    int detachNotifyProc(int16_t cmd);

  private:
    using Lock = std::unique_lock<std::mutex>;

    // Times are counted in slots: passes of the timer service.
    static constexpr uint32_t kSlotMs = 500;
    static constexpr uint32_t kNoTimeout = UINT32_MAX;

    struct CallPktNode {
        Packet packet;
        ResponseProc responseProc;  // empty for a packet that is not answered
        uint32_t totalSlots = kNoTimeout;
        uint32_t remainingSlots = kNoTimeout;
    };
    // A synchronous call; lives on the waiting caller's stack.
    struct BlockCallNode {
        Infra::CSemaphore* semaphore;
        Packet* response;
    };

    // Life cycle (StreamLifeCycle.cpp). A Lock parameter is m_mutex, held; functions that take it
    // may release it meanwhile.
    void connStateProc(int event, Packet packet);
    void timeSlotProc(long timerId);
    bool initConnection(Lock& lock, bool reconnect);
    void newConnection();
    bool handleConnected(Lock& lock, bool raise);
    bool sendLoginRequest(Lock& lock, bool raise);
    void handleLoginPacket(Lock& lock, const Packet& packet);
    void handleLinkError(Lock& lock, bool raise);
    void closeConnection(Lock& lock);
    void handleConnClosed(Lock& lock);
    void closeForGood(Lock& lock);
    void attachTimer();
    template <typename Call>
    bool callOwner(Lock& lock, Call call);
    bool hasLogin() const { return !m_login_req_proc.empty(); }

    // Traffic (StreamCalls.cpp).
    int sendNode(CallPktNode node, bool isMore);
    bool putPkt(CallPktNode&& node);
    int sendPkt(bool isMore = false);
    bool linkIsAhead() const;
    void retry();
    void handlePktArrive(Lock& lock, const Packet& packet);
    void expireCalls(Lock& lock);
    void blockCallProc(Packet request, Packet response);

    std::mutex m_mutex;  // guards all but m_block_call_map
    int m_state = StreamStateInit;
    std::unique_ptr<CConnection> m_conn;
    std::shared_ptr<CStreamCore> m_self;  // set while there is a connection
    unsigned m_attempt = 0;               // counts the connections
    bool m_user_closed = false;
    long m_timer_id = 0;

    std::deque<CallPktNode> m_send_list;         // not yet taken by the connection
    std::map<uint32_t, CallPktNode> m_call_map;  // sent and not answered, by sequence
    std::map<int16_t, NotifyProc> m_notify_map;
    StateProc m_state_proc;

    NetFramework::CSockAddrStorage m_remote_addr;
    std::unique_ptr<NetFramework::CSockAddrStorage> m_local_addr;
    bool m_sync_connect = false;
    bool m_no_delay = true;
    uint32_t m_connect_timeout = 2000;  // milliseconds
    uint32_t m_send_buf_size = 32768;
    uint32_t m_recv_buf_size = 32768;

    int m_reconnect_count = 0;  // attempts left, -1 without end
    int m_reconnect_wait = 0;   // slots until the next one
    LoginProc m_login_req_proc, m_login_rsp_proc;
    int m_init_step = 0;
    uint32_t m_init_slots = 0;  // left for this step

    std::mutex m_block_mutex;  // never held together with m_mutex
    std::map<uint32_t, BlockCallNode> m_block_call_map;
};

}  // namespace Norvale::ZELK
