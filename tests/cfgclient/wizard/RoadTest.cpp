#include <QComboBox>
#include <QRadioButton>
#include <QTableView>

#include "cfgclient/wizard/disk/ISCSIDiskConfigDialog.h"
#include "platform/windows/RegistryStore.h"
#include "tests/cfgclient/wizard/WizardTest.h"

namespace {

using Texts = std::vector<std::string>;

// From the first page to the last, and what the server has afterwards.
class Road : public WizardTest {
  protected:
    Road() { setenv("REGISTRY_FOLDER", m_registry.path().c_str(), 1); }
    ~Road() override { unsetenv("REGISTRY_FOLDER"); }

    // Finishes the wizard with the virtual disks of the sample gone, as their files are.
    void passDisks() {
        for (int left : {2, 1}) {
            find<QTableView>("m_tableViewTXVD")->selectRow(left - 1);
            press("m_pushButtonDelTXVD");
        }
        next();
    }
    void finish() {
        int updates = 0;
        QObject::connect(m_wizard.get(), &QConfigWizardDialog::toUpdateMainWindow,
                         [&] { ++updates; });
        press(QWizard::FinishButton);
        EXPECT_EQ(m_messages.take(), "");
        EXPECT_EQ(updates, 1);
        EXPECT_EQ(m_wizard->result(), QDialog::Accepted);
        EXPECT_FALSE(m_wizard->isVisible());
    }
    void expectOnServer(const std::vector<std::pair<const char*, Texts>>& files) {
        for (const auto& [file, texts] : files)
            for (const std::string& text : texts)
                EXPECT_NE(m_agent.read(file).find(text), std::string::npos)
                    << file << " lacks " << text << "\n"
                    << m_agent.read(file);
    }
    std::string runEntry() {
        auto value = windows::RegistryStore(m_registry.path())
                         .read(windows::RegistryRoot::LocalMachine,
                               R"(SOFTWARE\Microsoft\Windows\CurrentVersion\Run)", "PLXFAutoRun");
        return value ? value->data : "none";
    }

