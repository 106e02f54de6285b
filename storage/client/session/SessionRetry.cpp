#include "storage/client/session/ServerSession.h"
#include "storage/client/session/SessionLog.h"

// The requests that a session keeps until they can be delivered.
namespace Norvale::ZELK {

bool ServerSession::putRequest(const PacketPtr& request) {
    std::lock_guard lock(m_retryMutex);
    if (m_isRetryOver) return false;
    m_retryList.push_back(request);
    SESSION_LOG(Warn, 0, "retry list size:%zu", m_retryList.size());
    return true;
}

void ServerSession::handleRsp(PacketPtr request, PacketPtr response) {
    bool isLinkComing = !response && getState() < loggedIn;
    if (!isLinkComing || !putRequest(request)) onLateAnswer(request, response);
}

void ServerSession::resendAllReq() {
    std::lock_guard lock(m_retryMutex);
    m_retryList.remove_if([this](const PacketPtr& request) {
        const Resending when = whenToResend(request);
        return when == kNever || (when == kNow && resend(request));
    });
}

bool ServerSession::resend(const PacketPtr& request) {
    request->setSequence(getSequence());
    request->printPacket();  // before the stream has it
    const int cmd = request->getPktCmd(), type = request->getPktType();
    const bool isNotify = type == kNotify;
    const int result =
        isNotify ? sendNotify(request) : callLater(request, {&ServerSession::handleRsp, this});
    if (result > 0) {
        SESSION_LOG(Info, 0, "resend ok cmd %d type %d", cmd, type);
        return true;
    }
    SESSION_LOG(Error, 0, "%s", isNotify ? "resend notify error" : "failed to resend Message");
    SESSION_LOG(Error, 0, "resend failed cmd %d type %d", cmd, type);
    return false;
}

void ServerSession::checkAllReq() {
    std::list<PacketPtr> expired;
    {
        std::lock_guard lock(m_retryMutex);
        for (auto each = m_retryList.begin(); each != m_retryList.end();) {
            auto request = each++;
            if (isExpired(*request)) expired.splice(expired.end(), m_retryList, request);
        }
    }
    for (const PacketPtr& request : expired) onLateAnswer(request, nullptr);
}

// When the session ends: nobody delivers them any more.
void ServerSession::dropAllReq() {
    std::list<PacketPtr> requests;
    {
        std::lock_guard lock(m_retryMutex);
        m_isRetryOver = true;
        requests.swap(m_retryList);
    }
    for (const PacketPtr& request : requests) {
        SESSION_LOG(Warn, 0, "pop out cmd %d type %d", request->getPktCmd(), request->getPktType());
        onLateAnswer(request, nullptr);
    }
}

}  // namespace Norvale::ZELK
