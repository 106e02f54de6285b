#pragma once

#include <chrono>
#include <map>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <system_error>
#include <vector>

#include "cfgclient/backend/operations/AnswersInOrder.h"
#include "cfgclient/backend/zunp/ZunpCallBackFile.h"

namespace opt_net {

// Fetches a batch of files. Agents need not answer for a file that they don't have, and a slow one
// looks the same.
//
// Those that repeat the requests' numbers get our whole patience for each file; then one that has
// come is asked for again, and its answer tells that the others are missing. Those that don't, or
// not always, answer in order: see AnswersInOrder.
class FileDownload {
  public:
    using Names = CZunpCallBackFile::Names;
    enum Event { kNothing, kFileDone, kAllDone, kFailed };

    // The names stand under the numbers 0, 1, 2 and so on.
    Event Start(const Names& server, const Names& local);
    // For the messages of the file commands.
    Event OnMessage(const char* data, int size, uint32_t* flags);
    // To be called often until the end, as answers may be missing.
    Event GoOn();

    // The files that have come since the last call, as soon as it is sure which they are.
    std::vector<int> TakeArrived();

    // After the end: the files that the server lacks. Their copies are empty.
    const std::set<int>& Missing() const { return m_missing; }
    int FileCount() const { return static_cast<int>(m_local.size()); }

    // Why it failed: with a file that can't be stored, or without one when the agent was silent.
    // No reason: the connection or what came on it was bad.
    struct Failure {
        std::string file;
        std::error_code reason;
    };
    Failure LastFailure();

  private:
    struct Answer {
        uint32_t number;
        uint64_t size;
        std::string content;
    };

    Event ask(const std::vector<int>& files);
    std::vector<int> nextQuestions(std::chrono::steady_clock::duration silence);
    std::optional<Answer> begin(std::string_view record);
    Event take(const Answer& answer);
    Event takeNumbered(int file, const std::string& content);
    Event finish(const std::map<int, std::string>& files);
    bool store(int file, const std::string& content);
    Event fail(Failure failure);

    std::mutex m_lock;  // guards all below; taken after the protocol client's message lock
    Names m_server, m_local;
    bool m_running = false;
    bool m_numbered = true;           // all answers so far
    std::map<uint32_t, int> m_asked;  // files by the numbers of requests without an answer
    std::optional<AnswersInOrder> m_order;
    std::optional<Answer> m_answer;  // that is arriving
    std::chrono::steady_clock::time_point m_heard;
    std::set<int> m_stored, m_missing;
    std::vector<int> m_arrived;
    Failure m_failure;
};

}  // namespace opt_net
