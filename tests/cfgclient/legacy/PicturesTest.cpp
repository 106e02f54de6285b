#include "tests/support/Pictures.h"

#include <QScrollBar>
#include <QToolBox>

#include "cfgclient/legacy/MailDialog.h"
#include "cfgclient/wizard/settings/ModuleSet.h"
#include "tests/cfgclient/legacy/LegacyPageTest.h"

namespace {

// Every page with the settings of real files.
TEST_F(LegacyPageTest, PagesShowAllTheirTexts) {
    const std::pair<const char*, void (PageOperations::*)()> pages[] = {
        {"ADSPage", &PageOperations::InitADSPage},
        {"APPMailPage", &PageOperations::InitAPPMailPage},
        {"APPSMSPage", &PageOperations::InitAPPSMSPage},
        {"APPSS_APPMartrix", &PageOperations::InitAPPSSMatrixPage},
        {"ARSPage", &PageOperations::InitARSPage},
        {"ASCPage", &PageOperations::InitASCPage},
        {"CMSPage", &PageOperations::InitCMSPage},
        {"DMSPage", &PageOperations::InitDMSPage},
        {"DataBasePage", &PageOperations::InitDBPage},
        {"DiskPage", &PageOperations::InitDiskPage},
        {"EMapPage", &PageOperations::InitEMapPage},
        {"FtpPage", &PageOperations::InitFTPPage},
        {"IDPage", &PageOperations::InitIDPage},
        {"MCD", &PageOperations::InitMcdPage},
        {"MTSPage", &PageOperations::InitMTSPage},
        {"PCPS", &PageOperations::InitPCPSPage},
        {"PESPage", &PageOperations::InitPESPage},
        {"PTSPage", &PageOperations::InitPTSPage},
        {"SNAPPage", &PageOperations::InitAPPSnapPage},
        {"SSPage", &PageOperations::InitSSPage},
        {"WebPage", &PageOperations::InitWebServicePage},
    };
    zunp_client::CDataCenter::Instance()->GetDiskInfoList()->AddDisk("Disk1", {});
    inEachLanguage([&](const QString& language) {
        open();
        for (auto [page, init] : pages) {
            (m_window.get()->*init)();
            find<QStackedWidget>("stackedWidget")->setCurrentWidget(find(page));
            takePicture(*m_window, QString("legacy-%1-%2").arg(page, language));
            for (QScrollArea* area : find(page)->findChildren<QScrollArea*>()) {
                area->verticalScrollBar()->triggerAction(QScrollBar::SliderToMaximum);
                takePicture(*m_window, QString("legacy-%1End-%2").arg(page, language));
            }
        }
        m_window->showPage(find("PTSPage"));
        find<QTabWidget>("m_tabWidgetPTS")->setCurrentIndex(1);
        takePicture(*m_window, "legacy-PTSPictures-" + language);
        m_window->showPage(find("EMapPage"));
        find<QComboBox>("m_comboBoxGisMode")->setCurrentIndex(1);
        takePicture(*m_window, "legacy-EMapMixed-" + language);
    });
}

TEST_F(LegacyPageTest, MailDialogShowsAllItsTexts) {
    SetModuleStarted(zunp_client::QDataServerConfig::kAppSms, true);
    inEachLanguage([](const QString& language) {
        QMailDialog dialog;
        takePicture(dialog, "legacy-Mail-" + language);
        dialog.findChild<QToolBox*>()->setCurrentIndex(1);
        takePicture(dialog, "legacy-Sms-" + language);
    });
}

}  // namespace
