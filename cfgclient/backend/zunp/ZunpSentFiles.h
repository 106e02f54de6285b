#pragma once

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <string>
#include <vector>

#include "cfgclient/backend/zunp/OptCallBackBase.h"

namespace opt_net {

// The files that were sent on the present connection, and how many of them the agent has
// answered. It answers in the order in which it gets them, perhaps before Add is called.
class CZunpSentFiles : public COptCallBackBase {
  public:
    void Add(const std::string& remoteName);
    // On a new connection, or at the end of one: nothing more will come.
    void Begin();
    void End();

    // Returns when all are answered, the connection has ended, or no answer came for that time.
    // The files without an answer; each is named, and waited for, only once.
    std::vector<std::string> Await(std::chrono::milliseconds silence);

    int OnMessageCallBack(kbl::DSocketId socket, int command, const char* data, int size,
                          uint32_t* flags) override;

  private:
    std::mutex m_lock;  // guards all below
    std::condition_variable m_changed;
    std::vector<std::string> m_names;
    size_t m_answered = 0;
    size_t m_givenUp = 0;  // as many names need no answer any more
    bool m_ended = true;
};

}  // namespace opt_net
