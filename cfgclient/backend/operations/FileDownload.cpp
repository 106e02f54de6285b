#include "cfgclient/backend/operations/FileDownload.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "cfgclient/backend/operations/ServerRequests.h"
#include "cfgclient/backend/zunp/OptCallBackBase.h"
#include "cfgclient/backend/zunp/ZunpMessage.h"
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
    std::vector<int> all;
    {
        std::lock_guard lock(m_lock);
        m_server = server;
        m_local = local;
        m_running = m_numbered = true;
        m_asked.clear();
        m_order.emplace(FileCount());
        m_answer.reset();
        m_stored.clear();
        m_missing.clear();
        m_arrived.clear();
        m_failure = {};
        for (const auto& [file, path] : server) all.push_back(file);
    }
    return ask(all);
}

FileDownload::Event FileDownload::ask(const std::vector<int>& files) {
    auto client = CZunpNetClient::Instance();
    kbl::DMutexGuard message(client->MessageLock());
    {
        std::lock_guard lock(m_lock);
        if (!m_running) return kNothing;
        uint32_t number = client->NextSequence();
        for (int file : files) m_asked[number++] = file;
        m_heard = steady_clock::now();
    }
    for (int file : files) {
        if (requestFile(m_server.at(file)) == 0) continue;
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
        const auto silence = steady_clock::now() - m_heard;
        if (!m_answer) files = nextQuestions(silence);
        if (files.empty())
            return silence < CZunpNetClient::Instance()->Patience()
                       ? kNothing
                       : fail({{}, std::make_error_code(std::errc::timed_out)});
    }
    return ask(files);
}

// Nothing as long as answers may come, or when there is nothing left to try.
std::vector<int> FileDownload::nextQuestions(steady_clock::duration silence) {
    if (!m_numbered) return silence < kShortSilence ? std::vector<int>{} : m_order->Next();
    const bool hasAskedAgain = m_stored.size() + m_asked.size() > m_local.size();
    if (silence < CZunpNetClient::Instance()->Patience() || m_stored.empty() || hasAskedAgain)
        return {};
    return m_order->Ask({*m_stored.begin()});
}

FileDownload::Event FileDownload::OnMessage(const char* data, int size, uint32_t* flags) {
    std::lock_guard lock(m_lock);
    std::string_view bytes(data, size);
    const bool isNew = *flags == 0;
    *flags = ZUNP_CONSUME_ALL;
    if (!m_running) return kNothing;
    if (isNew) {
        if (m_answer) return fail({});  // it broke off
        m_answer = begin(bytes);
        if (!m_answer) return kNothing;
        const size_t fixed = std::min<size_t>(ReplyLength(ZUNP_CMD_GET_FILE), bytes.size());
        bytes.remove_prefix(fixed);
        *flags |= ZUNP_CONSUME_FIXED;
    }
    if (!m_answer) return kNothing;
    m_heard = steady_clock::now();
    m_answer->content += bytes.substr(0, m_answer->size - m_answer->content.size());
    if (m_answer->content.size() < m_answer->size) return kNothing;
    *flags = 0;
    KBL_LOG(4, "OnMessageCallBack:  RecvFile 结果 = %d", EM_ZUNP_NET_CALLBACK_ONE_OK);
    return take(*std::exchange(m_answer, {}));
}

// Nothing for other messages, such as the agent's word for a file that we sent.
std::optional<FileDownload::Answer> FileDownload::begin(std::string_view record) {
    ZunpMsgHeader header;
    if (record.size() < sizeof header) return {};
    memcpy(&header, record.data(), sizeof header);
    if (header.command != ZUNP_CMD_GET_FILE || header.kind != ZUNP_KIND_REPLY) return {};
    const uint64_t fixed = static_cast<uint64_t>(ReplyLength(ZUNP_CMD_GET_FILE));
    return Answer{header.sequence, std::max(header.total, fixed) - fixed, {}};
}

FileDownload::Event FileDownload::take(const Answer& answer) {
    const auto request = m_asked.extract(answer.number);
    if (answer.number == 0)
        m_numbered = false;
    else if (request.empty())
        return kNothing;  // of an earlier download

    const AnswersInOrder::State state = m_order->Add(answer.content);
    if (m_numbered) return takeNumbered(request.mapped(), answer.content);
    if (state == AnswersInOrder::kContradictory) return fail({});
    return state == AnswersInOrder::kKnown ? finish(m_order->Files()) : kFileDone;
}

FileDownload::Event FileDownload::takeNumbered(int file, const std::string& content) {
    if (m_stored.contains(file)) return finish({});  // asked for again
    if (!store(file, content)) return fail(m_failure);
    return m_asked.empty() ? finish({}) : kFileDone;
}

// What the server lacks leaves no old copy.
FileDownload::Event FileDownload::finish(const std::map<int, std::string>& files) {
    m_running = false;
    for (const auto& [file, path] : m_local) {
        const auto found = files.find(file);
        if (!m_stored.contains(file) && !store(file, found == files.end() ? "" : found->second))
            return fail(m_failure);
    }
    return kAllDone;
}

bool FileDownload::store(int file, const std::string& content) {
    const std::string& path = m_local[file];
    KBL_LOG(4, "RecvResponseFile file=%s index=%d\n", path.c_str(), file);
    windows::createFolders(path.substr(0, windows::lastSeparator(path)));
    windows::FileReplacement copy(path);
    copy.write(content);
    if (!copy.commit()) {
        m_failure = {path, copy.error()};
        KBL_LOG(1, "%s can't be stored: %s", path.c_str(), copy.error().message().c_str());
        return false;
    }
    m_stored.insert(file);
    if (content.empty())
        m_missing.insert(file);
    else
        m_arrived.push_back(file);
    return true;
}

std::vector<int> FileDownload::TakeArrived() {
    std::lock_guard lock(m_lock);
    return std::exchange(m_arrived, {});
}

FileDownload::Event FileDownload::fail(Failure failure) {
    m_running = false;
    m_failure = std::move(failure);
    m_answer.reset();
    return kFailed;
}

FileDownload::Failure FileDownload::LastFailure() {
    std::lock_guard lock(m_lock);
    return m_failure;
}

}  // namespace opt_net
