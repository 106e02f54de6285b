#pragma once

#include <chrono>
#include <condition_variable>
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "cfgclient/backend/zunp/OptCallBackBase.h"

namespace opt_net {

// What is known of the files that were sent, by their names on the server.
struct SentFiles {
    std::vector<std::string> unanswered;         // they may not have arrived
    std::map<std::string, std::string> refused;  // with the agent's words
    // The agent has never answered a file on the connection, but has read them all.
    bool unconfirmed = false;
};

// The files that were sent on the present connection, and what the agent has answered to them.
// Some agents repeat the request's number; the others answer in order.
class CZunpSentFiles : public COptCallBackBase {
  public:
    // Before the file is sent.
    void Add(std::string_view remoteName, uint32_t requestNumber);
    // After a login is sent. Agents answer each, and so tell that they have read what came before.
    void AddLogin();
    // On a new connection, or at the end of one, perhaps a broken one: nothing more will come.
    void Begin();
    void End(int error);

    // False when files were sent, the agent has never answered one, and doesn't within that time.
    bool AwaitFirst(std::chrono::milliseconds time);
    // Returns when all are answered, the connection has ended, or no answer came for that time.
    // Each file is named, and waited for, only once. Behind an agent that goes on without numbers
    // it can't be told which ones lack their answer, so that all are named.
    SentFiles Await(std::chrono::milliseconds silence);
    // Whether the connection ends within that time.
    bool AwaitEnd(std::chrono::milliseconds time);

    int OnMessageCallBack(kbl::DSocketId socket, int command, const char* data, int size,
                          uint32_t* flags) override;

  private:
    struct File {
        std::string name;
        uint32_t number;
        bool isAnswered = false;
    };
    bool isComplete() const;

    std::mutex m_lock;  // guards all below
    std::condition_variable m_changed;
    std::vector<File> m_files;  // since the last Await
    std::map<std::string, std::string> m_refused;
    size_t m_answers = 0;  // of the connection
    int m_openLogins = 0;
    bool m_numbered = false;
    bool m_ended = true;
    int m_error = 0;
};

}  // namespace opt_net
