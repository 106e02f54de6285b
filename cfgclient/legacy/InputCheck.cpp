#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/shell/FieldEdits.h"
#include "cfgclient/shell/widgets/MessageBox.h"

using namespace zunp_client;

namespace {

// Whole text or nothing: "2000x" is 0.
int wholeNumber(const QLineEdit* edit) {
    return edit->text().toInt();
}

// Leading digits: "2000x" is 2000.
int leadingNumber(const QLineEdit* edit) {
    return toInteger(QCommon::QStringToStdString(edit->text()).c_str());
}

bool isPort(int number) {
    return number >= 1024 && number <= 65535;
}

// What the user typed on all pages. The first fault ends the check.
class InputCheck : public ServicePage {
  public:
    using ServicePage::ServicePage;

    bool check() override {
        return checkModules() && checkStreamPorts() && checkMainServer() &&
               require(ui.m_lineEditPlatName, ui.m_lineEditPlatName->text().size() <= 32,
                       "The length of plat name must less than 32!", ui.WebPage) &&
               checkDisks() && checkMap() && checkIds();
    }

  private:
    // Else tells the user and shows the page, which has the input.
    bool require(const QWidget* input, bool condition, const char* fault, QWidget* page) {
        if (condition || isLocked(input)) return true;
        showWarning(QMainDialog::tr("CfgdeskTool"), QMainDialog::tr(fault));
        m_window.showPage(page);
        return false;
    }

    bool checkModules() {
        const int minutes = wholeNumber(ui.m_lineEditSSRcdTimeLen);
        const int packet = wholeNumber(ui.m_lineEditMTSRTPPacketSize);
        return require(ui.m_lineEditARSListenPort, isPort(wholeNumber(ui.m_lineEditARSListenPort)),
                       "ARS port must between 1024 and 65535!", ui.ARSPage) &&
               require(ui.m_lineEditPCPSListenPort,
                       isPort(wholeNumber(ui.m_lineEditPCPSListenPort)),
                       "PCPS port must between 1024 and 65535!", ui.PCPS) &&
               require(ui.m_lineEditSSRcdTimeLen, minutes >= 10 && minutes <= 60,
                       "Length of SS record time must between 10 and 60 mins.", ui.SSPage) &&
               require(ui.m_lineEditMTSRTPPacketSize, packet >= 128 && packet <= 4096,
                       "Length of MTS RTP packet must between 128 and 4096.", ui.MTSPage);
    }

    // MTS and SS run on one computer: the ports of SS lie behind those of MTS.
    bool checkStreamPorts() {
        const int mtsFrom = leadingNumber(ui.m_lineEditMTSRTPPortFrom);
        const int mtsTo = leadingNumber(ui.m_lineEditMTSRTPPortTo);
        const int ssFrom = leadingNumber(ui.m_lineEditSSPortFrom);
        const int ssTo = leadingNumber(ui.m_lineEditSSPortTo);
        return require(ui.m_lineEditMTSRTPPortFrom, isPort(mtsFrom) && isPort(mtsTo),
                       "MTS port must between 1024 and 65535!", ui.MTSPage) &&
               require(ui.m_lineEditMTSRTPPortFrom, mtsFrom <= mtsTo,
                       "Start port of MTS should be smaller than end port!", ui.MTSPage) &&
               require(ui.m_lineEditSSPortFrom, isPort(ssFrom) && isPort(ssTo),
                       "SS port must between 1024 and 65535!", ui.SSPage) &&
               require(ui.m_lineEditSSPortFrom, ssFrom <= ssTo,
                       "Start port of SS should be smaller than end port!", ui.SSPage) &&
               require(ui.m_lineEditSSPortFrom, ssFrom >= mtsTo,
                       "RTP start port of SS must great than end RTP port of MTS!", ui.SSPage);
    }

    // Only a main server sends mails and has the database.
    bool checkMainServer() {
        return m_window.CheckServerMode() != 0 ||
               (m_window.CheckMailSenderAddr() && m_window.CheckDBServerPort());
    }

    bool checkDisks() {
        if (m_window.CheckVirtualDisks()) return true;
        m_window.showPage(ui.DiskPage);
        return false;
    }

    bool checkMap() {
        if (require(ui.m_lineEditMinLevel,
                    leadingNumber(ui.m_lineEditMinLevel) <= leadingNumber(ui.m_lineEditMaxLevel),
                    "Emap MaxLevel must larger then MinLevel!", ui.EMapPage))
            return true;
        ui.navigation.at(ui.EMapPage)->setChecked(true);
        return false;
    }

    bool checkIds() {
        if (m_window.CheckID()) return true;
        m_window.showPage(ui.IDPage);
        return false;
    }
};

}  // namespace

std::unique_ptr<ServicePage> createInputCheck(const PageContext& context) {
    return std::make_unique<InputCheck>(context);
}
