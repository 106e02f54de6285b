#include "cfgclient/wizard/VotaDialog.h"

#include <QPushButton>

#include "cfgclient/backend/documents/DataCenter.h"
#include "platform/windows/Paths.h"
#include "tests/support/Client.h"
#include "tests/support/ShownMessages.h"

using zunp_client::CDataCenter;

namespace {

struct VotaDialog : testing::Test {
    VotaDialog() {
        // The dialog's web server stands beside the program's folder.
        EXPECT_EQ(chdir(GetModulePath().c_str()), 0);
        windows::createFolders("../tomcat/conf");
        windows::createFolders("../tomcat/webapps1/publish/WEB-INF/classes");
        windows::writeFileWhole(
            kServer, "<Server><Service name='Catalina'><C port='8080'/></Service></Server>");
        windows::writeFileWhole(kPush, "pushUrl=http://10.0.0.1:8080/push\n");
        const std::string sgs = SAMPLE_TREE "/J-SGS/properties/sgs.properties";
        int status = 0;
        documents->GetSGSConfig()->Load(sgs.c_str(), static_cast<int>(sgs.size()), &status);
        QObject::connect(&dialog, &QConfigWizardVotaDlg::sgnUpdateIp, [this] { ++updates; });
        dialog.SetIp("10.0.0.7");
        dialog.LoadConfig();
        dialog.show();
    }
    std::string reportAddress() {
        std::string address;
        documents->GetSGSConfig()->GetValue(1, address);
        return address;
    }
    QString text(const char* name) { return dialog.findChild<QLineEdit*>(name)->text(); }
    static std::string read(const char* path) {
        std::string content;
        windows::readFileWhole(path, content);
        return content;
    }

    static constexpr char kServer[] = "../tomcat/conf/server.xml";
    static constexpr char kPush[] =
        "../tomcat/webapps1/publish/WEB-INF/classes/configurations.properties";
    CDataCenter* documents = CDataCenter::Instance();
    QConfigWizardVotaDlg dialog;
    int updates = 0;
};

TEST_F(VotaDialog, SetsTheAddressAndLaterTheWebServersPort) {
    EXPECT_EQ(text("m_editVotaPort"), "8080");
    EXPECT_EQ(text("m_editVotaIP"), "10.0.0.7");
    const std::string server = read(kServer);
    dialog.SaveTomcatConfig();
    EXPECT_EQ(read(kServer), server);
    dialog.findChild<QLineEdit*>("m_editVotaPort")->setText("8090");
    click(dialog, "m_btnVotaOk");
    EXPECT_FALSE(dialog.isVisible());
    EXPECT_EQ(updates, 1);
    EXPECT_NE(reportAddress().find("10.0.0.7"), std::string::npos);

    EXPECT_EQ(read(kPush), "pushUrl=http://10.0.0.1:8080/push\n");
    dialog.LoadConfig();  // when it is opened again
    EXPECT_EQ(text("m_editVotaPort"), "8090");
    dialog.SaveTomcatConfig();
    EXPECT_EQ(read(kPush), "pushUrl=http://10.0.0.1:8090/push\n");
    EXPECT_NE(read(kServer).find("8090"), std::string::npos);
}

TEST_F(VotaDialog, AnEmptyPortChangesNothing) {
    ShownMessages messages;
    const std::string before = reportAddress();
    dialog.findChild<QLineEdit*>("m_editVotaPort")->clear();
    click(dialog, "m_btnVotaOk");
    EXPECT_EQ(messages.take(), "Notice: Ip or Port is empty, continue saving param to loacl!");
    EXPECT_EQ(updates, 0);
    EXPECT_EQ(reportAddress(), before);
    dialog.SaveTomcatConfig();
    EXPECT_EQ(read(kPush), "pushUrl=http://10.0.0.1:8080/push\n");
}

}  // namespace
