#pragma once

#include <cstdint>
#include <memory>

#include "platform/kbl/RefObj.h"

namespace kbl {

// A socket's number: never a descriptor, and never used twice in a process.
using DSocketId = int;
constexpr DSocketId kNoSocket = -1;

// Receives what happens on a socket, on the engine's own thread and never inside a
// call into the engine. Client connections raise no socket events.
class DSocketHandler : public virtual DRefObj {
  public:
    virtual void OnSocketEvent(DSocketId socket, int event, int error, void* data, int length) = 0;
    virtual void OnRecv(DSocketId socket, const char* data, int length, const char* peerAddress,
                        int peerPort) = 0;
    // Once for every socket that was connected, whoever closed it.
    virtual void OnClose(DSocketId socket, int error) = 0;
};

// TCP client connections over one I/O thread. Every call may come from any thread,
// also from a handler.
class DNetEngine {
  public:
    DNetEngine();
    ~DNetEngine();  // stops the engine

    // Starts the I/O thread; again: no effect. 0, or -1 when the system refuses.
    int StartEngine(int type, int maxSockets, int threads);
    // Closes all sockets, waits until what they still hold is sent, and ends the thread.
    // The caller must not hold a lock that OnClose takes.
    void StopEngine();

    DSocketId CreateSocket(DRef<DSocketHandler> handler);
    // Connects within the given milliseconds: 0, or -1; then the socket is gone, without OnClose.
    int StartTcpClient(DSocketId socket, const char* address, int port, int timeoutMs);
    // Returns 0 when the system has taken all bytes, -1 when the link is gone or made no
    // progress for a while. Works on the caller's thread.
    int Send(DSocketId socket, const void* data, int length);
    // Ends our side of the link behind what was sent. What the peer still sends arrives, and
    // OnClose when it ends the link too.
    int FinishSending(DSocketId socket);
    // What had arrived is still handed out before OnClose.
    int CloseSocket(DSocketId socket);

  private:
    class Impl;
    std::shared_ptr<Impl> m_impl;  // the I/O thread keeps it too
};

}  // namespace kbl
