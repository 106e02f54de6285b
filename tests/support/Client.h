#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <QAbstractButton>
#include <QApplication>
#include <QLineEdit>
#include <QTimer>
#include <functional>
#include <memory>

#include "cfgclient/backend/zunp/QtClientNetExceptNotify.h"
#include "cfgclient/backend/zunp/ZunpNetClient.h"
#include "cfgclient/shell/GetFileThread.h"
#include "cfgclient/shell/LoginDialog.h"
#include "cfgclient/shell/SystemUtil.h"
#include "tests/support/FakeAgent.h"

// Runs `action` as soon as a modal window of that class is open and `ready` for it.
template <typename Window>
void whenOpen(
    std::function<void(Window&)> action,
    std::function<bool(Window&)> ready = [](Window&) { return true; }) {
    auto* timer = new QTimer;
    QObject::connect(timer, &QTimer::timeout, timer, [=] {
        auto* window = qobject_cast<Window*>(QApplication::activeModalWidget());
        if (!window || !window->isVisible() || !ready(*window)) return;
        timer->stop();
        timer->deleteLater();
        action(*window);
    });
    timer->start(1);
}

inline void click(QWidget& window, const char* button) {
    window.findChild<QAbstractButton*>(button)->click();
}

// Waits, with the window's events going on, for something that is sure to come.
inline void await(const std::function<bool()>& condition) {
    while (!condition()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents, 10);
}

// What start-up sets up around the windows of the client. Its working folder is the test
// program's own, where the copies of the server's files go too.
class ClientTest : public testing::Test {
  protected:
    ClientTest() {
        EXPECT_EQ(chdir(GetModulePath().c_str()), 0);
        auto client = opt_net::CZunpNetClient::Instance();
        client->SetNotify(m_notifier.GetNotify());
        client->SetPatience(std::chrono::seconds(3));
        openLogin();
    }
    ~ClientTest() override {
        m_login.reset();
        QGetFileThread::Instance()->wait();
        opt_net::CZunpNetClient::ReleaseInstance();
        QGetFileThread::DestroyInstance();
    }

    // A new login dialog. The program itself has one, and ends some time after its success.
    void openLogin() {
        m_login.reset();
        m_login = std::make_unique<QLoginDialog>();
        m_notifier.SetReceiver(m_login.get());
    }

    // Logs in to an agent through the dialog and returns the dialog's result.
    int logIn(int port) {
        whenOpen<QLoginDialog>([=](QLoginDialog& dialog) {
            dialog.findChild<QLineEdit*>("m_lineEditPort")->setText(QString::number(port));
            click(dialog, "pushButton_Login");
        });
        return m_login->exec();
    }

    opt_net::CQtClientNetExceptNotify m_notifier;
    std::unique_ptr<QLoginDialog> m_login;
};
