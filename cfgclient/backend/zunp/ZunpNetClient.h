#pragma once

#include <set>
#include <string>

#include "cfgclient/backend/zunp/NetExceptNotify.h"
#include "cfgclient/backend/zunp/ZunpNetBase.h"

namespace opt_net {

// The configuration client's one connection to the configuration agent. Each login calls
// Init, Bind and Connect; nothing reconnects by itself.
class CZunpNetClient : public CZunpNetBase {
  public:
    static kbl::DRef<CZunpNetClient> Instance();
    // For the end of the program: nobody is notified any more, the connection is closed once
    // all that was sent is out, and no thread of the client is left.
    static void ReleaseInstance();

    // Closes what is open, without a notification, and starts afresh; bindings are lost.
    virtual int Init(const char* address = nullptr, int port = 0);
    virtual int Bind(int command, COptCallBackBase* handler);
    virtual int Unbind(int command, COptCallBackBase* handler);

    // The socket, or -1.
    int Connect(const std::string& address, int port);
    int StartClient();

    // Sends one piece of a message: 0 or -1. The socket is not looked at.
    int Send(kbl::DSocketId socket, const void* data, int length) override;
    virtual int CloseSocket(kbl::DSocketId socket);

    // Held by who sends a message of several pieces, from the first to the last. The GUI
    // thread only tries it: a file on its way may take long.
    kbl::DMutex& MessageLock() { return m_messageLock; }
    // Gives up a message of which a part was sent, and with it the connection.
    void AbandonMessage();

    // Hears of lost connections; null for nobody.
    virtual int SetNotify(CNetExceptNotify* receiver);
    // Whether the agent accepted the last login; true until it answers.
    void SetHeartBeatAccepted(bool accepted) { m_heartBeatAccepted = accepted; }
    bool IsHeartBeatAccepted() const { return m_heartBeatAccepted; }

    void OnSocketEvent(kbl::DSocketId, int, int, void*, int) override {}
    void OnRecv(kbl::DSocketId socket, const char* data, int length, const char* peerAddress,
                int peerPort) override;
    void OnClose(kbl::DSocketId socket, int error) override;

  private:
    CZunpNetClient() = default;
    ~CZunpNetClient() override;

    void closeAll();
    kbl::DRef<CZunpSession> firstSession();
    void attach(kbl::DSocketId socket);
    bool detach(kbl::DSocketId socket);

    // Guarded by m_lock.
    std::set<kbl::DSocketId> m_sockets;  // whose end will be reported
    std::string m_address;
    int m_port = 0;
    CNetExceptNotify* m_notify = nullptr;

    std::atomic<bool> m_heartBeatAccepted{true};
};

}  // namespace opt_net
