#pragma once

#include <cstdint>
#include <memory>

#include "platform/infra/Function.h"
#include "storage/protocol/transport/PacketBase.h"

namespace Norvale::NetFramework {
class CSockAddr;
}

namespace Norvale::ZELK {

class CStreamCore;

enum StreamEvent {
    StreamConnected = 0,  // an asynchronous attempt succeeded; the login comes next
    StreamPacket = 1,     // a packet that nobody waits for; all others come without
    StreamLinkError = 2,  // a connection attempt, the link or the login failed
    StreamClosed = 3,     // after close(), the last one
};

// The client end of the link to one storage server. It reconnects and logs in when told to, sends
// packets, and matches responses to calls by their sequence number, which the caller chooses.
//
// The owner's procedures run on threads of the reactor and of the timer service, without a lock
// held: they may call the stream and delete it. After the destructor of a stream that was not
// closed yet they still hear the end of it (the open calls, StreamClosed), so what they are bound
// to must live until then.
class CStream {
  public:
    using Packet = TSmartObjectPtr<CPacketBase>;
    using StateProc = Infra::TFunction2<void, int, Packet>;
    using LoginProc = Infra::TFunction2<bool, int, Packet&>;
    using ResponseProc = Infra::TFunction2<void, Packet, Packet>;
    using NotifyProc = Infra::TFunction1<void, Packet>;

    CStream();
    ~CStream();
    CStream(const CStream&) = delete;
    CStream& operator=(const CStream&) = delete;

    // Options return 1, or 0 when refused.
    //
    // How often to connect, the first time included: -1 without end, 0 not again. A login is a
    // series of steps from 0 on: loginReqProc makes the request of a step, loginRspProc looks at
    // what came for it and returns true when the login is complete. Traffic waits until then.
    int setAutoReconnect(int count, const LoginProc& loginReqProc, const LoginProc& loginRspProc);
    int setConnectOption(uint32_t timeoutMs, bool sync);  // before connect; sync waits for the link
    int setSendBufSize(uint32_t size);
    int setRecvBufSize(uint32_t size);
    int setNoDelay(bool on);

    // Once. 0 when the first attempt started, or when the link is up if it is synchronous.
    int connect(const StateProc& stateProc, const NetFramework::CSockAddr* remote,
                const NetFramework::CSockAddr* local = nullptr);
    void close();  // for good: every open call ends with a null response
    void reset();  // drops the link only

    // 1 accepted, 0 refused as too many packets wait, -1 when the link is down for good.
    int send(const Packet& packet);

    // As send; after a 1 the procedure runs once, with the request and its response, which is null
    // after the time-out (in steps of 500 ms; 0 for none) and when the stream is closed.
    // With `isMore` the packet may wait for the next one or for flush(), to leave with others.
    int call(const Packet& packet, const ResponseProc& responseProc, uint32_t timeoutMs,
             bool isMore = false);
    void flush();

    // Waits for the response: 0, or -1 when none came.
    int call(const Packet& packet, Packet* response, uint32_t timeoutMs);

    // Who gets the server's notifies of a command; others come as StreamPacket. 0, or -1 when
    // there is one already (attach) or none (detach).
    int attachNotifyProc(int16_t cmd, const NotifyProc& proc);
    int detachNotifyProc(int16_t cmd);

  private:
    const std::shared_ptr<CStreamCore> m_core;
};

}  // namespace Norvale::ZELK
