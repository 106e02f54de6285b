#include "cfgclient/backend/operations/FileDownload.h"

#include <cstring>
#include <utility>
#include <vector>

#include "cfgclient/backend/operations/OptHeartBeat.h"
#include "cfgclient/backend/operations/ServerRequests.h"
#include "cfgclient/backend/zunp/ZunpNetClient.h"
#include "platform/kbl/Log.h"
#include "platform/windows/FileReplacement.h"
#include "platform/windows/Paths.h"

using namespace std::chrono_literals;
using std::chrono::steady_clock;

namespace opt_net {
namespace {

// A file without an answer for that time is taken for missing, if the agent has answered a login
// that was sent behind the request. One by one they are shorter, as there may be many.
constexpr auto kQuiet = 2s;
constexpr auto kQuietForOne = 300ms;
// Without any answer, the agent is given up.
constexpr auto kDead = 10s;

}  // namespace

void FileDownload::begin(bool together) {
    m_receiver.SetFiles(ZUNP_SIDE_RESPONSE, m_server, m_local);
    m_together = together;
    m_asked.clear();
    m_missing.clear();
    m_answer.reset();
    m_next = 0;
    m_heard = steady_clock::now();
}

FileDownload::Event FileDownload::Start(const Names& server, const Names& local) {
    {
        std::lock_guard lock(m_lock);
        m_server = server;
        m_local = local;
        m_numbered = m_anyAnswer = false;
        m_failure = {};
        m_running = true;
        begin(true);
    }
    return ask();
}

// All that are left, or the next one.
FileDownload::Event FileDownload::ask() {
    auto client = CZunpNetClient::Instance();
    kbl::DMutexGuard message(client->MessageLock());
    std::vector<std::string> paths;
    bool probe;
    {
        std::lock_guard lock(m_lock);
        uint32_t number = client->NextSequence();
        while (m_next < FileCount() && (m_together || paths.empty())) {
            m_asked[number++] = m_next;
            paths.push_back(m_server[m_next++]);
        }
        m_heard = steady_clock::now();
        m_probed = probe = !m_together && !paths.empty();
        m_alive = m_paused = false;
    }
    for (const std::string& path : paths)
        if (requestFile(path) != 0) return kFailed;
    if (probe) COptHeartBeat::SendHeartBeat();
    return kNothing;
}

// Nothing for a late answer and for other messages.
std::optional<FileDownload::Answer> FileDownload::whose(const char* data, int size) {
    ZunpMsgHeader header;
    if (static_cast<size_t>(size) < sizeof header) return {};
    memcpy(&header, data, sizeof header);
    if (header.command != ZUNP_CMD_GET_FILE || header.kind != ZUNP_KIND_REPLY) return {};

    auto request = m_asked.find(header.sequence);
    if (header.sequence != 0 && request != m_asked.end())
        m_numbered = true;
    else
        request = m_numbered ? m_asked.end() : m_asked.begin();  // they answer in order
    if (request == m_asked.end()) return {};
    const bool hasContent = header.total > static_cast<uint64_t>(ReplyLength(ZUNP_CMD_GET_FILE));
    return Answer{request->first, request->second, hasContent};
}

FileDownload::Event FileDownload::OnMessage(kbl::DSocketId socket, int command, const char* data,
                                            int size, uint32_t* flags) {
    std::unique_lock lock(m_lock);
    const bool begins = *flags == 0;
    if (begins) {
        if (m_answer) return fail({});  // it broke off
        m_answer = whose(data, size);
        if (m_answer) m_asked.erase(m_answer->request);
        m_receiver.GoTo(m_answer && m_answer->hasContent ? m_answer->file : FileCount());
        m_receiver.Hold(m_together && !m_numbered);
    }
    std::string name;
    const int result = m_receiver.OnMessage(socket, command, data, size, name, flags);
    KBL_LOG(4, "OnMessageCallBack:  RecvFile 结果 = %d", result);
    if (!m_answer) return kNothing;
    m_heard = steady_clock::now();
    m_anyAnswer = true;

    Event event = kNothing;
    if (result != EM_ZUNP_NET_CALLBACK_RUNNING) {
        const Answer done = *std::exchange(m_answer, {});
        if (done.hasContent && result < 0) return fail(m_receiver.LastFailure());
        if (!done.hasContent) m_missing.insert(done.file);
        if (m_asked.empty() && m_next == FileCount()) return store();
        event = kFileDone;
    }
    // While the rest arrives, so that the agent need not wait for us.
    if (!begins || m_together || m_paused) return event;
    lock.unlock();
    return ask() == kFailed ? kFailed : event;
}

bool FileDownload::IsSilent() {
    auto client = CZunpNetClient::Instance();
    {
        std::lock_guard lock(m_lock);
        const auto quiet = steady_clock::now() - m_heard;
        if (!m_running || quiet < (m_together ? kQuiet : kQuietForOne)) return false;
        m_alive = m_probed && client->AreHeartBeatsAnswered();
        if ((m_alive && m_anyAnswer) || quiet >= kDead) {
            // Which ones are missing can't be told; a late answer must not fill the gap.
            if (m_together && !m_numbered) begin(false);
            return m_paused = true;
        }
        if (std::exchange(m_probed, true)) return false;
    }
    COptHeartBeat::SendHeartBeat();
    return false;
}

FileDownload::Event FileDownload::GoOn(bool ended) {
    {
        std::lock_guard lock(m_lock);
        if (!m_running) return kNothing;  // the answers came after all
        const bool brokeOff = m_answer.has_value();
        if (!m_anyAnswer || brokeOff || !(m_alive || ended))
            return fail({{}, std::make_error_code(std::errc::timed_out)});
        for (const auto& [request, file] : m_asked) m_missing.insert(file);
        m_asked.clear();
        if (m_next == FileCount()) return store();
    }
    return ask();
}

// Ends the download: what was held gets its place, and what the server lacks leaves no old copy.
FileDownload::Event FileDownload::store() {
    m_running = false;
    if (!m_receiver.StoreHeld()) return fail(m_receiver.LastFailure());
    for (int file : m_missing) {
        const std::string& path = m_local[file];
        windows::createFolders(path.substr(0, windows::lastSeparator(path)));
        windows::FileReplacement copy(path);
        if (!copy.commit()) return fail({path, copy.error()});
    }
    return kAllDone;
}

FileDownload::Event FileDownload::fail(Failure failure) {
    m_running = false;
    m_failure = std::move(failure);
    m_asked.clear();
    return kFailed;
}

FileDownload::Failure FileDownload::LastFailure() {
    std::lock_guard lock(m_lock);
    return m_failure;
}

}  // namespace opt_net
