#include <QFileDialog>
#include <QStandardItemModel>
#include <QTableView>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/wizard/disk/DiskConfigDialog.h"
#include "cfgclient/wizard/disk/DisksizeConfigDialog.h"
#include "cfgclient/wizard/disk/ISCSIFormatDialog.h"
#include "platform/windows/Paths.h"
#include "tests/support/Client.h"
#include "tests/support/FullDisk.h"
#include "tests/support/ProgramFile.h"
#include "tests/support/ShownMessages.h"

namespace fs = std::filesystem;
using zunp_client::CDataCenter;
using zunp_client::IscsiDiskPortal;

namespace {

// The disk page beside a virtual-disk tool that writes down how it was called. The tool stands
// in the platform's folder, as the program does.
class Disks : public ClientTest {
  protected:
    Disks() {
        fs::remove_all(m_platform / "SS");
        fs::create_directories(m_platform / "SS");
        // The call is written down last: then the tool has done its work.
        std::ofstream(m_platform / "SS/TXVDTools")
            << "[ $1 = list ] && cat '" + m_folder.path("listing") + "'\nstat -c %a '" +
                   GetModulePath() + "'/CreateISCSIDisk.bat 2>&- >> '" + m_folder.path("rights") +
                   "'\n" + recorderScript(m_folder.path("calls"));
        fs::permissions(m_platform / "SS/TXVDTools", fs::perms::owner_all);
        m_folder.write("listing", "");
        m_folder.write("calls", "");
        std::ofstream("FormatISCSIDisk.bat").flush();
        CDataCenter::Instance()->GetSsConfig()->Load(SAMPLE_TREE "/SS/SS.xml", 0, nullptr);
    }

    void open(const std::vector<IscsiDiskPortal>& portals, const std::vector<std::string>& disks) {
        for (int list : {29, 37})
            CDataCenter::Instance()->GetSsConfig()->SetDiskLists(list, portals, disks);
        m_page = std::make_unique<QDiskConfigDialog>();
        m_page->show();
    }
    // Adds the file of a virtual disk as the user names it, and answers the question for the
    // size of a new one.
    void addVirtualDisk(const std::string& path, const QString& size = {}) {
        whenOpen<QFileDialog>([=](QFileDialog& dialog) {
            dialog.findChild<QLineEdit*>("fileNameEdit")->setText(path.c_str());
            QMetaObject::invokeMethod(&dialog, "accept");
        });
        if (!size.isEmpty()) answerSize(size);
        click(*m_page, "m_pushButtonAddTXVD");
    }
    void answerSize(const QString& size) {
        auto* timer = new QTimer(m_page.get());
        QObject::connect(timer, &QTimer::timeout, timer, [=, this] {
            auto* dialog = m_page->findChild<QDisksizeConfigDialog*>();
            if (!dialog || !dialog->isVisible()) return;
            timer->deleteLater();
            dialog->findChild<QLineEdit*>("m_lineEditDiskSize")->setText(size);
            click(*dialog, "m_pushButtonOK");
        });
        timer->start(1);
    }
    // The calls of the tool since the last look. Scripts that nobody waits for are awaited.
    void expectCalls(const std::string& calls) {
        await([&] { return m_folder.read("calls").size() >= calls.size(); });
        EXPECT_EQ(m_folder.read("calls"), calls);
        m_folder.write("calls", "");
    }
    // The table's rows, a line each, with "|" between the cells.
    static std::string rows(QWidget& window, const char* view) {
        QStringList result;
        const auto* model = window.findChild<QTableView*>(view)->model();
        for (int row = 0; row < model->rowCount(); ++row) {
            QStringList cells;
            for (int column = 0; column < model->columnCount(); ++column)
                cells << model->index(row, column).data().toString();
            result << cells.join('|');
        }
        return result.join('\n').toStdString();
    }
    std::string written(const std::string& path) const {
        std::string result = m_folder.path(path);
        std::replace(result.begin(), result.end(), '/', '\\');
        return result;
    }

