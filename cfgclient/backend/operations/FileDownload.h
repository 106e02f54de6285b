#pragma once

#include <chrono>
#include <map>
#include <mutex>
#include <optional>
#include <set>

#include "cfgclient/backend/zunp/ZunpCallBackRecvFile.h"

namespace opt_net {

// Fetches a batch of files. Agents need not answer for a file that they don't have, nor repeat the
// request's number in their answers. So all files are asked for at once; where answers are missing
// and the others don't tell whose they are, all are asked for again, one after another.
class FileDownload {
  public:
    using Names = CZunpCallBackFile::Names;
    enum Event { kNothing, kFileDone, kAllDone, kFailed };

    // The names stand under the numbers 0, 1, 2 and so on.
    Event Start(const Names& server, const Names& local);
    // For the messages of the file commands.
    Event OnMessage(kbl::DSocketId socket, int command, const char* data, int size,
                    uint32_t* flags);

    // True when no more answers are to be expected. Then the connection is of no more use, as a
    // late one could be taken for another file's: finish it, and go on with a new one.
    bool IsSilent();
    // `ended`: the agent has ended the old connection itself.
    Event GoOn(bool ended);

    // After the end: the files that the server lacks. Their copies are empty.
    const std::set<int>& Missing() const { return m_missing; }
    int FileCount() const { return static_cast<int>(m_local.size()); }

    // Why it failed: with a file that can't be stored, or without one when the agent was silent.
    // No reason: the connection or what came on it was bad.
    using Failure = CZunpCallBackRecvFile::Failure;
    Failure LastFailure();

  private:
    struct Answer {
        uint32_t request;  // its number
        int file;
        bool hasContent;
    };

    void begin(bool together);
    Event ask();
    std::optional<Answer> whose(const char* data, int size);
    Event store();
    Event fail(Failure failure);

    std::mutex m_lock;  // guards all below; taken after the protocol client's message lock
    Names m_server, m_local;
    CZunpCallBackRecvFile m_receiver;
    bool m_running = false;
    bool m_together = true;  // else one after another
    bool m_anyAnswer = false;
    bool m_numbered = false;          // the agent repeats the requests' numbers
    std::map<uint32_t, int> m_asked;  // files without an answer, by their requests
    int m_next = 0;                   // file to ask for
    std::optional<Answer> m_answer;   // that is arriving
    std::set<int> m_missing;
    Failure m_failure;

    std::chrono::steady_clock::time_point m_heard;
    bool m_probed = false;  // a login was sent behind the requests, to see whether the agent lives
    bool m_alive = false;   // and was answered
    bool m_paused = false;  // until GoOn
};

}  // namespace opt_net
