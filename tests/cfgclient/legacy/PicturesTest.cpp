#include "tests/support/Pictures.h"

#include "tests/cfgclient/legacy/LegacyPageTest.h"

namespace {

// Every page with the settings of real files.
TEST_F(LegacyPageTest, PagesShowAllTheirTexts) {
    const std::pair<const char*, void (PageOperations::*)()> pages[] = {
        {"CMSPage", &PageOperations::InitCMSPage},
        {"DMSPage", &PageOperations::InitDMSPage},
        {"DataBasePage", &PageOperations::InitDBPage},
        {"EMapPage", &PageOperations::InitEMapPage},
        {"FtpPage", &PageOperations::InitFTPPage},
        {"IDPage", &PageOperations::InitIDPage},
        {"MTSPage", &PageOperations::InitMTSPage},
        {"PTSPage", &PageOperations::InitPTSPage},
        {"WebPage", &PageOperations::InitWebServicePage},
        {"SSPage", &PageOperations::InitSSPage},
        {"ARSPage", &PageOperations::InitARSPage},
        {"PCPS", &PageOperations::InitPCPSPage},
        {"ASCPage", &PageOperations::InitASCPage},
        {"PESPage", &PageOperations::InitPESPage},
        {"ADSPage", &PageOperations::InitADSPage},
        {"SNAPPage", &PageOperations::InitAPPSnapPage},
        {"APPMailPage", &PageOperations::InitAPPMailPage},
        {"APPSMSPage", &PageOperations::InitAPPSMSPage},
        {"APPSS_APPMartrix", &PageOperations::InitAPPSSMatrixPage},
    };
    inEachLanguage([&](const QString& language) {
        open();
        for (auto [page, init] : pages) {
            (m_window.get()->*init)();
            m_window->showPage(find(page));
            takePicture(*m_window, QString("legacy-%1-%2").arg(page, language));
        }
        m_window->showPage(find("PTSPage"));
        find<QTabWidget>("m_tabWidgetPTS")->setCurrentIndex(1);
        takePicture(*m_window, "legacy-PTSPictures-" + language);
        m_window->showPage(find("EMapPage"));
        find<QComboBox>("m_comboBoxGisMode")->setCurrentIndex(1);
        takePicture(*m_window, "legacy-EMapMixed-" + language);
    });
}

}  // namespace