    const fs::path m_platform = fs::path(GetModulePath()).parent_path();
    TempFolder m_folder;
    ShownMessages m_messages;
    std::unique_ptr<QDiskConfigDialog> m_page;
};

TEST_F(Disks, VirtualDisksAreMadeUnderAnyName) {
    if (GetDiskFreeSpaceMB(m_folder.path()) < 10 * 1024) GTEST_SKIP() << "too little free space";
    open({}, {written("missing & \"quoted\".tvd"), written("missing.tvd")});
    EXPECT_FALSE(m_page->CheckVirtualDisks());
    EXPECT_EQ(m_messages.take(), "Notice: The tvd file is not exist,please create it!");

    const std::string disk = m_folder.path("my disks & 100%.tvd");
    addVirtualDisk(disk, "10");
    const std::string client = fs::path(GetModulePath()).filename();
    expectCalls(client + " <createDisk> <" + disk + "> <10>\n" + client + " <format> <" + disk +
                "> <" + disk + "> <16> <q> <b>\n");
    EXPECT_EQ(rows(*m_page, "m_tableViewTXVD"), written("missing & \"quoted\".tvd") + "|-1\n" +
                                                    written("missing.tvd") + "|-1\n" +
                                                    written("my disks & 100%.tvd") + "|10");

    // Listed ones, whose names came from the server.
    m_page->findChild<QTableView*>("m_tableViewTXVD")->selectRow(0);
    answerSize("10");
    click(*m_page, "m_pushButtonVirtualDisk");
    EXPECT_TRUE(m_messages.take().startsWith("Notice: A name or password holds"));
    m_page->findChild<QTableView*>("m_tableViewTXVD")->selectRow(1);
    answerSize("10");
    click(*m_page, "m_pushButtonVirtualDisk");
    const std::string listed = m_folder.path("missing.tvd");
    expectCalls("SS <createDisk> <" + listed + "> <10>\nSS <format> <" + listed + "> <" + listed +
                "> <16> <q> <b>\n");
    EXPECT_EQ(m_messages.take(), "");
}

TEST_F(Disks, AScriptThatCannotBeWrittenIsTold) {
    if (GetDiskFreeSpaceMB(m_folder.path()) < 10 * 1024) GTEST_SKIP() << "too little free space";
    open({}, {});
    FullDisk disk(0);
    addVirtualDisk(m_folder.path("new.tvd"), "10");
    EXPECT_TRUE(m_messages.take().contains("CreateVirtualDisk.bat can't be written."));
    EXPECT_EQ(rows(*m_page, "m_tableViewTXVD"), "");
}

TEST_F(Disks, ExistingFilesAreTakenWithTheirSize) {
    open({}, {});
    for (auto [name, gib] : {std::pair("8.tvd", 8.0), {"10.tvd", 10.0}, {"12.tvd", 12.5}})
        fs::resize_file(m_folder.write(name, ""), static_cast<uintmax_t>(gib * (1 << 30)));
    addVirtualDisk(m_folder.path("8.tvd"));
    EXPECT_EQ(m_messages.take(), "Cfgdesk Tool: The size of disk file must larger than 10G!");
    addVirtualDisk(m_folder.path("10.tvd"));
    addVirtualDisk(m_folder.path("12.tvd"));
    EXPECT_EQ(m_messages.take(), "");
    addVirtualDisk(m_folder.path("10.tvd"));
    EXPECT_EQ(m_messages.take(), "Notice: The folder path is existed in the tableview!");
    EXPECT_EQ(rows(*m_page, "m_tableViewTXVD"),
              written("10.tvd") + "|10\n" + written("12.tvd") + "|12.5");
    EXPECT_TRUE(m_page->CheckVirtualDisks());

    m_page->SaveConfig();
    std::vector<IscsiDiskPortal> portals;
    std::vector<std::string> disks;
    CDataCenter::Instance()->GetSsConfig()->GetDiskLists(37, portals, disks);
    EXPECT_EQ(disks, std::vector({written("10.tvd"), written("12.tvd")}));
}

TEST_F(Disks, PortalsAreConnectedAndTheirDisksListed) {
    open({{"10.0.0.1:3260", "a\"&calc&\"", "p"}, {"10.0.0.2:3260", "a b & c", "100%"}}, {});
    m_folder.write("listing", "[[TXVD List]]\nlisted\tiqn.d (30.00GB)\n");
    whenOpen<QISCSIFormatDialog>([&](QISCSIFormatDialog& dialog) {
        EXPECT_EQ(rows(dialog, "m_tableViewFormat"), "|listed|iqn.d|");
        m_page->CloseFormatDialog();
    });
    click(*m_page, "m_pushButtonISCSIDisk");
    expectCalls("SS <addPortal> <10.0.0.2> <3260> <a b & c> <100%>\nSS <list>\n");
    EXPECT_EQ(m_folder.read("rights"), "600\n");
    EXPECT_FALSE(fs::exists("CreateISCSIDisk.bat"));

    m_page->findChild<QTableView*>("m_tableViewISCSI")->selectRow(0);
    click(*m_page, "m_pushButtonISCSIDisk");
    EXPECT_TRUE(m_messages.take().startsWith("Notice: A name or password holds"));
    expectCalls("");
}

TEST_F(Disks, ChosenDisksAreFormattedInTheirOrder) {
    for (const char* disk : {"A", "B", "C", "D", "E", "listed"})
        CDataCenter::Instance()->GetDiskInfoList()->RemoveDisk(disk);
    std::ofstream("Txvd_File") << R"([[Disk List]]
A&b%1	iqn.a&b%2 (20.00GB)
B	E: (20.00GB)
C	IQN.c (20.00GB)
D"	 (20.00GB)
[[TXVD List]]
E	iqn.e (30.00GB)
)";
    QISCSIFormatDialog dialog;
    auto tick = [&](const char* view, const char* disk) {
        auto* table = dialog.findChild<QTableView*>(view);
        auto* model = static_cast<QStandardItemModel*>(table->model());
        const QList<QStandardItem*> found = model->findItems(disk, Qt::MatchExactly, 1);
        ASSERT_EQ(found.size(), 1) << disk;
        model->item(found[0]->row(), 0)->setCheckState(Qt::Checked);
    };
    auto removeRow = [&](int row) {
        dialog.findChild<QTableView*>("m_tableViewToFormat")->selectRow(row);
        click(dialog, "m_pushButtonBack");
    };
    EXPECT_EQ(rows(dialog, "m_tableViewUnFormat"), "|A&b%1|iqn.a&b%2|20.00GB\n|D\"||20.00GB");
    click(dialog, "m_pushButtonTo");
    EXPECT_EQ(m_messages.take(), "Cfgdesk Tool: Please select a item!");
    click(dialog, "m_pushButtonFormat");
    EXPECT_EQ(m_messages.take(), "Cfgdesk Tool: Please add the disk to format!");

