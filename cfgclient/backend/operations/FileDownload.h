#pragma once

#include <chrono>
#include <deque>
#include <map>
#include <mutex>
#include <optional>
#include <set>
#include <vector>

#include "cfgclient/backend/operations/MarkerSearch.h"
#include "cfgclient/backend/zunp/ZunpCallBackRecvFile.h"
#include "cfgclient/backend/zunp/ZunpMessage.h"

namespace opt_net {

// Fetches a batch of files. Agents need not answer for a file that they don't have, and a slow one
// looks the same. So all files are asked for at once, and when nothing comes for long, one that is
// there is asked for again, as a marker: its answer tells that those before it are missing.
//
// Agents need not repeat the requests' numbers in their answers either. Those answer in order: all
// files are asked for again, with the marker between them, which is known by its size.
class FileDownload {
  public:
    using Names = CZunpCallBackFile::Names;
    enum Event { kNothing, kFileDone, kAllDone, kFailed };

    // The names stand under the numbers 0, 1, 2 and so on.
    Event Start(const Names& server, const Names& local);
    // For the messages of the file commands.
    Event OnMessage(kbl::DSocketId socket, int command, const char* data, int size,
                    uint32_t* flags);
    // To be called often until the end, as answers may be missing.
    Event GoOn();

    // The files that have come since the last call, as soon as it is sure which they are.
    std::vector<int> TakeArrived();

    // After the end: the files that the server lacks. Their copies are empty.
    const std::set<int>& Missing() const { return m_missing; }
    int FileCount() const { return static_cast<int>(m_local.size()); }

    // Why it failed: with a file that can't be stored, or without one when the agent was silent.
    // No reason: the connection or what came on it was bad.
    using Failure = CZunpCallBackRecvFile::Failure;
    Failure LastFailure();

  private:
    struct Request {
        uint32_t number;
        int file;
    };
    struct Answer {
        int file;
        bool hasContent;
    };

    void begin();
    Event ask(const std::vector<int>& files);
    std::vector<int> nextQuestions();
    std::optional<Answer> whose(const char* data, int size);
    std::deque<Request>::iterator requestOf(const ZunpMsgHeader& answer, uint64_t size);
    Event store();
    Event fail(Failure failure);

    std::mutex m_lock;  // guards all below; taken after the protocol client's message lock
    Names m_server, m_local;
    CZunpCallBackRecvFile m_receiver;
    bool m_running = false;
    bool m_numbered = false;          // the agent repeats the requests' numbers
    std::deque<Request> m_asked;      // that have no answer
    std::map<int, uint64_t> m_sizes;  // of the answers' contents, by file
    std::optional<Answer> m_answer;   // that is arriving
    std::chrono::steady_clock::time_point m_began, m_heard;
    std::chrono::steady_clock::duration m_slowestFile{};
    std::chrono::steady_clock::duration m_pace{};  // time that the agent takes for a file
    std::vector<int> m_arrived;
    std::set<int> m_missing;
    Failure m_failure;

    std::optional<MarkerSearch> m_search;
    std::optional<MarkerFile> m_marker;
    bool m_marked = false;  // the marker stands behind all that is asked for
};

}  // namespace opt_net
