#include <QTableView>

#include "cfgclient/wizard/VotaDialog.h"
#include "tests/cfgclient/wizard/WizardTest.h"
#include "tests/support/Pictures.h"

namespace {

TEST(Pictures, RecognitionServer) {
    inEachLanguage([](const QString& language) {
        QConfigWizardVotaDlg dialog;
        dialog.SetIp("192.168.1.108");
        dialog.LoadConfig();
        takePicture(dialog, "recognition-" + language);
    });
}

TEST_F(WizardTest, PagesShowAllTheirTexts) {
    inEachLanguage([&](const QString& language) {
        open();
        auto take = [&](const char* page) {
            takePicture(*m_wizard, QString("wizard-%1-%2").arg(page, language));
        };
        take("introduction");
        next();
        take("mode-main");
        press("m_radionSubMode");
        take("mode-sub");
        press("m_radionMainMode");
        next();
        take("addresses");
        type("m_lineEditComMTSPort", "1555");
        next();
        take("disks");
        for (int disk : {1, 2}) {
            find<QTableView>("m_tableViewTXVD")->selectRow(2 - disk);
            press("m_pushButtonDelTXVD");
        }
        next();
        take("ftp");
        next();
        take("database");
    });
}

}  // namespace
