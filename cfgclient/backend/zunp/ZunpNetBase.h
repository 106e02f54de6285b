#pragma once

#include <atomic>
#include <map>

#include "cfgclient/backend/zunp/ZunpSession.h"
#include "platform/kbl/Mutex.h"
#include "platform/kbl/NetEngine.h"

namespace opt_net {

// A user of the network engine with a few sessions. Keeps the engine running.
class CZunpNetBase : public kbl::DSocketHandler {
  public:
    CZunpNetBase();

    // Sends one piece of a message on the session that holds the socket: 0 or -1.
    virtual int Send(kbl::DSocketId socket, const void* data, int length);

  protected:
    ~CZunpNetBase() override;
    void releaseEngine();
    kbl::DRef<CZunpSession> sessionOf(kbl::DSocketId socket);

    // Keeps the pieces of one message together; taken before the other locks.
    kbl::DMutex m_messageLock;
    kbl::DMutex m_lock;  // guards the sessions; taken before a session's own
    std::map<int, kbl::DRef<CZunpSession>> m_sessions;

  private:
    std::atomic<bool> m_usesEngine{true};
};

}  // namespace opt_net
