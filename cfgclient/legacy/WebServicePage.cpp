#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/PageTools.h"
#include "cfgclient/shell/FieldEdits.h"

using namespace zunp_client;

namespace {

// The web client. Its map mode is chosen on the map page, the number plates' beginning on that
// of the PTS.
class WebServicePage : public ServicePage {
  public:
    using ServicePage::ServicePage;

    void prepare() override {
        styleIntroduction(*ui.m_labelWebServiceIntrodu);
        ui.m_comboBoxIconStyle->clear();
        ui.m_comboBoxIconStyle->addItems({"1-lively", "2-brief", "3-quiet"});
        hide({ui.m_labelIsSmallRes, ui.m_checkBoxIsSmallRes, ui.m_labelIconStyle,
              ui.m_comboBoxIconStyle});
        input::limit(ui.m_lineEditExportResultNum, input::kPort);
    }

    void load() override {
        loadEdits(m_web, m_webEdits);
        loadEdits(m_cms, m_cmsEdits);
        if (m_alarmPush.CanStore(m_alarmPush.kWebServiceUrl))  // which is told the address, too
            setLocked(false, {ui.m_lineEditWebIp, ui.m_lineEditWebPort});
        std::string isSmall, style;
        m_web.GetValue(m_web.kSmallResources, isSmall);
        m_web.GetValue(m_web.kIconStyle, style);
        ui.m_checkBoxIsSmallRes->setChecked(isSmall == "1");
        ui.m_comboBoxIconStyle->setCurrentIndex(toInteger(style.c_str()) - 1);
    }

    void save() override {
        saveEdits(m_web, m_webEdits);
        QComboBox* const province = ui.m_comboBoxLocalFirstWord1;
        QComboBox* const letter = ui.m_comboBoxLocalFirstWord2;
        if (isAnyChanged({province, letter}) && province->currentIndex() != -1 &&
            letter->currentIndex() != -1)
            m_web.SetValue(m_web.kCarNum, QCommon::QStringToStdString(province->currentText() +
                                                                      letter->currentText()));
        if (isChanged(ui.m_comboBoxGisMode)) m_web.SetValue(m_web.kGisMode, shownMapMode(ui));
        saveEdits(m_cms, m_cmsEdits);
        if (!isAnyChanged({ui.m_lineEditWebIp, ui.m_lineEditWebPort})) return;
        const QString address =
            "http://" + ui.m_lineEditWebIp->text() + ":" + ui.m_lineEditWebPort->text();
        m_alarmPush.SetValue(m_alarmPush.kWebServiceUrl,
                             QCommon::QStringToStdString(address + "/MPS/AdsWebservice?wsdl"));
    }

  private:
    QDataWebServiceConfig& m_web = *CDataCenter::Instance()->GetWebServiceConfig();
    QDataCmsConfig& m_cms = *CDataCenter::Instance()->GetCmsConfig();
    QDataAlarmPushConfig& m_alarmPush = *CDataCenter::Instance()->GetAlarmPushConfig();
    const FieldEdits m_webEdits = {{m_web.kExportSize, ui.m_lineEditExportResultNum},
                                   {m_web.kPlxName, ui.m_lineEditPlatName}};
    const FieldEdits m_cmsEdits = {{m_cms.kWebIp, ui.m_lineEditWebIp},
                                   {m_cms.kWebPort, ui.m_lineEditWebPort}};
};

}  // namespace

std::unique_ptr<ServicePage> createWebServicePage(const PageContext& context) {
    return std::make_unique<WebServicePage>(context);
}
