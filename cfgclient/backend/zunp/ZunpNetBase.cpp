#include "cfgclient/backend/zunp/ZunpNetBase.h"

#include "cfgclient/backend/zunp/EngineUse.h"

namespace opt_net {

CZunpNetBase::CZunpNetBase() {
    StartNetEngine();
}

CZunpNetBase::~CZunpNetBase() {
    releaseEngine();
}

void CZunpNetBase::releaseEngine() {
    if (m_usesEngine.exchange(false)) StopNetEngine();
}

kbl::DRef<CZunpSession> CZunpNetBase::sessionOf(kbl::DSocketId socket) {
    kbl::DMutexGuard lock(m_lock);
    for (const auto& [index, session] : m_sessions)
        if (session->GetSocket() == socket) return session;
    return {};
}

int CZunpNetBase::Send(kbl::DSocketId socket, const void* data, int length) {
    if (length < 1) return -1;
    kbl::DMutexGuard message(m_messageLock);
    kbl::DRef<CZunpSession> session = sessionOf(socket);
    return session ? session->SendBlock(data, length) : -1;
}

}  // namespace opt_net
