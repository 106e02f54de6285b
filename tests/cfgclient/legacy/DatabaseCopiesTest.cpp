#include <stdlib.h>

#include <fstream>

#include "cfgclient/backend/documents/DataCenter.h"
#include "platform/windows/Paths.h"
#include "tests/cfgclient/legacy/LegacyPageTest.h"

using namespace zunp_client;

namespace {

// The documents and scripts that take over what the database page and the ID page show.
class DatabaseCopies : public LegacyPageTest {
  protected:
    DatabaseCopies() {
        m_window->InitDBPage();
        m_window->InitIDPage();
        m_window->InitCMSPage();
        m_window->InitPTSPage();
    }
    void set(const char* edit, const char* text) { find<QLineEdit>(edit)->setText(text); }
    void useDatabase(int type) {
        find<QComboBox>("m_comboBoxDBType")->setCurrentIndex(type - 1);
        set("m_lineEditDBName", "pdb");
        set("m_lineEditDBServerIP", "10.0.0.5");
        set("m_lineEditDBServerPort", "3306");
    }
    std::string script(int id) {
        std::string text;
        documents->GetDBScriptConfig()->GetValue(id, text);
        return text;
    }

    CDataCenter* documents = CDataCenter::Instance();
};

TEST_F(DatabaseCopies, CmsKeepsASeparateCommonDatabase) {
    m_window->SaveCMSConfig();
    EXPECT_EQ(changes(), "");

    find<QComboBox>("m_comboBoxRegisterMethod")->setCurrentIndex(2);
    m_window->SaveCMSConfig();
    EXPECT_EQ(changes(), "CMS.xml: <RegisterMethod>SN</RegisterMethod>\n");

    set("m_lineEditDBServerIP", "10.0.0.5");
    m_window->SaveCMSConfig();
    EXPECT_EQ(
        changes(),
        R"(CMS.xml: <Database type="2" name="plxdb" user="plx" password="Plx#db01" host="10.0.0.5" port="3306" path="/plxdb" />
CMS.xml: <DatabaseCommon type="2" name="plxcommon" user="plx" password="Plx#db01" host="10.0.0.5" port="3306" path="/plxdb" />
MGW.xml: <Database type="2" name="plxdb" user="plx" password="Plx#db01" host="10.0.0.5" port="3306" path="/plxdb" />
)");
}

TEST_F(DatabaseCopies, EveryModuleGetsItsForm) {
    auto saveAll = [&] {
        m_window->SaveVMSDBConfig();
        m_window->SavePCSConfig();
        m_window->SaveAdminDBConfig();
        m_window->SaveBindToolConfig();
        m_window->SaveSourceDBConfig();
        m_window->SaveJDBCDBConfig();
    };
    useDatabase(3);
    saveAll();
    EXPECT_EQ(changes(), R"(BindTool.xml: <UserName>plx</UserName>
BindTool.xml: <Password>Plx#db01</Password>
BindTool.xml: <ServerName>//10.0.0.5:3306/pdb</ServerName>
PCS.xml: <Database type="3" name="pdb" user="plx" password="Plx#db01" host="10.0.0.5" port="3306" path="/plxdb" />
VMS.conf: <Database type="3" name="pdb" user="plx" password="Plx#db01" host="10.0.0.5" port="3306" path="/plxdb" />
datasource.xml: <JDBCDatabaseAttr url="jdbc:mysql://10.0.0.5:3306/pdb" driver="com.mysql.jdbc.Driver" user="plx" password="Plx#db01" />
configurations.properties: jdbc.url=jdbc:mysql://10.0.0.5:3306/pdb?rewriteBatchedStatements=true
jdbc.properties: jdbc.url=jdbc:mysql://10.0.0.5:3306/pdb
)");
    useDatabase(4);
    saveAll();
    EXPECT_EQ(
        changes(),
        R"(PCS.xml: <Database type="4" name="pdb" user="plx" password="Plx#db01" host="10.0.0.5" port="3306" path="/plxdb" />
VMS.conf: <Database type="4" name="pdb" user="plx" password="Plx#db01" host="10.0.0.5" port="3306" path="/plxdb" />
datasource.xml: <JDBCDatabaseAttr url="jdbc:oracle:thin:@10.0.0.5:3306:pdb" driver="oracle.jdbc.driver.OracleDriver" user="plx" password="Plx#db01" />
configurations.properties: jdbc.url=jdbc:oracle:thin:@10.0.0.5:3306:pdb
configurations.properties: jdbc.driverClass=oracle.jdbc.driver.OracleDriver
configurations.properties: hibernate.dialect=org.hibernate.dialect.Oracle9Dialect
jdbc.properties: jdbc.url=jdbc:oracle:thin:@10.0.0.5:3306:pdb
jdbc.properties: jdbc.driverClass=oracle.jdbc.driver.OracleDriver
jdbc.properties: hibernate.dialect=org.hibernate.dialect.Oracle10gDialect
)");
}

TEST_F(DatabaseCopies, TheBindToolHasTheIdThatThePtsPageShows) {
    set("m_lineEditPTSID", "77");
    m_window->SaveBindToolConfig();
    EXPECT_EQ(changes(), "BindTool.xml: <ServerID>77</ServerID>\n");
}

TEST_F(DatabaseCopies, ScriptsGetThisServersValues) {
    auto* scripts = documents->GetDBScriptConfig();
    scripts->SetValue(scripts->kMyIni, "basedir=<quorin>\ndatadir=<quorin>/data \xd6\xd0");
    scripts->SetValue(scripts->kInitDatabaseBatch, "<quorin> -uplx");
    set("m_lineEditCMS_IP", "10.0.0.9");
    useDatabase(2);
    m_window->SaveDBScriptConfig();
    const std::string program = GetModulePath();
    const std::string root = program.substr(0, program.rfind('/') + 1);
    EXPECT_EQ(script(scripts->kMyIni),
              "basedir=" + root + "mysql5\ndatadir=" + root + "mysql5/data \xd6\xd0");
    EXPECT_EQ(script(scripts->kInitDatabaseBatch), root + "mysql5/bin/mysql.exe -uplx");
    EXPECT_EQ(script(scripts->kUpdateServerSql),
              "UPDATE server SET address='10.0.0.9', home='<quorin>' WHERE type=1;\r\n"
              "UPDATE server SET address='10.0.0.9' WHERE type=2;\r\n");
}

TEST_F(DatabaseCopies, ScriptsFollowEachChangeOfTheAddress) {
    for (const char* address : {"10.0.0.9", "10.0.0.8"}) {
        set("m_lineEditCMS_IP", address);
        m_window->SaveDBScriptConfig();
        EXPECT_NE(changes().find("updateserver.sql: UPDATE server SET address='" +
                                 std::string(address) + "' WHERE type=2"),
                  std::string::npos);
    }
}

TEST_F(DatabaseCopies, AnUntouchedNameKeepsItsCodePage) {
    auto& ads = *documents->GetAdsConfig();
    ads.SetValue(ads.kDatabaseName, "\xbf\xe2");
    m_window->LoadDBConfig();
    set("m_lineEditDBServerPort", "3307");
    m_window->SaveVMSDBConfig();
    std::string name;
    documents->GetVmsConfig()->GetValue(QDataVmsConfig::kDatabaseName, name);
    EXPECT_EQ(name, "\xbf\xe2");
}

// What the user types ends in SQL statements and command lines.
TEST_F(DatabaseCopies, ScriptsTakeNoForeignCommands) {
    auto* scripts = documents->GetDBScriptConfig();
    const std::string statement = script(scripts->kInsertServerSql);
    set("m_lineEditCMS_IP", "1'; DROP TABLE server; --");
    set("m_lineEditDBPwd", "a b&del 100%");
    m_window->SaveDBScriptConfig();
    EXPECT_EQ(script(scripts->kInsertServerSql), statement);
    EXPECT_NE(changes().find("sqlplus \"plx/a b&del 100%%@//192.168.1.10:3306/plxdb\""),
              std::string::npos);
    set("m_lineEditDBPwd", "\" & del *");
    m_window->SaveDBScriptConfig();
    EXPECT_EQ(changes(), "");
}

TEST_F(DatabaseCopies, TheWebClientsPackageLearnsTheCms) {
    // In the place of the archiver, which is no part of the client.
    const std::string folder = GetModulePath();
    std::ofstream(folder + "/zip.exe")
        << "#!/bin/sh\necho \"$1 $2 $3\" >zipped\ncat \"$4\" >>zipped\n";
    std::filesystem::permissions(folder + "/zip.exe", std::filesystem::perms::owner_all);
    std::filesystem::create_directories(folder + "/opt/plx/IEConfig");
    set("m_lineEditCMS_IP", "10.0.0.9");
    m_window->UpdateIEToolPackage();
    std::string zipped;
    EXPECT_TRUE(windows::readFileWhole(folder + "/zipped", zipped));
    EXPECT_EQ(zipped, "-u -j " + folder + "/opt/plx/IEConfig/IETool.zip\n" +
                          "[MainSettings]\r\nmain_ip =10.0.0.9");
    for (const char* left : {"/IEconfig.ini", "/tmp.bat"})
        EXPECT_FALSE(std::filesystem::exists(folder + left)) << left;
    std::filesystem::remove(folder + "/zip.exe");
    std::filesystem::remove(folder + "/zipped");

    EXPECT_FALSE(QMainDialog::RunBatchCommand("/no/such/folder", "zip.exe", "", false));
    const std::string runner = getenv("BATCHRUN");
    setenv("BATCHRUN", "/no/such/program", 1);
    EXPECT_FALSE(QMainDialog::RunBatchCommand(QString::fromStdString(m_folder.path()), "zip.exe",
                                              "", false));
    EXPECT_FALSE(std::filesystem::exists(m_folder.path("tmp.bat")));
    setenv("BATCHRUN", runner.c_str(), 1);
}

}  // namespace
