#include "cfgclient/backend/zunp/ZunpSentFiles.h"

#include <strings.h>

#include <algorithm>
#include <cstring>

#include "cfgclient/backend/zunp/ZunpMessage.h"

namespace opt_net {
namespace {

// All other texts are the agent's own business.
bool isRefusal(const std::string& answer) {
    return strncasecmp(answer.c_str(), "fail", 4) == 0 ||
           strncasecmp(answer.c_str(), "err", 3) == 0;
}

}  // namespace

void CZunpSentFiles::Add(const std::string& remoteName) {
    std::lock_guard lock(m_lock);
    m_names.push_back(remoteName);
}

void CZunpSentFiles::Begin() {
    std::lock_guard lock(m_lock);
    m_names.clear();
    m_refusals.clear();
    m_answered = m_givenUp = 0;
    m_ended = false;
    m_error = 0;
}

void CZunpSentFiles::End(int error) {
    std::lock_guard lock(m_lock);
    m_ended = true;
    m_error = error;
    m_changed.notify_all();
}

bool CZunpSentFiles::AwaitFirst(std::chrono::milliseconds time) {
    std::unique_lock lock(m_lock);
    return m_changed.wait_for(
        lock, time, [this] { return m_ended || m_answered > 0 || m_givenUp == m_names.size(); });
}

SentFiles CZunpSentFiles::Await(std::chrono::milliseconds silence) {
    std::unique_lock lock(m_lock);
    auto settled = [this] { return std::min(std::max(m_answered, m_givenUp), m_names.size()); };
    for (bool heard = true; heard && !m_ended && settled() < m_names.size();) {
        heard = m_changed.wait_for(
            lock, silence, [&, before = m_answered] { return m_ended || m_answered > before; });
    }
    SentFiles result;
    result.unanswered.assign(m_names.begin() + static_cast<std::ptrdiff_t>(settled()),
                             m_names.end());
    for (auto& [place, answer] : m_refusals)
        if (place < m_names.size()) result.refused[m_names[place]] = std::move(answer);
    m_refusals.clear();
    result.unconfirmed = !result.unanswered.empty() && m_answered == 0 && m_error == 0;
    m_givenUp = m_names.size();
    return result;
}

bool CZunpSentFiles::AwaitEnd(std::chrono::milliseconds time) {
    std::unique_lock lock(m_lock);
    return m_changed.wait_for(lock, time, [this] { return m_ended; });
}

int CZunpSentFiles::OnMessageCallBack(kbl::DSocketId, int, const char* data, int size,
                                      uint32_t* flags) {
    ZunpMsgHeader header;
    if (*flags != 0 || static_cast<size_t>(size) < sizeof header) return 0;
    memcpy(&header, data, sizeof header);
    if (header.kind != ZUNP_KIND_REPLY) return 0;
    const size_t width = std::min(static_cast<size_t>(size) - kBodyOffset, kStatusWidth);
    std::string answer(fieldText(data + kBodyOffset, width));
    std::lock_guard lock(m_lock);
    if (isRefusal(answer)) m_refusals[m_answered] = std::move(answer);
    ++m_answered;
    m_changed.notify_all();
    return 0;
}

}  // namespace opt_net
