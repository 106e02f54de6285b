#include "cfgclient/backend/zunp/QtClientNetExceptNotify.h"

namespace opt_net {

void CClientNetExceptNotify::OnNetErr(kbl::DSocketId socket, int error) {
    if (m_owner) m_owner->EmitNotifyErr(socket, error);
}
void CClientNetExceptNotify::OnHeartErr(kbl::DSocketId socket, int error) {
    if (m_owner) m_owner->EmitNotifyHeartErr(socket, error);
}

int CQtClientNetExceptNotify::SetReceiver(QObject* receiver) {
    kbl::DMutexGuard lock(m_lock);
    if (m_receiver) {
        disconnect(this, SIGNAL(notifyErr()), m_receiver, SLOT(OnNotifyErr()));
        disconnect(this, SIGNAL(notifyHeartErr()), m_receiver, SLOT(OnNotifyHeartErr()));
    }
    m_receiver = receiver;
    if (m_receiver) {
        connect(this, SIGNAL(notifyErr()), m_receiver, SLOT(OnNotifyErr()));
        connect(this, SIGNAL(notifyHeartErr()), m_receiver, SLOT(OnNotifyHeartErr()));
    }
    return 0;
}

int CQtClientNetExceptNotify::EmitNotifyErr(kbl::DSocketId, int) {
    kbl::DMutexGuard lock(m_lock);
    emit notifyErr();
    return 0;
}

int CQtClientNetExceptNotify::EmitNotifyHeartErr(kbl::DSocketId, int) {
    kbl::DMutexGuard lock(m_lock);
    emit notifyHeartErr();
    return 0;
}

}  // namespace opt_net
