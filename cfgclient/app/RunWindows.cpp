#include "cfgclient/app/RunWindows.h"

#include <QApplication>

#include "cfgclient/backend/zunp/QtClientNetExceptNotify.h"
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
    QApplication::exec();
}
