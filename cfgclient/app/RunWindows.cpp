#include "cfgclient/app/RunWindows.h"

#include <QApplication>

#include "cfgclient/backend/zunp/QtClientNetExceptNotify.h"
#include "cfgclient/backend/zunp/ZunpNetClient.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/shell/LoginDialog.h"

void runWindows(opt_net::CQtClientNetExceptNotify& notifier) {
    QLoginDialog login;
    notifier.SetReceiver(&login);
    int result;
    do {
        result = login.exec();
    } while (result == -1 || result == -2);
    if (result != QDialog::Accepted) return;

    QMainDialog window;
    window.AddPages(legacyPages());
    notifier.SetReceiver(&window);
    window.show();
    if (!opt_net::CZunpNetClient::Instance()->IsConnected()) {
        // The loss may have been told to either of them, or to nobody.
        QCoreApplication::removePostedEvents(&login, QEvent::MetaCall);
        QCoreApplication::removePostedEvents(&window, QEvent::MetaCall);
        QMetaObject::invokeMethod(&window, "OnNotifyErr", Qt::QueuedConnection);
    }
    QApplication::exec();
}
