#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/ModulePage.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/mainwindow/PageTools.h"

using namespace zunp_client;

// The pages of MTS and SS, the servers that send streams.
namespace {

constexpr const char* kProtocols[] = {"AUTO", "RTSP", "NVTP", "UDP"};  // as the lists show them

class StreamPage : public ModulePage {
  public:
    StreamPage(const PageContext& context, const ModuleParts& parts, QComboBox* protocol,
               QComboBox* domainProtocol)
        : ModulePage(context, parts),
          m_server(parts.document),
          m_protocols{{StreamServerFields::kRtpTransportProtocol, protocol},
                      {StreamServerFields::kDomainRtpTransportProtocol, domainProtocol}} {}

    void load() override {
        ModulePage::load();
        for (auto [field, list] : m_protocols) {
            const std::string protocol = readField(m_server, field, {list});
            showChoice(*list, QMainDialog::RtpProtocolIndex(protocol));
        }
    }
    void save() override {
        ModulePage::save();
        for (auto [field, list] : m_protocols)
            if (isChanged(list) && list->currentIndex() >= 0)
                m_server.SetValue(field, kProtocols[list->currentIndex()]);
    }

  private:
    QDATAXmlBase& m_server;
    const std::pair<int, QComboBox*> m_protocols[2];
};

ModuleParts mtsParts(const Ui_QMainDialog& ui) {
    QDataMtsConfig& mts = *CDataCenter::Instance()->GetMtsConfig();
    return {.introduction = ui.m_labelMTSIntrodu,
            .id = {mts, mts.kServerId, ui.m_lineEditMTSID},
            .document = mts,
            .edits = {{mts.kRTPPacketSize, ui.m_lineEditMTSRTPPacketSize},
                      {mts.kCapcity, ui.m_lineEditMTSCapcity},
                      {mts.kRtpPortBegin, ui.m_lineEditMTSRTPPortFrom},
                      {mts.kRtpPortEnd, ui.m_lineEditMTSRTPPortTo}},
            .addresses = {{mts.kRtspUrlAddr1, ui.m_lineEditMTSAddr1, ui.m_lineEditMTSPort1},
                          {mts.kRtspUrlAddr2, ui.m_lineEditMTSAddr2, ui.m_lineEditMTSPort2},
                          {mts.kRtspUrlAddr3, ui.m_lineEditMTSAddr3, ui.m_lineEditMTSPort3},
                          {mts.kRtspUrlAddr4, ui.m_lineEditMTSAddr4, ui.m_lineEditMTSPort4}},
            .start = ui.m_checkBoxMTSStart,
            .serverType = QDataServerConfig::kMts};
}

class MtsPage : public StreamPage {
  public:
    explicit MtsPage(const PageContext& context)
        : StreamPage(context, mtsParts(context.ui), context.ui.m_comBoxMTSRtpProtocol,
                     context.ui.m_comBoxMTSDomainRtpProtocol) {}

    void prepare() override {
        ModulePage::prepare();
        lockAddresses();
        input::limit(ui.m_lineEditMTSRTPPacketSize, input::kNumber);
        input::limit(ui.m_lineEditMTSCapcity, input::kNumber);
        input::limit(ui.m_lineEditMTSRTPPortFrom, input::kPort);
        input::limit(ui.m_lineEditMTSRTPPortTo, input::kPort);
        setToolTips({{ui.navigation.at(ui.MTSPage), "MTS Config Button"},
                     {ui.m_lineEditMTSPort2, "Please input the MTS Port."},
                     {ui.m_lineEditMTSPort3, "Please input the MTS Port."},
                     {ui.m_lineEditMTSPort4, "Please input the MTS Port."}});
    }
};

ModuleParts ssParts(const Ui_QMainDialog& ui) {
    QDataSsConfig& ss = *CDataCenter::Instance()->GetSsConfig();
    return {.introduction = ui.m_labelSSIntrodu,
            .id = {ss, ss.kServerId, ui.m_lineEditSSID},
            .document = ss,
            .edits = {{ss.kRtpPortBegin, ui.m_lineEditSSPortFrom},
                      {ss.kRtpPortEnd, ui.m_lineEditSSPortTo},
                      {ss.kPacketTimeLen, ui.m_lineEditSSRcdTimeLen}},
            .addresses = {{ss.kRtspUrlAddr1, ui.m_lineEditSSAddr1, ui.m_lineEditSSPort1},
                          {ss.kRtspUrlAddr2, ui.m_lineEditSSAddr2, ui.m_lineEditSSPort2},
                          {ss.kRtspUrlAddr3, ui.m_lineEditSSAddr3, ui.m_lineEditSSPort3},
                          {ss.kRtspUrlAddr4, ui.m_lineEditSSAddr4, ui.m_lineEditSSPort4}},
            .start = ui.m_checkBoxSSStart,
            .serverType = QDataServerConfig::kSs};
}

class SsPage : public StreamPage {
  public:
    explicit SsPage(const PageContext& context)
        : StreamPage(context, ssParts(context.ui), context.ui.m_comboBoxSSProtocal,
                     context.ui.m_comboBoxSSDomainProtocal) {}

    void prepare() override {
        ModulePage::prepare();
        lockAddresses();
        input::limit(ui.m_lineEditSSPortFrom, input::kPort);
        input::limit(ui.m_lineEditSSPortTo, input::kPort);
        input::limit(ui.m_lineEditSSRcdTimeLen, input::kNumber);
        for (QComboBox* list : {ui.m_comboBoxSSProtocal, ui.m_comboBoxSSDomainProtocal}) {
            list->clear();
            for (const char* protocol : kProtocols) list->addItem(protocol);
        }
        ui.m_labelSSHint->setText("     ->      ");
        setTexts({{ui.m_labelSSIntrodu, "Introduction:\nThis page will config SS."},
                  {ui.navigation.at(ui.SSPage), "  &SS Config"},
                  {ui.m_groupBoxSSID, "&SS ID"},
                  {ui.m_groupBoxSSListenInfo, "&SS Config"},
                  {ui.m_labelSSID, "SS ID:      "},
                  {ui.m_labelSSProtocal, "Protocal:"},
                  {ui.m_labelSSDomainProtocal, "Domain Protocal:"},
                  {ui.m_labelSSUnit, "min          "},
                  {ui.m_labelTimeLen, "Record Span :"},
                  {ui.m_labelSSPortRange, "Port Range  :"},
                  {ui.m_groupBoxSSIP, "SS Addr"},
                  {ui.m_labelSSIP1, "first IP:"},
                  {ui.m_labelSSIP2, "SS IP:"},
                  {ui.m_labelSSIP3, "SS IP:"},
                  {ui.m_labelSSIP4, "SS IP:"},
                  {ui.m_labelSSPort1, "SS Port:"},
                  {ui.m_labelSSPort2, "SS Port:"},
                  {ui.m_labelSSPort3, "SS Port:"},
                  {ui.m_labelSSPort4, "SS Port:"},
                  {ui.m_checkBoxSSStart, "&Start"}});
        setToolTips({{ui.m_checkBoxSSStart, "Do you want to Start SS ?"}});
    }
};

}  // namespace

std::unique_ptr<ServicePage> createMtsPage(const PageContext& context) {
    return std::make_unique<MtsPage>(context);
}

std::unique_ptr<ServicePage> createSsPage(const PageContext& context) {
    return std::make_unique<SsPage>(context);
}
