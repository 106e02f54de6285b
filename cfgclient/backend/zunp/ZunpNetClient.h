#pragma once

#include <atomic>
#include <chrono>
#include <set>
#include <string>

#include "cfgclient/backend/zunp/NetExceptNotify.h"
#include "cfgclient/backend/zunp/ZunpNetBase.h"
#include "cfgclient/backend/zunp/ZunpSentFiles.h"

namespace opt_net {

// The configuration client's one connection to the configuration agent. Each login calls
// Init, Bind and Connect; nothing reconnects by itself.
class CZunpNetClient : public CZunpNetBase {
  public:
    static kbl::DRef<CZunpNetClient> Instance();
    // For the end of the program: nobody is notified any more, the connection is closed as by
    // Init, and no thread of the client is left.
    static void ReleaseInstance();

    // Closes what is open, without a notification, and starts afresh; bindings are lost. The
    // agent gets the time to answer the files that were sent, see AwaitAnswers, and to part from
    // us: many serve one client at a time.
    virtual int Init(const char* address = nullptr, int port = 0);
    virtual int Bind(int command, COptCallBackBase* handler);
    virtual int Unbind(int command, COptCallBackBase* handler);

    // The socket, or -1.
    int Connect(const std::string& address, int port);
    int StartClient();
    // False once the end of the connection has been reported, or it was finished.
    bool IsConnected();

    // Sends one piece of a message: 0 or -1. The socket is not looked at.
    int Send(kbl::DSocketId socket, const void* data, int length) override;
    // Also drops what has come on it and was not handled yet.
    virtual int CloseSocket(kbl::DSocketId socket);

    // Held by who sends a message of several pieces, from the first to the last. The GUI
    // thread only tries it: a file on its way may take long.
    kbl::DMutex& MessageLock() { return m_messageLock; }
    // Gives up a message of which a part was sent, and with it the connection.
    void AbandonMessage();

    // How long a working agent may take for a file, until it is taken for silent; 10 s.
    void SetPatience(std::chrono::milliseconds patience) { m_patience = patience; }
    std::chrono::milliseconds Patience() const { return m_patience; }

    // Waits until the agent has answered every file that was sent, the connection is lost, or our
    // patience ends. When answers are missing, the connection is ended, as late ones could be taken
    // for those of other files; Init and Connect make a new one.
    SentFiles AwaitAnswers();
    // Before a file is sent; hold the message lock.
    void ExpectAnswer(std::string_view remoteName) { m_sentFiles.Add(remoteName, NextSequence()); }
    // After a login was sent.
    void ExpectLoginAnswer() { m_sentFiles.AddLogin(); }

    // The number of the next request; hold the message lock. Agents may repeat it in the answer.
    uint32_t NextSequence();

    // Hears of lost connections, when all that came before has been handled; null for nobody.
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
    bool finishSending();
    void closeFinished(bool finished);
    kbl::DRef<CZunpSession> firstSession();
    kbl::DRef<CZunpSession> sessionOfConnection(kbl::DSocketId socket);
    void attach(kbl::DSocketId socket);
    bool detach(kbl::DSocketId socket);
    void reportEnd(kbl::DSocketId socket, int error);

    // Guarded by m_lock.
    std::set<kbl::DSocketId> m_sockets;  // whose end will be reported
    std::string m_address;
    int m_port = 0;
    CNetExceptNotify* m_notify = nullptr;

    CZunpSentFiles m_sentFiles;
    std::atomic<bool> m_heartBeatAccepted{true};
    std::atomic<std::chrono::milliseconds> m_patience{std::chrono::seconds(10)};
};

}  // namespace opt_net