    TempFolder m_registry;
};

TEST_F(Road, AMainServerGetsWhatWasEntered) {
    open();
    next();
    EXPECT_TRUE(find<QRadioButton>("m_radionMainMode")->isChecked());
    press("m_checkBoxShowConsole");
    next();
    const std::string ip = find<QComboBox>("m_comboBoxServerIP1")->currentText().toStdString();
    press("m_checkBoxIExternalNetWork");
    type("m_lineEditServerIP2", "10.9.0.2");
    type("m_lineEditServerIP3", "");
    type("m_lineEditComDMSPort", "9111");
    type("m_lineEditComMTSPort", "1555");
    type("m_lineEditComADPPort", "9651");
    next();
    whenInside<QISCSIDiskConfigDialog>([&](QISCSIDiskConfigDialog& portal) {
        type("m_lineEditISCSIIP", "10.9.0.7");
        type("m_lineEditISCSIUserName", "a & b");
        type("m_lineEditISCSIPassword", "secret7");
        click(portal, "m_pushButtonOK");
    });
    press("m_pushButtonAddISCSI");
    passDisks();
    type("m_edAlarmpicPath", "D:/ftp/报警");
    next();
    EXPECT_EQ(find<QLineEdit>("m_lineEditDBServerIP")->text().toStdString(), ip);
    type("m_lineEditDBName", "vdb");
    type("m_lineEditDBServerPort", "80");
    press(QWizard::FinishButton);
    EXPECT_EQ(m_messages.take(), "CfgdeskTool: DB Server port must between 1024 and 65535!");
    EXPECT_EQ(m_agent.log().find("put"), std::string::npos);
    type("m_lineEditDBServerPort", "1521");
    finish();

    const std::string cms = ip + ":9000";
    const std::string database =
        "name=\"vdb\" user=\"plx\" password=\"Plx#db01\" host=\"" + ip + "\" port=\"1521\"";
    const std::string url = "jdbc.url=jdbc:oracle:thin:@" + ip + ":1521:vdb\n";
    const std::string apps = "WEBCLIENT/webclient/apache-tomcat-6.0.35/webapps/";
    expectOnServer({
        {"DMS/DMS.conf",
         {"<BLS>" + cms, "<TcpListenInfo>192.168.1.10:9111<", "<TcpDmzAddr>" + ip + ":9111<",
          "<TcpDmzAddr1>10.9.0.2:9111<", "<TcpDmzAddr2>NULL<", "<TcpDmzAddr3>10.0.2.10:9111<"}},
        {"MTS/MTS.xml",
         {"<BLS>" + cms, "<RTSPListenInfo>192.168.1.10:1555<", "<RtspUrlAddr1>" + ip + ":1555<",
          "<InternalExternalNetwork>1<"}},
        {"SS/SS.xml",
         {"<MTSRtspListenAddr>" + ip + ":1555<", "<InternalExternalNetwork>1<",
          "<ISCSIDiskPortal3 addr=\"10.9.0.7:3260\" username=\"a &amp; b\" password=\"secret7\"",
          "<VirtualDiskNum>0<"}},
        {"ADP/ADP.conf", {":9651<"}},
        {"ARS/ARS.xml", {"<ARSIP2>10.9.0.2<", "<ARSIP3>0.0.0.0<"}},
        {"PCPS/SipModuleInfo.xml", {"<Server>" + ip + ":5060<"}},
        {"MCD_DOOR/MCD.xml", {"<CMS>" + cms, "<Addr>" + ip + ":"}},
        {"PTS/PTS.xml", {"<BLS>" + ip + ":9001<", database}},
        {"EAS/EAS.xml", {"<BLSIP>" + ip + ":9001<"}},
        {"CMS/CMS.xml", {database}},
        {"ADS/ADS.conf", {database}},
        {"BindTool/bindTool/BindTool.xml", {"<ServerName>//" + ip + ":1521/vdb<"}},
        {(apps + "admin/WEB-INF/classes/configurations.properties").c_str(),
         {url, "hibernate.dialect=org.hibernate.dialect.Oracle9Dialect\n"}},
        {(apps + "tpz/WEB-INF/classes/jdbc.properties").c_str(),
         {url, "hibernate.dialect=org.hibernate.dialect.Oracle10gDialect\n"}},
        {"FileZilla Server/FileZilla Server.xml", {"Dir=\"D:/ftp/报警\"", "Dir=\"E:/finance\""}},
        {"Util/servers.cfg", {"../CMS/cms", "../VMS/VMS.exe", "../Logarch/Logarch.exe"}},
        {"zezuza/config.ini", {"AutoStart=1", "ProcessShow=1", "VMS.exe:::1", "CMS.exe:::1"}},
        {"runAX.bat", {"\\Zezuza.exe\" -d"}},
    });
    EXPECT_TRUE(runEntry().ends_with("\\runAX.bat\"")) << runEntry();
}

TEST_F(Road, ASubServerGetsItsCmsAndIdentifiers) {
    open();
    next();
    press("m_radionSubMode");
    type("lineEdit_SubIP", "10.8.0.1");
    int id = 500;
    for (const char* edit : {"m_lineEditDMSID", "m_lineEditMTSID", "m_lineEditSSID",
                             "m_lineEditPESID", "m_lineEditARSID", "m_lineEditMCD_ALARM_ID",
                             "m_lineEditMCD_DOOR_ID", "m_lineEditPCPSID", "m_lineEditSNAPID"})
        type(edit, QString::number(++id));
    press("m_checkBoxAutoStart");
    next();
    EXPECT_FALSE(m_wizard->findChild<QWidget*>("m_lineEditComASCPort")->isVisible());
    type("m_lineEditComMTSPort", "1555");
    next();
    passDisks();

    // A folder in the place of a file can't be written.
    const std::string file = GetModulePath() + "/opt/PLX/VMS/VMS.conf";
    std::filesystem::rename(file, file + ".old");
    std::filesystem::create_directory(file);
    press(QWizard::FinishButton);
    EXPECT_EQ(m_messages.take(), "Notice: Save config error,please check the net or config files");
    EXPECT_EQ(m_agent.log().find("put"), std::string::npos);
    std::filesystem::remove(file);
    std::filesystem::rename(file + ".old", file);
    finish();

    const std::string cms = ">10.8.0.1:9000<";
    expectOnServer({
        {"DMS/DMS.conf", {"<ServerId>501<", "<BLS" + cms}},
        {"MTS/MTS.xml", {"<ServerId>502<", "<BLS" + cms}},
        {"SS/SS.xml", {"<ServerId>503<", "<BLS" + cms}},
        {"PES/PES.xml", {"unitID=\"504\"", "<CMS" + cms}},
        {"ARS/ARS.xml", {"<ServerId>505<", "<BLS" + cms}},
        {"MCD_ALARM/MCD.xml", {"<ServerId>506<", "<CMS" + cms}},
        {"MCD_DOOR/MCD.xml", {"<ServerId>507<", "<CMS" + cms}},
        {"PCPS/ARS.xml", {"<ServerId>508<", "<BLS" + cms}},
        {"APP_SNAP/SNAP.xml", {"<ServerId>509<", "<CMSIp>10.8.0.1<", "<CMSPort>9000<"}},
        {"APP_SNAP/APP.xml", {"unitID=\"509\"", "<CMS" + cms}},
        {"ADS/ADS.conf", {"<TcpListenInfo>192.168.1.10:9600<", "host=\"192.168.1.10\""}},
        {"PTS/PTS.xml", {"<BLS>10.8.0.1:9001<"}},
        {"zezuza/config.ini", {"AutoStart=0", "CMS.exe:::0", "DMS.exe:::1"}},
    });
    EXPECT_EQ(m_agent.read("Util/servers.cfg").find("CMS"), std::string::npos);
    EXPECT_EQ(runEntry(), "none");
}

}  // namespace
