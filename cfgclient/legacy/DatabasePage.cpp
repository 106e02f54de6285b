#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/mainwindow/PageTools.h"
#include "cfgclient/shell/FieldEdits.h"
#include "cfgclient/shell/widgets/InputRules.h"
#include "cfgclient/shell/widgets/MessageBox.h"

using namespace zunp_client;

namespace {

// The connection to the platform's database. It is loaded from the ADS's document; the pages
// whose documents hold a copy save it, see shownDatabase().
class DatabasePage : public ServicePage {
  public:
    using ServicePage::ServicePage;

    void prepare() override {
        ui.m_groupBoxDBInfo->setTitle("");
        styleIntroduction(*ui.m_labelDataBaseIntrodu);
        setTexts(
            {{ui.navigation.at(ui.DataBasePage), "  &DB Config"},
             {ui.m_labelDataBaseIntrodu, "Introduction:\nThis page will config the DataBase Info."},
             {ui.m_labelDBType, "DataBase Type:"},
             {ui.m_labelDBName, "DataBase Name:"},
             {ui.m_labelDBUser, "DataBase User:"},
             {ui.m_labelDBPwd, "DataBase Password:"},
             {ui.m_labelDBServerIP, "DataBase Server IP:"},
             {ui.m_labelDBServerPort, "DataBase Server Port:"}});
        ui.m_comboBoxDBType->clear();
        ui.m_comboBoxDBType->addItems({"Mysql", "Oracle", "Mysql30", "Oracle30"});
        ui.m_comboBoxDBType->setEnabled(false);
        limitPassword(*ui.m_lineEditDBPwd);
        input::limit(ui.m_lineEditDBServerIP, input::kIpv4);
        input::limit(ui.m_lineEditDBServerPort, input::kPort);
    }

    void load() override {
        std::string type;
        m_ads.GetValue(m_ads.kDatabaseType, type);
        showChoice(*ui.m_comboBoxDBType, toInteger(type.c_str()) - 1);
        loadEdits(m_ads, {{m_ads.kDatabaseName, ui.m_lineEditDBName},
                          {m_ads.kDatabaseUser, ui.m_lineEditDBUser},
                          {m_ads.kDatabasePassword, ui.m_lineEditDBPwd},
                          {m_ads.kDatabaseHost, ui.m_lineEditDBServerIP},
                          {m_ads.kDatabasePort, ui.m_lineEditDBServerPort}});
        // The other documents take every connection whose type is known.
        setLocked(ui.m_comboBoxDBType->currentIndex() < 0,
                  {ui.m_lineEditDBName, ui.m_lineEditDBUser, ui.m_lineEditDBPwd,
                   ui.m_lineEditDBServerIP, ui.m_lineEditDBServerPort});
    }

    bool check() override {
        const int port = ui.m_lineEditDBServerPort->text().toInt();
        if (isLocked(ui.m_lineEditDBServerPort) || (port >= 1024 && port <= 65535)) return true;
        showWarning(QMainDialog::tr("CfgdeskTool"),
                    QMainDialog::tr("DB Server port must between 1024 and 65535!"));
        m_window.showPage(ui.DataBasePage);
        return false;
    }

  private:
    QDataAdsConfig& m_ads = *CDataCenter::Instance()->GetAdsConfig();
};

}  // namespace

std::unique_ptr<ServicePage> createDatabasePage(const PageContext& context) {
    return std::make_unique<DatabasePage>(context);
}
