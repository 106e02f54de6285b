#include <QFileDialog>
#include <QMouseEvent>
#include <QStackedWidget>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/wizard/ConfigWizardDialog.h"
#include "cfgclient/wizard/disk/DiskConfigDialog.h"
#include "platform/windows/Paths.h"
#include "tests/cfgclient/mainwindow/MainWindowTest.h"
#include "tests/support/TempFolder.h"

using zunp_client::CDataCenter;

namespace {

class Window : public MainWindowTest {
  protected:
    Window() { open(); }

    void mouse(QWidget* target, QEvent::Type type, QPoint global) {
        Qt::MouseButtons held = type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton;
        QMouseEvent event(type, target->mapFromGlobal(global), global, Qt::LeftButton, held,
                          Qt::NoModifier);
        QCoreApplication::sendEvent(target, &event);
    }
    QString text(const char* edit) { return find<QLineEdit>(edit)->text(); }
    QString page() { return find<QStackedWidget>("stackedWidget")->currentWidget()->objectName(); }
};

TEST_F(Window, OffersTheLivePagesOnly) {
    QStringList offered;
    for (QRadioButton* page : find("centralWidget")->findChildren<QRadioButton*>())
        if (page->isVisible()) offered << page->objectName();
    EXPECT_EQ(offered.join(' '),
              "m_radioButtonSGSConfig m_radioButtonQrtDMSConfig m_radioButtonQrtWebConfig "
              "m_radioButtonQrtFTSConfig");
    EXPECT_EQ(page(), "SgsPage");
    press("m_radioButtonQrtFTSConfig");
    EXPECT_EQ(page(), "FTS");
    for (const char* hidden :
         {"pushButton_ModeChange", "pushButton_Wizard", "m_pushButtonWizardDes"})
        EXPECT_FALSE(find(hidden)->isVisible());
}

TEST_F(Window, IsDraggedByItsTitleAndItsFreeArea) {
    for (const char* area : {"m_titleGroupBox", "centralWidget"}) {
        m_window->move(100, 100);
        mouse(find(area), QEvent::MouseButtonPress, {150, 110});
        mouse(find(area), QEvent::MouseMove, {180, 90});
        EXPECT_EQ(m_window->pos(), QPoint(130, 80)) << area;
        mouse(find(area), QEvent::MouseButtonRelease, {180, 90});
        mouse(find(area), QEvent::MouseMove, {500, 500});
        EXPECT_EQ(m_window->pos(), QPoint(130, 80)) << area;
    }
}

TEST_F(Window, AsksBeforeItExits) {
    {
        ShownMessages no(false);
        press("m_pushButtonCancel");
        EXPECT_EQ(no.take(), "Cfgdesk Tool: Do you want to exit ?");
        EXPECT_TRUE(m_window->isVisible());
    }
    ShownMessages yes;
    press("m_pushButtonCancel");
    EXPECT_FALSE(m_window->isVisible());
    yes.take();
    m_window->show();
    press("m_pushButtonClose");
    EXPECT_FALSE(m_window->isVisible());
    EXPECT_EQ(yes.take(), "");
}

TEST_F(Window, HoldsAddressesToTheirForm) {
    const struct {
        const char* text;
        QValidator::State state;
    } cases[] = {{"", QValidator::Intermediate},     {"...", QValidator::Acceptable},
                 {"10.0..", QValidator::Acceptable}, {"192.168", QValidator::Intermediate},
                 {"256.1.1.1", QValidator::Invalid}, {"012.1.1.1", QValidator::Invalid},
                 {"1.2.3.4.", QValidator::Invalid}};
    for (const char* edit : {"m_editSGSIp", "m_editSGSInnerIp", "m_editQrtDmsDevIp",
                             "m_editQrtDmsClientIp", "m_editQrtFTSIp"})
        for (const auto& c : cases) {
            QString text = c.text;
            int cursor = 0;
            EXPECT_EQ(find<QLineEdit>(edit)->validator()->validate(text, cursor), c.state)
                << c.text;
        }
}

TEST_F(Window, OneFolderServesSgsAndFts) {
    TempFolder files;
    auto* sgs = CDataCenter::Instance()->GetSGSConfig();
    auto* fts = CDataCenter::Instance()->GetQrtFtsConfig();
    sgs->Load(files.write("sgs.properties", "reportIp=\n").c_str(), 0, nullptr);
    fts->Load(files.write("fts.properties", "reportIp=\n").c_str(), 0, nullptr);
    m_window->OnUpdateMainWindow();
    const QString folder = QString::fromStdString(GetModulePath());
    auto choose = [&](const char* button) {
        find<QLineEdit>("m_editSGSLocalPath")->clear();
        whenOpen<QFileDialog>([&](QFileDialog& chooser) {
            chooser.setDirectory(folder + "/..");
            chooser.selectFile(folder);
            static_cast<QDialog&>(chooser).accept();
        });
        find<QAbstractButton>(button)->click();
        EXPECT_EQ(text("m_editSGSLocalPath"), QString(folder).replace('/', '\\'));
    };
    for (const char* button : {"m_btnSGSGetDir", "m_btnQrtGetDir"}) {
        choose(button);
        EXPECT_EQ(text("m_editQrtFtsLocalPath"), text("m_editSGSLocalPath"));
    }
    whenOpen<QFileDialog>([](QFileDialog& chooser) { chooser.reject(); });
    press("m_btnSGSGetDir");
    EXPECT_EQ(text("m_editSGSLocalPath"), QString(folder).replace('/', '\\'));

    // On a server that has only one of them, the other's page is locked.
    fts->Load(files.write("fts.properties", "").c_str(), 0, nullptr);
    m_window->OnUpdateMainWindow();
    EXPECT_FALSE(find("m_btnQrtGetDir")->isEnabled());
    choose("m_btnSGSGetDir");
    EXPECT_EQ(text("m_editQrtFtsLocalPath"), "");
}

// A server's own root folder stays. Java reads it, which takes "\\" for the beginning of an escape.
TEST_F(Window, RootFolderIsTheServersOrTheDefault) {
    TempFolder folder;
    auto* sgs = CDataCenter::Instance()->GetSGSConfig();
    auto shown = [&](const char* stored) {
        const std::string file = std::string("local.root.path=") + stored + "\n";
        sgs->Load(folder.write("sgs.properties", file).c_str(), 0, nullptr);
        m_window->LoadSgsPage();
        m_window->SaveSgsPage();
        EXPECT_EQ(sgs->Save(), 0);
        if (*stored) {
            EXPECT_EQ(folder.read("sgs.properties"), file);
        }
        return text("m_editSGSLocalPath").toStdString();
    };
    EXPECT_EQ(shown("E:\\\\pictures"), "E:\\pictures");
    const std::string standard = shown("");
    EXPECT_TRUE(standard.starts_with('/') && standard.ends_with("Resource")) << standard;
    EXPECT_EQ(folder.read("sgs.properties"), "local.root.path=" + standard + "\n");
    type("m_editSGSLocalPath", "F:\\own");
    m_window->SaveSgsPage();
    EXPECT_EQ(sgs->Save(), 0);
    EXPECT_EQ(folder.read("sgs.properties"), "local.root.path=F:/own\n");
}

// Shows the window anew in each of its two modes.
TEST_F(Window, ServerModeFollowsTheInstalledPrograms) {
    auto* installed = CDataCenter::Instance()->GetServerConfig();
    auto started = [&](const char* box) { return find<QAbstractButton>(box)->isChecked(); };
    auto shown = [&](const char* button) { return find(button)->isVisible(); };
    auto* modeButton = find<QAbstractButton>("pushButton_ModeChange");
    CDataCenter::Instance()->GetDmsConfig()->SetValue(4, "10.0.0.1:5000");
    CDataCenter::Instance()->GetMtsConfig()->SetValue(2, "10.0.0.2:5000");

    installed->SetValue(1, "add");
    installed->SetValue(3, "add");
    m_window->OnUpdateMainWindow();
    EXPECT_EQ(modeButton->text(), "To Sub Mode");
    EXPECT_TRUE(shown("m_radioButtonEMapConfig") && shown("m_radioButtonCMSConfig"));
    EXPECT_TRUE(started("m_checkBoxMTSStart"));
    EXPECT_FALSE(started("m_checkBoxPTSStart"));
    modeButton->click();
    EXPECT_EQ(modeButton->text(), "To Main Mode");
    EXPECT_EQ(page(), "DMSPage");
    EXPECT_EQ(text("m_lineEditCMS_IP"), "127.0.0.1");
    EXPECT_FALSE(shown("m_radioButtonCMSConfig"));
    EXPECT_TRUE(started("m_checkBoxPTSStart"));
    EXPECT_FALSE(started("m_checkBoxADStart"));
    modeButton->click();
    EXPECT_EQ(text("m_lineEditCMS_IP"), "10.0.0.1");
    EXPECT_TRUE(started("m_checkBoxADStart"));
    EXPECT_FALSE(shown("m_radioButtonEMapConfig"));

    installed->SetValue(1, "del");
    installed->SetValue(3, "del");
    m_window->OnUpdateMainWindow();
    EXPECT_EQ(modeButton->text(), "To Main Mode");
    EXPECT_FALSE(started("m_checkBoxMTSStart"));
    modeButton->click();
    modeButton->click();
    EXPECT_EQ(text("m_lineEditCMS_IP"), "10.0.0.2");
}

TEST_F(Window, HoldsTheDiskPageAndTheWizard) {
    auto* disks = m_window->findChild<QDiskConfigDialog*>();
    EXPECT_EQ(disks->geometry(), QRect(155, 180, 580, 480));
    EXPECT_FALSE(disks->isVisible() || disks->isWindow());
    find<QAbstractButton>("m_radioButtonDiskConfig")->click();
    EXPECT_TRUE(disks->isVisible());
    press("m_radioButtonQrtFTSConfig");
    EXPECT_FALSE(disks->isVisible());

    auto* changed = find<QLineEdit>("m_editQrtDmsDevIp");
    changed->setText("10.0.0.3");
    find<QAbstractButton>("pushButton_Wizard")->click();
    find<QAbstractButton>("pushButton_Wizard")->click();
    const auto wizards = m_window->findChildren<QConfigWizardDialog*>();
    ASSERT_EQ(wizards.size(), 1);
    EXPECT_TRUE(wizards[0]->isVisible());
    EXPECT_LE((wizards[0]->geometry().center() - m_window->rect().center()).manhattanLength(), 2);
    press("m_radioButtonSGSConfig");
    emit wizards[0]->toUpdateMainWindow();
    EXPECT_EQ(changed->text(), "10.0.0.3");
    EXPECT_EQ(page(), "FTS");
}

TEST_F(Window, SubPlatformStaysOne) {
    const std::string settings = GetModulePath() + "/clientConfig.ini";
    windows::writeFileWhole(settings, "[SetupMode]\nbMainMode=0\n");
    CDataCenter::Instance()->GetServerConfig()->SetValue(1, "add");
    open();
    std::filesystem::remove(settings);
    ShownMessages messages;
    find<QAbstractButton>("pushButton_ModeChange")->click();
    EXPECT_EQ(messages.take(), "Notice: SetupMode is SubMode,can't change!");
    EXPECT_EQ(find<QAbstractButton>("pushButton_ModeChange")->text(), "To Main Mode");
    EXPECT_EQ(page(), "SgsPage");
}

TEST_F(Window, MapAndControllerPagesFollowTheirChoices) {
    auto* map = CDataCenter::Instance()->GetEMapConfig();
    map->Load(SAMPLE_TREE
              "/WEBCLIENT/webclient/apache-tomcat-6.0.35/webapps-conf/emap/"
              "config.properties",
              0, nullptr);
    map->SetValue(7, "3");
    map->SetValue(21, "12");
    auto* engine = find<QComboBox>("m_comboBoxGisEngine");
    engine->addItems({"tiandi", "google"});
    EXPECT_EQ(text("m_lineEditScalesLevel"), "3");
    engine->setCurrentIndex(1);
    EXPECT_EQ(text("m_lineEditScalesLevel"), "12");

    auto* mode = find<QComboBox>("m_comboBoxGisMode");
    mode->addItems({"a", "b", "c"});
    EXPECT_TRUE(engine->isHidden());
    mode->setCurrentIndex(2);
    EXPECT_TRUE(engine->isHidden());
    mode->setCurrentIndex(1);
    EXPECT_FALSE(engine->isHidden());

    find<QAbstractButton>("checkBox_AllSel")->setChecked(true);
    QMetaObject::invokeMethod(m_window.get(), "ON_Checkbox_AllSel_Clicked");
    int on = 0;
    for (auto* box : find("MCD")->findChildren<QCheckBox*>()) on += box->isChecked();
    EXPECT_EQ(on, 1 + 47);  // 45 models and the switches of alarm and door
}

}  // namespace
