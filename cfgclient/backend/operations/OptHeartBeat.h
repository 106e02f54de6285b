#pragma once

#include <atomic>

#include "cfgclient/backend/zunp/OptCallBackBase.h"

namespace opt_net {

// Logs in to the agent, and repeats that to keep the login alive. Bound to the heartbeat
// command by every login.
class COptHeartBeat : public COptCallBackBase {
  public:
    static int SendHeartBeat();  // 0 sent, -1 failed
    // For the GUI thread: 1, and nothing is sent, while another message is on its way.
    int TrySendHeartBeat();

    // What the agent answered last; true before.
    bool IsAccepted() const { return m_accepted; }

    int OnMessageCallBack(kbl::DSocketId socket, int command, const char* data, int size,
                          uint32_t* flags) override;

  private:
    std::atomic<bool> m_accepted{true};
};

}  // namespace opt_net
