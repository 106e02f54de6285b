#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/PageTools.h"
#include "cfgclient/shell/FieldEdits.h"

using namespace zunp_client;

namespace {

// How devices register at the CMS. The databases of the CMS and of the media gateway follow the
// database page; the common database does too, unless its hidden switch gives it fields of its
// own.
class CmsPage : public ServicePage {
  public:
    using ServicePage::ServicePage;

    void prepare() override {
        ui.m_groupBoxIsCommon->hide();
        ui.m_groupBoxCommonDBInfo->hide();
        styleIntroduction(*ui.m_labelCMSIntrodu);
        ui.m_comboBoxCommonDBType->clear();
        ui.m_comboBoxCommonDBType->addItems({"Mysql", "Oracle"});
        ui.m_comboBoxRegisterMethod->clear();
        ui.m_comboBoxRegisterMethod->addItems({"Auto", "ID", "SN"});
        ui.m_checkBoxIsCommon->setChecked(false);
        limitPassword(*ui.m_lineEditCommonDBPwd);
        input::limit(ui.m_lineEditCommonDBServerIP, input::kIpv4);
        input::limit(ui.m_lineEditCommonDBServerPort, input::kPort);
    }

    void load() override {
        const DatabaseLogin common = DatabaseLogin::read(m_cms, m_cms.kDatabaseCommonType);
        ui.m_comboBoxCommonDBType->setCurrentIndex(
            std::max(toInteger(common.type.c_str()) - kFirstType, 0));
        showText(*ui.m_lineEditCommonDBName, common.name);
        showText(*ui.m_lineEditCommonDBUser, common.user);
        showText(*ui.m_lineEditCommonDBPwd, common.password);
        showText(*ui.m_lineEditCommonDBServerIP, common.host);
        showText(*ui.m_lineEditCommonDBServerPort, common.port);

        const std::string method =
            readField(m_cms, m_cms.kRegisterMethod, {ui.m_comboBoxRegisterMethod});
        showChoice(*ui.m_comboBoxRegisterMethod,
                   method.empty() ? 0
                                  : ui.m_comboBoxRegisterMethod->findText(
                                        QCommon::StdStringToQString(method),
                                        Qt::MatchExactly | Qt::MatchCaseSensitive));
    }

    void save() override {
        if (auto login = changedDatabase(ui)) {
            QDataMgwConfig& gateway = *CDataCenter::Instance()->GetMgwConfig();
            login->write(m_cms, m_cms.kDatabaseType);
            login->write(m_cms, m_cms.kDatabaseCommonType);
            login->write(gateway, gateway.kDatabaseType);
        }
        if (ui.m_checkBoxIsCommon->isChecked())
            shownCommonDatabase().write(m_cms, m_cms.kDatabaseCommonType);
        if (isChanged(ui.m_comboBoxRegisterMethod))
            m_cms.SetValue(m_cms.kRegisterMethod,
                           QCommon::QStringToStdString(ui.m_comboBoxRegisterMethod->currentText()));
    }

  private:
    DatabaseLogin shownCommonDatabase() const {
        auto text = [](const QLineEdit* edit) { return QCommon::QStringToStdString(edit->text()); };
        return {.type = std::to_string(ui.m_comboBoxCommonDBType->currentIndex() + kFirstType),
                .name = text(ui.m_lineEditCommonDBName),
                .user = text(ui.m_lineEditCommonDBUser),
                .password = text(ui.m_lineEditCommonDBPwd),
                .host = text(ui.m_lineEditCommonDBServerIP),
                .port = text(ui.m_lineEditCommonDBServerPort)};
    }

    static constexpr int kFirstType = 3;  // of the list's first entry
    QDataCmsConfig& m_cms = *CDataCenter::Instance()->GetCmsConfig();
};

}  // namespace

std::unique_ptr<ServicePage> createCmsPage(const PageContext& context) {
    return std::make_unique<CmsPage>(context);
}
