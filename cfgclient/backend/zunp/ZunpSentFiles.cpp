#include "cfgclient/backend/zunp/ZunpSentFiles.h"

#include <algorithm>
#include <cstring>

#include "cfgclient/backend/zunp/ZunpMessage.h"

namespace opt_net {

void CZunpSentFiles::Add(const std::string& remoteName) {
    std::lock_guard lock(m_lock);
    m_names.push_back(remoteName);
}

void CZunpSentFiles::Begin() {
    std::lock_guard lock(m_lock);
    m_names.clear();
    m_answered = m_givenUp = 0;
    m_ended = false;
}

void CZunpSentFiles::End() {
    std::lock_guard lock(m_lock);
    m_ended = true;
    m_changed.notify_all();
}

std::vector<std::string> CZunpSentFiles::Await(std::chrono::milliseconds silence) {
    std::unique_lock lock(m_lock);
    auto settled = [this] { return std::min(std::max(m_answered, m_givenUp), m_names.size()); };
    for (bool heard = true; heard && !m_ended && settled() < m_names.size();) {
        heard = m_changed.wait_for(
            lock, silence, [&, before = m_answered] { return m_ended || m_answered > before; });
    }
    std::vector<std::string> missing(m_names.begin() + static_cast<std::ptrdiff_t>(settled()),
                                     m_names.end());
    m_givenUp = m_names.size();
    return missing;
}

int CZunpSentFiles::OnMessageCallBack(kbl::DSocketId, int, const char* data, int size,
                                      uint32_t* flags) {
    ZunpMsgHeader header;
    if (*flags != 0 || static_cast<size_t>(size) < sizeof header) return 0;
    memcpy(&header, data, sizeof header);
    if (header.kind != ZUNP_KIND_REPLY) return 0;
    std::lock_guard lock(m_lock);
    ++m_answered;
    m_changed.notify_all();
    return 0;
}

}  // namespace opt_net
