#include "cfgclient/app/RunWindows.h"

#include "tests/support/Client.h"
#include "tests/support/ShownMessages.h"

namespace {

void logInTo(const FakeAgent& agent, QLoginDialog& dialog) {
    dialog.findChild<QLineEdit*>("m_lineEditPort")->setText(QString::number(agent.port()));
    click(dialog, "pushButton_Login");
}

// From inside a login: runs `use` when it has failed.
void whenLoginIsBack(std::function<void(QLoginDialog&)> use) {
    whenOpen<QLoginDialog>(std::move(use), [](QLoginDialog& login) {
        return login.findChild<QAbstractButton*>("pushButton_Login")->isEnabled();
    });
}

// Runs `use` once, with the main window as soon as it is there.
void whenMainWindowOpens(std::function<void(QWidget& window)> use) {
    auto* timer = new QTimer;
    QObject::connect(timer, &QTimer::timeout, timer, [=] {
        for (QWidget* window : QApplication::topLevelWidgets()) {
            if (!window->inherits("QMainDialog") || !window->isVisible()) continue;
            timer->stop();
            timer->deleteLater();
            return use(*window);
        }
    });
    timer->start(1);
}

TEST_F(ClientTest, TheMainWindowFollowsALoginThatSucceeds) {
    m_login.reset();
    ShownMessages messages;
    FakeAgent refusing({"--all-addresses", "--refuse"});
    FakeAgent agent({"--all-addresses"});
    whenOpen<QLoginDialog>([&](QLoginDialog& dialog) {
        whenLoginIsBack([&](QLoginDialog& again) { logInTo(agent, again); });
        logInTo(refusing, dialog);
    });
    bool closed = false;
    whenMainWindowOpens([&](QWidget& window) { closed = window.close(); });
    runWindows(m_notifier);
    EXPECT_TRUE(closed);
}

TEST_F(ClientTest, AConnectionLostDuringASaveEndsTheProgram) {
    m_login.reset();
    ShownMessages messages;
    FakeAgent agent({"--all-addresses"});
    whenOpen<QLoginDialog>([&](QLoginDialog& dialog) { logInTo(agent, dialog); });
    whenMainWindowOpens([&](QWidget& window) {
        for (const char* edit : {"m_editSGSLocalPath", "m_editQrtFtsLocalPath"})
            window.findChild<QLineEdit*>(edit)->setText(GetModulePath().c_str());
        whenOpen<QWaitDialog>([&](QWaitDialog&) { agent.stop(); });
        click(window, "m_pushButtonSave");
    });
    runWindows(m_notifier);
    EXPECT_TRUE(messages.take().contains("PLX net cut down"));
}

TEST_F(ClientTest, AConnectionLostBehindTheLoginClosesTheMainWindow) {
    m_login.reset();
    ShownMessages messages;
    // The second one follows the last file, while the login dialog still shows its success.
    FakeAgent agent({"--all-addresses", "--leave-at", "2"});
    whenOpen<QLoginDialog>([&](QLoginDialog& dialog) {
        // Or the loss is quicker, and the login is there again.
        whenLoginIsBack([](QLoginDialog& again) { click(again, "pushButton_Exit"); });
        logInTo(agent, dialog);
    });
    runWindows(m_notifier);
    EXPECT_EQ(messages.take(), "Cfgdesk Tool: PLX net cut down");
}

TEST_F(ClientTest, LeavingTheLoginEndsTheProgram) {
    m_login.reset();
    whenOpen<QLoginDialog>([](QLoginDialog& dialog) { click(dialog, "pushButton_Exit"); });
    runWindows(m_notifier);
}

}  // namespace
