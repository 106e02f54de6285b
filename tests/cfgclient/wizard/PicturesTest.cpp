#include <QComboBox>
#include <QStandardItemModel>
#include <QTableView>
#include <fstream>

#include "cfgclient/wizard/VotaDialog.h"
#include "cfgclient/wizard/disk/DisksizeConfigDialog.h"
#include "cfgclient/wizard/disk/ISCSIDiskConfigDialog.h"
#include "cfgclient/wizard/disk/ISCSIFormatDialog.h"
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
        whenInside<QISCSIDiskConfigDialog>([&](QISCSIDiskConfigDialog& portal) {
            take("portal");
            portal.close();
        });
        press("m_pushButtonAddISCSI");
        find<QTableView>("m_tableViewTXVD")->selectRow(0);
        whenInside<QDisksizeConfigDialog>([&](QDisksizeConfigDialog& size) {
            take("size");
            size.close();
        });
        press("m_pushButtonVirtualDisk");
        auto* storeType = find<QComboBox>("m_comboBoxSSStoreType");
        for (int type : {1, 0}) {
            storeType->setCurrentIndex(type);
            emit storeType->activated(type);
            if (type == 1) take("cluster");
        }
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

TEST_F(ClientTest, FormatDialogShowsAllItsTexts) {
    inEachLanguage([](const QString& language) {
        std::ofstream("Txvd_File")
            << "[[Disk List]]\nDisk1\tiqn.2004-01.net.storage:disk1 (500.00GB)\n"
               "Disk2\tiqn.2004-01.net.storage:disk2 (2000.00GB)\n"
               "[[TXVD List]]\nDisk3\tiqn.2004-01.net.storage:disk3 x\n";
        QISCSIFormatDialog dialog;
        auto* model = static_cast<QStandardItemModel*>(
            dialog.findChild<QTableView*>("m_tableViewUnFormat")->model());
        model->item(0, 0)->setCheckState(Qt::Checked);
        click(dialog, "m_pushButtonTo");
        model->item(1, 0)->setCheckState(Qt::Checked);
        takePicture(dialog, "format-" + language);
    });
}

}  // namespace