    tick("m_tableViewFormat", "E");
    tick("m_tableViewUnFormat", "D\"");
    click(dialog, "m_pushButtonTo");
    tick("m_tableViewUnFormat", "A&b%1");
    tick("m_tableViewFormat", "E");
    click(dialog, "m_pushButtonTo");
    EXPECT_EQ(m_messages.take(), "Notice: The disk path is existed!");
    EXPECT_EQ(rows(dialog, "m_tableViewToFormat"), "|D\"\n|E\n|A&b%1");

    click(dialog, "m_pushButtonFormat");
    EXPECT_TRUE(m_messages.take().contains("Notice: A name or password holds"));
    removeRow(0);
    click(dialog, "m_pushButtonFormat");
    expectCalls(
        "SS <format> <E> <iqn.e> <16> <q> <b>\n"
        "SS <format> <A&b%1> <iqn.a&b%2> <16> <q> <b>\nSS <list>\n");

    // Without its script an installation formats nothing.
    fs::remove("FormatISCSIDisk.bat");
    click(dialog, "m_pushButtonFormat");
    EXPECT_FALSE(fs::exists("FormatISCSIDisk.bat"));
    removeRow(1);
    removeRow(0);
    EXPECT_FALSE(dialog.findChild<QWidget*>("m_pushButtonBack")->isEnabled());
}

TEST_F(Disks, NothingIsFormattedWithoutConsent) {
    std::ofstream("Txvd_File") << "[[TXVD List]]\nE\tiqn.e (30.00GB)\n";
    QISCSIFormatDialog dialog;
    auto* table = dialog.findChild<QTableView*>("m_tableViewFormat");
    static_cast<QStandardItemModel*>(table->model())->item(0, 0)->setCheckState(Qt::Checked);
    click(dialog, "m_pushButtonTo");
    QString question;
    setMessageAnswer([&](const QString&, const QString& text) { return question = text, false; });
    click(dialog, "m_pushButtonFormat");
    EXPECT_TRUE(question.startsWith("Are you sure to format the disk")) << question.toStdString();
    EXPECT_EQ(fs::file_size("FormatISCSIDisk.bat"), 0u);
}

}  // namespace
