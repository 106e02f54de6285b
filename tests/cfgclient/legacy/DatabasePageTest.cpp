#include "cfgclient/backend/documents/DataCenter.h"
#include "tests/cfgclient/legacy/LegacyPageTest.h"

using namespace zunp_client;

namespace {

class DatabasePage : public LegacyPageTest {
  protected:
    // What the savers of other pages get.
    std::string connection() {
        std::string type, name, user, password, host, port;
        m_window->GetDBInfo(type, name, user, password, host, port);
        return type + ' ' + name + ' ' + user + ' ' + password + ' ' + host + ' ' + port;
    }
};

TEST_F(DatabasePage, GivesTheStoredConnectionWhole) {
    m_window->InitDBPage();
    EXPECT_EQ(connection(), "2 plxdb plx Plx#db01 192.168.1.10 3306");
    EXPECT_EQ(find<QComboBox>("m_comboBoxDBType")->currentText(), "Oracle");

    QDataAdsConfig& ads = *CDataCenter::Instance()->GetAdsConfig();
    for (auto [stored, given] : {std::pair{"4", "4"}, {"5", "0"}, {"0", "0"}, {"", "0"}}) {
        ads.SetValue(ads.kDatabaseType, stored);
        ads.SetValue(ads.kDatabasePassword, "longer than sixteen characters");
        m_window->LoadDBConfig();
        EXPECT_EQ(connection(), std::string(given) +
                                    " plxdb plx longer than sixteen characters 192.168.1.10 3306");
    }
}

TEST_F(DatabasePage, RefusesPortsOutsideTheirRange) {
    ShownMessages messages;
    auto* port = find<QLineEdit>("m_lineEditDBServerPort");
    for (const char* good : {"1024", "65535"}) {
        port->setText(good);
        EXPECT_TRUE(m_window->CheckDBServerPort());
    }
    EXPECT_EQ(messages.take(), "");
    EXPECT_FALSE(find("DataBasePage")->isVisible());
    for (const char* bad : {"1023", "65536", ""}) {
        port->setText(bad);
        EXPECT_FALSE(m_window->CheckDBServerPort());
        EXPECT_EQ(messages.take(), "CfgdeskTool: DB Server port must between 1024 and 65535!");
    }
    EXPECT_TRUE(find("DataBasePage")->isVisible());
}

}  // namespace
