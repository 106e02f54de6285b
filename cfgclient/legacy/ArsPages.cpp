#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/ModulePage.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/mainwindow/PageTools.h"

using namespace zunp_client;

// The pages of ARS and PCPS, at which devices register. Their documents have the same form.
namespace {

class RegisterPage : public ModulePage {
  public:
    struct Edits {
        QLineEdit *id, *host, *port;
    };
    RegisterPage(const PageContext& context, QDataArsConfig& document, QLabel* introduction,
                 const Edits& edits, QComboBox* streamType, QCheckBox* start, int serverType)
        : ModulePage(context, {.introduction = introduction,
                               .id = {document, document.kServerId, edits.id},
                               .document = document,
                               .edits = {},
                               .addresses = {{document.kRegListenAddr, edits.host, edits.port}},
                               .start = start,
                               .serverType = serverType}),
          m_document(document),
          m_edits(edits),
          m_streamType(streamType) {}

    void prepare() override {
        ModulePage::prepare();
        input::limit(m_edits.host, input::kIpv4);
        input::limit(m_edits.port, input::kPort);
        m_streamType->clear();
        m_streamType->addItems(
            {QMainDialog::tr("Auto"), QMainDialog::tr("MainStream"), QMainDialog::tr("SubStream")});
    }
    void load() override {
        ModulePage::load();
        const std::string type = readField(m_document, m_document.kStreamType, {m_streamType});
        showChoice(*m_streamType, QMainDialog::StreamTypeIndex(type));
    }
    void save() override {
        ModulePage::save();
        if (isChanged(m_streamType))
            m_document.SetValue(m_document.kStreamType,
                                QMainDialog::StreamTypeCode(
                                    QCommon::QStringToStdString(m_streamType->currentText())));
    }

  private:
    QDataArsConfig& m_document;
    const Edits m_edits;
    QComboBox* const m_streamType;
};

class ArsPage : public RegisterPage {
  public:
    explicit ArsPage(const PageContext& context)
        : RegisterPage(context, *CDataCenter::Instance()->GetArsConfig(),
                       context.ui.m_labelARSIntrodu,
                       {context.ui.m_lineEditARSID, context.ui.m_lineEditARSListenAddr,
                        context.ui.m_lineEditARSListenPort},
                       context.ui.m_comboBoxStreamType, context.ui.m_checkBoxARStart,
                       QDataServerConfig::kArs) {}

    void prepare() override {
        RegisterPage::prepare();
        setTexts({{ui.navigation.at(ui.ARSPage), "  &ARS Config"},
                  {ui.m_groupBoxARSConfig, "&ARS Config"},
                  {ui.m_groupBoxARSID, "ARS &ID"},
                  {ui.m_groupBoxARSAddr, "ARS Addr"},
                  {ui.m_labelARSIntrodu, "Introduction:\nThis page will config ARS."},
                  {ui.m_labelARSID, "ARS ID:"},
                  {ui.m_labelARSListenAddr, "Listen IP:"},
                  {ui.m_labelARSListenPort, "Listen Port:"},
                  {ui.m_labelARSStreamType, "Stream Type:"},
                  {ui.m_labelARSListenAddr0, "first IP:"},
                  {ui.m_labelARSListenAddr1, "ARS IP:"},
                  {ui.m_labelARSListenAddr2, "ARS IP:"},
                  {ui.m_labelARSListenAddr3, "ARS IP:"},
                  {ui.m_checkBoxARStart, "&Start"}});
        setToolTips({{ui.navigation.at(ui.ARSPage), "ARS Config Button"},
                     {ui.m_checkBoxARStart, "Do you want to Start ARS ?"}});
        for (auto [field, edit] : m_addresses) edit->setEnabled(false);
    }

    void load() override {
        RegisterPage::load();
        for (auto [field, edit] : m_addresses) {
            const std::string address = readField(m_ars, field, {edit});
            showText(*edit, address == "NULL" ? "" : address);
        }
    }
    void save() override {
        RegisterPage::save();
        saveEdits(m_ars, m_addresses);
    }

  private:
    QDataArsConfig& m_ars = *CDataCenter::Instance()->GetArsConfig();
    const FieldEdits m_addresses = {{m_ars.kARSIP1, ui.m_lineEditARSListenAddr0},
                                    {m_ars.kARSIP2, ui.m_lineEditARSListenAddr1},
                                    {m_ars.kARSIP3, ui.m_lineEditARSListenAddr2},
                                    {m_ars.kARSIP4, ui.m_lineEditARSListenAddr3}};
};

class PcpsPage : public RegisterPage {
  public:
    explicit PcpsPage(const PageContext& context)
        : RegisterPage(context, *CDataCenter::Instance()->GetPCPSConfig(),
                       context.ui.m_labelPCPSIntrodu,
                       {context.ui.m_lineEditPCPSID, context.ui.m_lineEditPCPSListenAddr,
                        context.ui.m_lineEditPCPSListenPort},
                       context.ui.m_comboBoxPCPSStreamType, context.ui.m_checkBoxPCPSStart,
                       QDataServerConfig::kPcps) {}

    void prepare() override {
        RegisterPage::prepare();
        setTexts({{ui.navigation.at(ui.PCPS), "  &PCPS Config"},
                  {ui.m_groupBoxPCPSConfig, "&PCPS Config"},
                  {ui.m_groupBoxPCPSID, "PCPS &ID"},
                  {ui.m_labelPCPSIntrodu, "Introduction:\nThis page will config PCPS."},
                  {ui.m_labelPCPSID, "PCPS ID:"},
                  {ui.m_labelPCPSListenAddr, "Listen IP:"},
                  {ui.m_labelPCPSListenPort, "Listen Port:"},
                  {ui.m_labelPCPSStreamType, "Stream Type:"},
                  {ui.m_checkBoxPCPSStart, "&Start"}});
        setToolTips({{ui.navigation.at(ui.PCPS), "PCPS Config Button"},
                     {ui.m_checkBoxPCPSStart, "Do you want to Start PCPS ?"}});
    }
};

}  // namespace

std::unique_ptr<ServicePage> createArsPage(const PageContext& context) {
    return std::make_unique<ArsPage>(context);
}

std::unique_ptr<ServicePage> createPcpsPage(const PageContext& context) {
    return std::make_unique<PcpsPage>(context);
}
