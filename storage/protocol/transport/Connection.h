#pragma once

#include <cerrno>
#include <deque>

#include "platform/infra/Function.h"
#include "platform/infra/Mutex.h"
#include "platform/infra/Semaphore.h"
#include "storage/base/net/NetHandler.h"
#include "storage/base/net/SockStream.h"
#include "storage/protocol/transport/ProtoParser.h"

namespace Norvale::NetFramework {
class CSockAddr;
}

namespace Norvale::ZELK {

enum ConnState {
    connConnected = 0,
    connDisconnected = 2,  // the connect failed or the link broke
    connClosed = 3,
    connInit = 5,
    connConnecting = 6,
    connClosing = 7,
};

enum ConnEvent {
    ConnConnected = 0,
    ConnPacket = 1,        // with the packet; all others come without
    ConnDisconnected = 2,  // once at most
    ConnClosed = 3,        // after close(), the last one: the owner may delete the connection in it
    ConnWritable = 4,      // packets that were refused may be offered again
};

// One TCP connection to a storage server, made once and never again. Its owner creates it, hears
// of all that happens through one procedure (on the reactor's threads, without a lock held), and
// deletes it when it hears ConnClosed. Lock order: the owner's lock, then the connection's.
class CConnection : public NetFramework::CNetHandler {
  public:
    using Packet = TSmartObjectPtr<CPacketBase>;
    using StateProc = Infra::TFunction2<void, int, Packet>;

    explicit CConnection(const StateProc& stateProc);

    // Options return 1, or 0 when refused. A synchronous connect() waits for the outcome, and
    // then raises no event for it.
    int setConnectOption(uint32_t timeoutMs, bool sync);
    int setSendBufSize(uint32_t size);
    int setRecvBufSize(uint32_t size);
    int setNoDelay(bool on);

    // 0 when started (synchronous: connected), else -1 and errno.
    int connect(const NetFramework::CSockAddr* remote, const NetFramework::CSockAddr* local);
    int attach(NetFramework::CSockStream& sock);  // takes over a connected socket

    // 1 accepted, 0 refused until ConnWritable, -1 when the link is down; ConnDisconnected comes
    // in any case. With `isMore` the packet may wait for the next one or for flush().
    int send(const Packet& packet, bool isMore = false);
    void flush();

    // Asks for the close. False when the reactor does not run: then ConnClosed will not come, and
    // nothing but the owner uses the connection any more.
    bool close();

    int handle_input(int fd) override;
    int handle_output(int fd) override;
    int handle_exception(int fd) override;
    int handle_output_timeout(int fd) override;
    int handle_exception_timeout(int) override { return 0; }
    int handle_close(CNetHandler* self) override;

  private:
    struct Queued {
        Packet packet;
        const char* data;  // belongs to the packet
        uint32_t size;
    };

    // With m_mutex held. Those that return an event leave it to the caller to raise it.
    void recordRemote(const NetFramework::CSockAddr& remote);
    template <typename Address>
    void recordText(const Address& remote);
    bool isMine(int fd) const { return m_sock.IsValid() && m_sock.GetHandle() == fd; }
    void dropSocket();
    bool applyRecvSize();
    int finishConnect();
    int linkBroken();
    bool isFull() const;
    void enqueue(const Packet& packet);
    bool sendQueued();
    int writeOnce();
    int writeQueued(int& event);

    void raise(int event, const Packet& packet = nullptr);

    const StateProc m_stateProc;
    Infra::CSemaphore m_connectDone;
    CProtoParser m_parser;  // used by handle_input alone

    Infra::CMutex m_mutex;  // guards all below
    int m_state = connInit;
    NetFramework::CSockStream m_sock;  // never used without the lock: it may be closed at any time

    std::deque<Queued> m_sendList;  // packets not completely written
    uint64_t m_queuedBytes = 0;
    uint64_t m_written = 0;    // of the front packet
    bool m_isBlocked = false;  // the reactor writes on when the socket takes more
    bool m_refused = false;    // a packet was, since the last ConnWritable

    bool m_syncConnect = false;
    int m_connectError = ETIMEDOUT;    // why a connect that waits has failed
    uint32_t m_connectTimeout = 2000;  // milliseconds
    bool m_noDelay = false;
    uint32_t m_sendSize = 16384;
    uint32_t m_recvSize;
    char m_remoteIp[64] = {};
    uint16_t m_remotePort = 0;
};

}  // namespace Norvale::ZELK
