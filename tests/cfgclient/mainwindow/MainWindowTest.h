#pragma once

#include <QAbstractButton>
#include <QStandardItemModel>
#include <QTableView>

#include "cfgclient/mainwindow/MainDialog.h"
#include "tests/support/Client.h"
#include "tests/support/ShownMessages.h"

// The main window as start-up opens it after a login.
class MainWindowTest : public ClientTest {
  protected:
    ~MainWindowTest() override { m_notifier.SetReceiver(nullptr); }

    void open() {
        m_window = std::make_unique<QMainDialog>();
        m_notifier.SetReceiver(m_window.get());
        m_window->show();
    }

    template <typename W = QWidget>
    W* find(const char* name) {
        W* widget = m_window->findChild<W*>(name);
        EXPECT_TRUE(widget) << name;
        return widget;
    }
    // As the user does: only what can be seen can be used.
    void press(const char* button) {
        EXPECT_TRUE(find(button)->isVisible()) << button;
        find<QAbstractButton>(button)->click();
    }
    void type(const char* edit, const QString& text) {
        EXPECT_TRUE(find(edit)->isVisible()) << edit;
        find<QLineEdit>(edit)->setText(text);
    }

    ServicePage& page(PageId id) { return m_window->page(id); }

    // Sets up the table of picture folders, which its page would do.
    QStandardItemModel& picturePaths(std::vector<std::string> folders) {
        QTableView* view = m_window->ui.m_tableViewPicPath;
        m_window->InitPicPathTable(view, &m_window->m_state.pictureFolderRows);
        m_window->m_state.pictureFolders = folders;
        m_window->UpdatePicPathTable(view, m_window->m_state.pictureFolderRows, folders);
        return *m_window->m_state.pictureFolderRows;
    }

    std::unique_ptr<QMainDialog> m_window;
};
