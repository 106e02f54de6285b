#pragma once

#include <QObject>
#include <QPointer>

#include "cfgclient/backend/zunp/NetExceptNotify.h"
#include "platform/kbl/Mutex.h"

namespace opt_net {

class CQtClientNetExceptNotify;

// Hands each lost connection to the object that turns it into a signal.
class CClientNetExceptNotify : public CNetExceptNotify {
  public:
    explicit CClientNetExceptNotify(CQtClientNetExceptNotify* owner) : m_owner(owner) {}
    void OnNetErr(kbl::DSocketId socket, int error) override;
    void OnHeartErr(kbl::DSocketId socket, int error) override;

  private:
    CQtClientNetExceptNotify* m_owner;
};

// Tells the window that is open of lost connections, on that window's own thread. Lives
// until the protocol client has been released or has forgotten it.
class CQtClientNetExceptNotify : public QObject {
    Q_OBJECT

  public:
    CQtClientNetExceptNotify() : m_notify(this) {}

    // The receiver, or null, has the slots OnNotifyErr() and OnNotifyHeartErr().
    virtual int SetReceiver(QObject* receiver);
    virtual int EmitNotifyErr(kbl::DSocketId socket, int error);
    virtual int EmitNotifyHeartErr(kbl::DSocketId socket, int error);

    // For CZunpNetClient::SetNotify.
    CNetExceptNotify* GetNotify() { return &m_notify; }

  signals:
    void notifyErr();
    void notifyHeartErr();

  private:
    kbl::DMutex m_lock;  // guards the receiver
    QPointer<QObject> m_receiver;
    CClientNetExceptNotify m_notify;
};

}  // namespace opt_net
