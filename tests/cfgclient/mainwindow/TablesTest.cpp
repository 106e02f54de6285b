#include <QFileDialog>
#include <QHeaderView>

#include "cfgclient/mainwindow/PicPathAddDialog.h"
#include "cfgclient/shell/WaitDialog.h"
#include "tests/cfgclient/mainwindow/MainWindowTest.h"

namespace {

class Tables : public MainWindowTest {
  protected:
    static QString rows(const QAbstractItemModel& model) {
        QStringList texts;
        for (int row = 0; row < model.rowCount(); ++row)
            texts << model.index(row, 1).data().toString();
        return texts.join(' ');
    }
    void addFolder(const QString& folder) {
        whenOpen<QPicPathAddDialog>([=](QPicPathAddDialog& dialog) {
            dialog.findChild<QLineEdit*>("m_lineEditPicPath")->setText(folder);
            click(dialog, "m_pushButtonOK");
        });
        find<QAbstractButton>("m_pushButtonPicPathAdd")->click();
    }

    ShownMessages m_messages;
};

TEST_F(Tables, PictureFoldersAreAddedOnceAndNeverAllRemoved) {
    open();
    auto* remove = find<QAbstractButton>("m_pushButtonPicPathDel");
    remove->click();  // before the page is set up
    QStandardItemModel& folders = picturePaths({"D:\\one", "D:\\图片"});
    EXPECT_TRUE(find<QTableView>("m_tableViewPicPath")->isColumnHidden(0));

    addFolder("d:\\ONE");
    EXPECT_EQ(m_messages.take(), "Notice: The folder path is existed!");
    addFolder("E:\\new");
    EXPECT_EQ(rows(folders), "D:\\one D:\\图片 E:\\new");
    remove->click();
    EXPECT_EQ(m_messages.take(), "Cfgdesk Tool: Please select a item!");
    for (int i = 0; i < 3; ++i) {
        find<QTableView>("m_tableViewPicPath")->selectRow(0);
        remove->click();
    }
    EXPECT_EQ(rows(folders), "E:\\new");
    EXPECT_EQ(m_messages.take(), "Cfgdesk Tool: It is the last one ,can not delete!");
}

TEST_F(Tables, APictureFolderIsChosenNotTyped) {
    QPicPathAddDialog dialog(nullptr);
    dialog.show();
    auto* path = dialog.findChild<QLineEdit*>("m_lineEditPicPath");
    EXPECT_FALSE(path->isEnabled());
    for (bool accept : {true, false}) {
        whenOpen<QFileDialog>([=](QFileDialog& chooser) {
            chooser.selectFile(GetModulePath().c_str());
            accept ? static_cast<QDialog&>(chooser).accept() : chooser.reject();
        });
        click(dialog, "m_pushButtonBrowse");
        EXPECT_EQ(path->text(),
                  accept ? QString(GetModulePath().c_str()).replace('/', '\\') : QString());
    }
    click(dialog, "m_pushButtonOK");
    EXPECT_EQ(m_messages.take(), "Notice: Folder can not be empty.");
    EXPECT_TRUE(dialog.isVisible());
    click(dialog, "m_pushButtonCancel");
    EXPECT_EQ(dialog.result(), 0);
    EXPECT_FALSE(dialog.isVisible());
}

// The two tables of the disk page, and the server's disks.
class DiskTables : public Tables {
  protected:
    void open(const std::vector<std::string>& options) {
        m_agent = std::make_unique<FakeAgent>(options);
        ASSERT_EQ(logIn(m_agent->port()), 1);
        MainWindowTest::open();
        m_offered = find<QTableView>("m_tableView");
        m_chosen = find<QTableView>("m_tableViewTo");
        m_window->InitDiskTable(m_offered, &m_offeredDisks);
        m_window->InitDiskTable(m_chosen, &m_chosenDisks);
        addDisk("Disk1");
        addDisk("Disk2");
    }
    void addDisk(const QString& disk) {
        QMetaObject::invokeMethod(m_window.get(), "AddOrUpdate", Q_ARG(QTableView*, m_offered),
                                  Q_ARG(QStandardItemModel*, m_offeredDisks), Q_ARG(QString, disk));
    }
    void choose() { m_window->MoveSelectedDisk(m_offered, m_chosen, m_chosenDisks); }

    std::unique_ptr<FakeAgent> m_agent;
    QTableView *m_offered, *m_chosen;
    QStandardItemModel *m_offeredDisks, *m_chosenDisks;
};

TEST_F(DiskTables, ADiskMovesOnceItIsFormatted) {
    open({"--all-addresses", "--format-step", "100"});
    EXPECT_EQ(m_offered->columnWidth(0), 20);
    choose();
    EXPECT_EQ(m_messages.take(), "Cfgdesk Tool: Please select a item!");
    m_offered->selectRow(0);
    choose();
    EXPECT_EQ(rows(*m_offeredDisks), "Disk2");
    EXPECT_EQ(rows(*m_chosenDisks), "Disk1");
    EXPECT_TRUE(m_chosen->indexWidget(m_chosenDisks->index(0, 0)));
    EXPECT_NE(m_agent->log().find("format Disk1"), std::string::npos) << m_agent->log();
}

TEST_F(DiskTables, ADiskStaysWhenTheConnectionIsLost) {
    open({"--all-addresses", "--format-step", "0"});
    m_offered->selectRow(0);
    whenOpen<QWaitDialog>([&](QWaitDialog&) { m_agent->stop(); });
    choose();
    EXPECT_EQ(rows(*m_offeredDisks), "Disk1 Disk2");
    EXPECT_EQ(rows(*m_chosenDisks), "");
    await([&] { return !m_window->isVisible(); });
    EXPECT_EQ(m_messages.take(), "Cfgdesk Tool: PLX net cut down");
}

}  // namespace
