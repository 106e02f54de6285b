#include "tests/support/Pictures.h"

#include "tests/cfgclient/legacy/LegacyPageTest.h"

namespace {

// Every page with the settings of real files.
TEST_F(LegacyPageTest, PagesShowAllTheirTexts) {
    const std::pair<const char*, void (PageOperations::*)()> pages[] = {
        {"DataBasePage", &PageOperations::InitDBPage},
        {"IDPage", &PageOperations::InitIDPage},
        {"DMSPage", &PageOperations::InitDMSPage},
        {"MTSPage", &PageOperations::InitMTSPage},
    };
    inEachLanguage([&](const QString& language) {
        open();
        for (auto [page, init] : pages) {
            (m_window.get()->*init)();
            m_window->showPage(find(page));
            takePicture(*m_window, QString("legacy-%1-%2").arg(page, language));
        }
    });
}

}  // namespace
