#pragma once

#include <filesystem>

#include "cfgclient/wizard/ConfigWizardDialog.h"
#include "tests/support/Client.h"
#include "tests/support/ShownMessages.h"

// The setup wizard after a login, used as an installer does: only what can be seen is touched.
class WizardTest : public ClientTest {
  protected:
    WizardTest() {
        // What an earlier test has left of the client's own settings.
        std::filesystem::remove("clientConfig.ini");
        EXPECT_EQ(logIn(m_agent.port()), 1);
    }

    void open() { m_wizard = std::make_unique<QConfigWizardDialog>(), m_wizard->show(); }

    template <typename W = QWidget>
    W* find(const char* name) {
        W* widget = m_wizard->findChild<W*>(name);
        EXPECT_TRUE(widget && widget->isVisible()) << name;
        return widget;
    }
    void press(const char* button) { find<QAbstractButton>(button)->click(); }
    void press(QWizard::WizardButton button) {
        EXPECT_TRUE(m_wizard->button(button)->isVisible()) << button;
        m_wizard->button(button)->click();
    }
    void type(const char* edit, const QString& text) { find<QLineEdit>(edit)->setText(text); }

    // A page that lets the user go on.
    void next() {
        const int page = m_wizard->currentId();
        press(QWizard::NextButton);
        EXPECT_EQ(m_wizard->currentId(), page + 1) << m_messages.take().toStdString();
    }

    // Runs `action` as soon as a dialog of that class is open inside a page.
    template <typename Dialog>
    void whenInside(std::function<void(Dialog&)> action) {
        auto* timer = new QTimer;
        QObject::connect(timer, &QTimer::timeout, timer, [=, this] {
            auto* dialog = m_wizard->findChild<Dialog*>();
            if (!dialog || !dialog->isVisible()) return;
            timer->stop();
            timer->deleteLater();
            action(*dialog);
        });
        timer->start(1);
    }

    ShownMessages m_messages;
    FakeAgent m_agent{{"--all-addresses"}};
    std::unique_ptr<QConfigWizardDialog> m_wizard;
};
