#include "cfgclient/mainwindow/form/MainForm.h"

#include <gtest/gtest.h>

#include <QApplication>

namespace {

class MainForm : public testing::Test {
  protected:
    MainForm() { ui.setupUi(&window); }

    int argc = 1;
    char name[5] = "test";
    char* argv[2] = {name, nullptr};
    QApplication app{argc, argv};
    QMainWindow window;
    Ui_QMainDialog ui;
};

TEST_F(MainForm, TextsCanBeSetAgain) {
    ui.m_labelDMSID->setText("changed");
    ui.retranslateUi(&window);
    EXPECT_EQ(ui.m_labelDMSID->text(), "DMS ID:");
    EXPECT_EQ(ui.m_comBoxMTSRtpProtocol->count(), 4);
    EXPECT_EQ(ui.m_comBoxMTSRtpProtocol->currentText(), "AUTO");
}

// The rest of the window selects pages by these numbers.
TEST_F(MainForm, PagesStandInTheirOrder) {
    QStringList names;
    for (int i = 0; i < ui.stackedWidget->count(); ++i)
        names << ui.stackedWidget->widget(i)->objectName();
    EXPECT_EQ(names.join(' '),
              "DMSPage CMSPage MTSPage SSPage ARSPage ADSPage ASCPage PESPage MCD APPMailPage "
              "APPSMSPage APPSS_APPMartrix SNAPPage IDPage DiskPage DataBasePage PTSPage WebPage "
              "EMapPage PCPS NtpPage FtpPage SgsPage QrtDmsPage QrtWebPage FTS");
    EXPECT_EQ(ui.stackedWidget->currentWidget(), ui.EMapPage);
}

TEST_F(MainForm, NavigationAndTimeServiceChooseApart) {
    ui.m_rdDisable->click();
    for (QRadioButton* page : {ui.navigation.at(ui.DMSPage), ui.navigation.at(ui.SgsPage)}) {
        page->click();
        page->click();
        EXPECT_TRUE(page->isChecked());
    }
    EXPECT_FALSE(ui.navigation.at(ui.DMSPage)->isChecked());
    EXPECT_TRUE(ui.m_rdDisable->isChecked());
}

}  // namespace
