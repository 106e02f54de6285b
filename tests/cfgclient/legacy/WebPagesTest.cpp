#include "cfgclient/backend/documents/DataCenter.h"
#include "tests/cfgclient/legacy/LegacyPageTest.h"

using namespace zunp_client;

namespace {

// The pages of the web client, its map and the FTP server.
class WebPages : public LegacyPageTest {
  protected:
    WebPages() {
        m_window->InitDBPage();
        m_window->InitIDPage();
        m_window->InitPTSPage();
        m_window->InitEMapPage();
        m_window->InitWebServicePage();
        m_window->InitFTPPage();
    }
    void set(const char* edit, const char* text) { find<QLineEdit>(edit)->setText(text); }
    void choose(const char* list, int index) { find<QComboBox>(list)->setCurrentIndex(index); }
    QString text(const char* edit) { return find<QLineEdit>(edit)->text(); }

    CDataCenter* documents = CDataCenter::Instance();
};

TEST_F(WebPages, WebClient) {
    m_window->SaveWebServiceConfig();
    EXPECT_EQ(changes(), "");
    set("m_lineEditPlatName", "平台");
    set("m_lineEditWebPort", "80");
    choose("m_comboBoxLocalFirstWord1", 2);
    choose("m_comboBoxGisMode", 1);
    m_window->SaveWebServiceConfig();
    EXPECT_EQ(
        changes(),
        R"(AlarmPush.xml: <WebServiceUrl>http://192.168.1.10:80/MPS/AdsWebservice?wsdl</WebServiceUrl>
CMS.xml: <web ip="192.168.1.10" port="80" />
config.xml: <plxName>平台</plxName>
config.xml: <carNum>沪A</carNum>
config.xml: <gisMode>2</gisMode>
)");
}

TEST_F(WebPages, Map) {
    EXPECT_TRUE(find("m_lineEditPointX")->isHidden());
    m_window->SaveEMapConfig();
    EXPECT_EQ(changes(), "");
    set("m_lineEditCMS_IP", "10.0.0.9");
    set("m_lineEditDBName", "maps");
    m_window->SaveEMapConfig();
    EXPECT_EQ(changes(), R"(config.properties: jdbc.url=jdbc:oracle:thin:@192.168.1.10:3306:maps
config.properties: jdbc.driverClass=oracle.jdbc.driver.OracleDriver
config.properties: hibernate.dialect=org.hibernate.dialect.Oracle10gDialect
config.properties: plxVersion=KRTW
config.properties: serverIp=10.0.0.9
)");

    // Each engine's zoom is shown and saved on its own.
    choose("m_comboBoxGisMode", 1);
    EXPECT_FALSE(find("m_lineEditPointX")->isHidden());
    choose("m_comboBoxGisEngine", 1);
    EXPECT_EQ(text("m_lineEditScalesLevel"), "15");
    set("m_lineEditScalesLevel", "16");
    m_window->SaveEMapConfig();
    EXPECT_EQ(changes(), R"(config.properties: gisMode=2
config.properties: gisEngine=google_online
config.properties: googleMapLevel=16
)");
    choose("m_comboBoxGisEngine", 0);
    m_window->LoadEMapConfig();
    EXPECT_EQ(find<QComboBox>("m_comboBoxGisEngine")->currentIndex(), 1);
    EXPECT_EQ(text("m_lineEditScalesLevel"), "16");
}

TEST_F(WebPages, Ftp) {
    m_window->SaveFTPConfig();
    EXPECT_EQ(changes(), "");
    set("m_edAlarmpicPath", "F:/alarm pictures");
    m_window->SaveFTPConfig();
    EXPECT_EQ(changes(), R"(FileZilla Server.xml: <Permission Dir="F:/alarm pictures">
)");
}

}  // namespace
