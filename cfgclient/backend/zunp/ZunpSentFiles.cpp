#include "cfgclient/backend/zunp/ZunpSentFiles.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "cfgclient/backend/zunp/ZunpMessage.h"
#include "platform/windows/LetterCase.h"

namespace opt_net {
namespace {

// All other texts are the agent's own business.
bool isRefusal(const std::string& answer) {
    return windows::isSameName(answer.substr(0, 4), "fail") ||
           windows::isSameName(answer.substr(0, 3), "err");
}

}  // namespace

void CZunpSentFiles::Add(std::string_view remoteName, uint32_t requestNumber) {
    std::lock_guard lock(m_lock);
    m_files.push_back({std::string(remoteName), requestNumber});
}

void CZunpSentFiles::AddLogin() {
    std::lock_guard lock(m_lock);
    ++m_openLogins;
}

void CZunpSentFiles::Begin() {
    std::lock_guard lock(m_lock);
    m_files.clear();
    m_refused.clear();
    m_answers = 0;
    m_openLogins = 0;
    m_numbered = m_ended = false;
    m_error = 0;
}

void CZunpSentFiles::End(int error) {
    std::lock_guard lock(m_lock);
    m_ended = true;
    m_error = error;
    m_changed.notify_all();
}

bool CZunpSentFiles::isComplete() const {
    return std::ranges::all_of(m_files, &File::isAnswered);
}

bool CZunpSentFiles::AwaitFirst(std::chrono::milliseconds time) {
    std::unique_lock lock(m_lock);
    return m_changed.wait_for(lock, time,
                              [this] { return m_ended || m_answers > 0 || m_files.empty(); });
}

SentFiles CZunpSentFiles::Await(std::chrono::milliseconds silence) {
    std::unique_lock lock(m_lock);
    for (bool heard = true; heard && !m_ended && !isComplete();) {
        heard = m_changed.wait_for(
            lock, silence, [&, before = m_answers] { return m_ended || m_answers > before; });
    }
    SentFiles result;
    if (!isComplete())
        for (const File& file : m_files)
            if (!file.isAnswered || !(m_numbered || m_ended))
                result.unanswered.push_back(file.name);
    result.refused = std::exchange(m_refused, {});
    const bool isRead = m_ended ? m_error == 0 : m_openLogins == 0;
    result.unconfirmed = !result.unanswered.empty() && m_answers == 0 && isRead;
    m_files.clear();
    return result;
}

bool CZunpSentFiles::AwaitEnd(std::chrono::milliseconds time) {
    std::unique_lock lock(m_lock);
    return m_changed.wait_for(lock, time, [this] { return m_ended; });
}

int CZunpSentFiles::OnMessageCallBack(kbl::DSocketId, int command, const char* data, int size,
                                      uint32_t* flags) {
    ZunpMsgHeader header;
    if (*flags != 0 || static_cast<size_t>(size) < sizeof header) return 0;
    memcpy(&header, data, sizeof header);
    if (header.kind != ZUNP_KIND_REPLY) return 0;
    const size_t width = std::min(static_cast<size_t>(size) - kBodyOffset, kStatusWidth);
    std::string answer(fieldText(data + kBodyOffset, width));
    std::lock_guard lock(m_lock);
    if (command == ZUNP_CMD_HEARTBEAT) {
        --m_openLogins;
        return 0;
    }
    auto file = std::ranges::find(m_files, header.sequence, &File::number);
    if (header.sequence != 0 && file != m_files.end())
        m_numbered = true;
    else if (!m_numbered)
        file = std::ranges::find(m_files, false, &File::isAnswered);
    if (file == m_files.end()) return 0;
    file->isAnswered = true;
    if (isRefusal(answer)) m_refused[file->name] = std::move(answer);
    ++m_answers;
    m_changed.notify_all();
    return 0;
}

}  // namespace opt_net
