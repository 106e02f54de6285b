#include "cfgclient/backend/operations/FileDownload.h"

#include <algorithm>
#include <cstring>
#include <ranges>
#include <utility>

#include "cfgclient/backend/operations/ServerRequests.h"
#include "cfgclient/backend/zunp/ZunpNetClient.h"
#include "platform/kbl/Log.h"
#include "platform/windows/FileReplacement.h"
#include "platform/windows/Paths.h"

using namespace std::chrono_literals;
using std::chrono::steady_clock;

namespace opt_net {
namespace {

constexpr auto kShortSilence = 50ms;  // only leads to more questions

}  // namespace

FileDownload::Event FileDownload::Start(const Names& server, const Names& local) {
    {
        std::lock_guard lock(m_lock);
        m_server = server;
        m_local = local;
        m_running = true;
        m_numbered = m_marked = false;
        m_search.reset();
        m_marker.reset();
        m_arrived.clear();
        m_slowestFile = CZunpNetClient::Instance()->Patience();
        m_began = steady_clock::now();
        m_failure = {};
        begin();
    }
    std::vector<int> all;
    for (const auto& [file, path] : server) all.push_back(file);
    return ask(all);
}

void FileDownload::begin() {
    m_receiver.SetFiles(ZUNP_SIDE_RESPONSE, m_server, m_local);
    m_asked.clear();
    m_sizes.clear();
    m_missing.clear();
    m_answer.reset();
}

FileDownload::Event FileDownload::ask(const std::vector<int>& files) {
    auto client = CZunpNetClient::Instance();
    kbl::DMutexGuard message(client->MessageLock());
    {
        std::lock_guard lock(m_lock);
        uint32_t number = client->NextSequence();
        for (int file : files) m_asked.push_back({number++, file});
        m_heard = steady_clock::now();
    }
    for (int file : files) {
        if (requestFile(m_server[file]) == 0) continue;
        std::lock_guard lock(m_lock);
        return fail({});
    }
    return kNothing;
}

FileDownload::Event FileDownload::GoOn() {
    std::vector<int> files;
    {
        std::lock_guard lock(m_lock);
        if (!m_running) return kNothing;
        files = nextQuestions();
        const bool isSilent = steady_clock::now() - m_heard >= m_slowestFile;
        if (files.empty())
            return isSilent ? fail({{}, std::make_error_code(std::errc::timed_out)}) : kNothing;
    }
    return ask(files);
}

// Nothing as long as answers may come, or when there is nothing left to try.
std::vector<int> FileDownload::nextQuestions() {
    const auto silence = steady_clock::now() - m_heard;
    if (m_marked || m_answer || m_sizes.empty()) return {};
    if (!m_search) {
        if (silence < m_slowestFile) return {};
        if (m_numbered) {
            m_marked = true;
            m_marker = {m_sizes.begin()->first, m_sizes.begin()->second};
            return {m_marker->file};
        }
        const auto sizes = std::views::values(m_sizes);
        m_pace = (m_heard - m_began) / m_sizes.size();
        m_search.emplace(FileCount(), std::vector(sizes.begin(), sizes.end()));
    }
    if (!m_marker)
        return silence < kShortSilence + 2 * m_pace ? std::vector<int>{} : m_search->next();

    begin();
    m_marked = true;
    std::vector<int> files{m_marker->file};  // late answers end here
    for (int file = 0; file < FileCount(); ++file) {
        files.push_back(file);
        files.push_back(m_marker->file);
    }
    return files;
}

// Nothing for a late answer and for other messages. The marker's answer settles what is before it.
std::optional<FileDownload::Answer> FileDownload::whose(const char* data, int length) {
    ZunpMsgHeader header;
    if (static_cast<size_t>(length) < sizeof header) return {};
    memcpy(&header, data, sizeof header);
    if (header.command != ZUNP_CMD_GET_FILE || header.kind != ZUNP_KIND_REPLY) return {};
    const uint64_t fixed = static_cast<uint64_t>(ReplyLength(ZUNP_CMD_GET_FILE));
    const uint64_t size = std::max(header.total, fixed) - fixed;

    const auto request = requestOf(header, size);
    if (request == m_asked.end()) return {};
    const int file = request->file;
    if (m_marked && file == m_marker->file) {
        for (auto before = m_asked.begin(); before != request; ++before)
            m_missing.insert(before->file);
        m_asked.erase(m_asked.begin(), std::next(request));
    } else {
        m_asked.erase(request);
    }
    const bool isNew = m_sizes.emplace(file, size).second;
    return Answer{file, isNew && size > 0};
}

std::deque<FileDownload::Request>::iterator FileDownload::requestOf(const ZunpMsgHeader& answer,
                                                                    uint64_t size) {
    const auto numbered = std::ranges::find(m_asked, answer.sequence, &Request::number);
    if (answer.sequence != 0 && numbered != m_asked.end()) m_numbered = true;
    if (m_numbered) return numbered;
    if (m_search && !m_marked) {
        if (!m_marker) m_marker = m_search->look(size);
        return m_asked.end();
    }
    const auto first = m_asked.begin();
    if (!m_marked) return first;
    if (size == m_marker->size) return std::ranges::find(m_asked, m_marker->file, &Request::file);
    return first != m_asked.end() && first->file == m_marker->file ? m_asked.end() : first;
}

FileDownload::Event FileDownload::OnMessage(kbl::DSocketId socket, int command, const char* data,
                                            int size, uint32_t* flags) {
    std::lock_guard lock(m_lock);
    if (*flags == 0) {
        if (m_answer) return fail({});  // it broke off
        m_answer = whose(data, size);
        m_receiver.GoTo(m_answer && m_answer->hasContent ? m_answer->file : FileCount());
        m_receiver.Hold(!m_numbered);
    }
    m_heard = steady_clock::now();
    std::string name;
    const int result = m_receiver.OnMessage(socket, command, data, size, name, flags);
    KBL_LOG(4, "OnMessageCallBack:  RecvFile 结果 = %d", result);
    if (!m_answer || result == EM_ZUNP_NET_CALLBACK_RUNNING) return kNothing;

    const Answer done = *std::exchange(m_answer, {});
    if (done.hasContent && result < 0) return fail(m_receiver.LastFailure());
    if (m_numbered && done.hasContent) m_arrived.push_back(done.file);
    return m_asked.empty() ? store() : kFileDone;
}

std::vector<int> FileDownload::TakeArrived() {
    std::lock_guard lock(m_lock);
    return std::exchange(m_arrived, {});
}

// Ends the download: what was held gets its place, and what the server lacks leaves no old copy.
FileDownload::Event FileDownload::store() {
    m_running = false;
    if (!m_receiver.StoreHeld()) return fail(m_receiver.LastFailure());
    for (const auto& [file, size] : m_sizes) {
        if (size == 0)
            m_missing.insert(file);
        else if (!m_numbered)
            m_arrived.push_back(file);
    }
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
    m_answer.reset();
    return kFailed;
}

FileDownload::Failure FileDownload::LastFailure() {
    std::lock_guard lock(m_lock);
    return m_failure;
}

}  // namespace opt_net
