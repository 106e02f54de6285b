#include "cfgclient/wizard/disk/DiskConfigDialog.h"

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/shell/FieldEdits.h"
#include "cfgclient/shell/WaitDialog.h"
#include "cfgclient/shell/widgets/InputRules.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "cfgclient/shell/widgets/MouseAction.h"
#include "cfgclient/shell/widgets/TableSetup.h"
#include "cfgclient/wizard/disk/ISCSIFormatDialog.h"
#include "ui_DiskConfigDialog.h"

using zunp_client::CDataCenter;
using zunp_client::QDataSsConfig;

namespace {

enum StoreType { kVirtualDisks, kCluster };

FieldEdits clusterEdits(const Ui_QDiskConfigDialog& ui) {
    return {{6, ui.m_lineEditZELKIP},
            {7, ui.m_lineEditZELKPort},
            {8, ui.m_lineEditZELKUserName},
            {9, ui.m_lineEditZELKPassword}};
}

int runProgress(QWaitDialog& progress) {
    const int result = progress.exec();
    if (result == QDialog::Rejected) return -1;
    return result == QDialog::Accepted ? 1 : 0;
}

}  // namespace

QDiskConfigDialog::QDiskConfigDialog(QWidget* parent)
    : QWizardPage(parent), m_ui(new Ui_QDiskConfigDialog) {
    m_ui->setupUi(this);
    m_ui->m_titleGroupBoxDisk->installEventFilter(this);
    m_pWaitDialog = std::make_unique<QWaitDialog>(this);
    setWindowFlags(Qt::Dialog | Qt::FramelessWindowHint | Qt::CustomizeWindowHint);
    hide();
    InitDialog();

    const std::pair<QPushButton*, void (QDiskConfigDialog::*)()> buttons[] = {
        {m_ui->m_pushButtonAddISCSI, &QDiskConfigDialog::On_BtnAddISCSI_Clicked},
        {m_ui->m_pushButtonDelISCSI, &QDiskConfigDialog::On_BtnDelISCSI_Clicked},
        {m_ui->m_pushButtonAddTXVD, &QDiskConfigDialog::On_BtnAddTXVD_Clicked},
        {m_ui->m_pushButtonDelTXVD, &QDiskConfigDialog::On_BtnDelTXVD_Clicked},
        {m_ui->m_pushButtonVirtualDisk, &QDiskConfigDialog::On_BtnCreateVirtualDisk_Clicked},
        {m_ui->m_pushButtonISCSIDisk, &QDiskConfigDialog::On_BtnCreateISCSIDisk_Clicked},
    };
    for (auto [button, slot] : buttons) connect(button, &QPushButton::clicked, this, slot);
    connect(m_ui->m_comboBoxSSStoreType, &QComboBox::activated, this,
            &QDiskConfigDialog::ON_ComboBox_SSStoreType_SelChanged);
}

QDiskConfigDialog::~QDiskConfigDialog() = default;

void QDiskConfigDialog::InitDialog() {
    m_ui->m_labelDiskDes->setStyleSheet("QLabel{ color:red}");
    const TableLook look = {.titles = Qt::AlignLeft | Qt::AlignVCenter};
    m_modelIscsi =
        setUpTable(*m_ui->m_tableViewISCSI,
                   {{tr("Addr"), 150}, {tr("UserName"), 100}, {tr("Password"), 100}}, look);
    m_modelVirtualDisk =
        setUpTable(*m_ui->m_tableViewTXVD, {{tr("TXVD Files"), 200}, {tr("Size"), 100}}, look);

    input::limit(m_ui->m_lineEditZELKIP, input::kIpv4);
    input::limit(m_ui->m_lineEditZELKPort, input::kPort);
    input::limit(m_ui->m_lineEditZELKPassword, input::kPassword);
    m_ui->m_lineEditZELKPassword->setMaxLength(16);
    m_ui->m_lineEditZELKPassword->setEchoMode(QLineEdit::Password);
    m_ui->m_comboBoxSSStoreType->addItems({tr("1 - TXVD Store"), tr("2 - Cloud Store")});
    LoadDiskConfig();
}

void QDiskConfigDialog::LoadDiskConfig() {
    m_listIscsiDisk.clear();
    m_listVirtualDisk.clear();
    for (int list : {QDataSsConfig::kPortals, QDataSsConfig::kVirtualDisks})
        CDataCenter::Instance()->GetSsConfig()->GetDiskLists(list, m_listIscsiDisk,
                                                             m_listVirtualDisk);
    setLocked(!CDataCenter::Instance()->GetSsConfig()->CanStore(QDataSsConfig::kPortals),
              {m_ui->m_pushButtonAddISCSI, m_ui->m_pushButtonDelISCSI, m_ui->m_pushButtonAddTXVD,
               m_ui->m_pushButtonDelTXVD});
    FillIscsiTable();
    FillVirtualDiskTable();
    m_ui->m_comboBoxSSStoreType->setCurrentIndex(kVirtualDisks);
    ON_ComboBox_SSStoreType_SelChanged(kVirtualDisks);
    loadEdits(*CDataCenter::Instance()->GetAdminConfig(), clusterEdits(*m_ui));
}

void QDiskConfigDialog::SaveConfig() {
    for (int list : {QDataSsConfig::kPortals, QDataSsConfig::kVirtualDisks})
        CDataCenter::Instance()->GetSsConfig()->SetDiskLists(list, m_listIscsiDisk,
                                                             m_listVirtualDisk);
    saveEdits(*CDataCenter::Instance()->GetAdminConfig(), clusterEdits(*m_ui));
}

void QDiskConfigDialog::ON_ComboBox_SSStoreType_SelChanged(int index) {
    if (index != kVirtualDisks && index != kCluster) return;
    // The user may have moved the tabs.
    QWidget* tabs[] = {m_ui->SS_Store, m_ui->SS_CloudStore};
    QTabWidget* stores = m_ui->m_tabWidgetStoreConfig;
    stores->setTabEnabled(stores->indexOf(tabs[index]), true);
    stores->setCurrentWidget(tabs[index]);
    stores->setTabEnabled(stores->indexOf(tabs[1 - index]), false);
}

int QDiskConfigDialog::runInside(QDialog& dialog) {
    dialog.setGeometry((width() - dialog.width()) / 2, (height() - dialog.height()) / 2,
                       dialog.width(), dialog.height());
    return dialog.exec();
}

int QDiskConfigDialog::selectedRow(const QTableView& table) {
    const int row = table.currentIndex().row();
    if (row < 0) showWarning(tr("Cfgdesk Tool"), tr("Please select a item!"), "Yes");
    return row;
}

bool QDiskConfigDialog::eventFilter(QObject* watched, QEvent* event) {
    return watched == m_ui->m_titleGroupBoxDisk && isMouseAction(*event);
}

int QDiskConfigDialog::FormatDiskByWorker(const std::string& disk) {
    m_pWaitDialog->SetFormatDisk(disk);
    m_pWaitDialog->StartFormatDisk();
    return runProgress(*m_pWaitDialog);
}

int QDiskConfigDialog::ShowDiskProgress(const std::string& disk) {
    m_pWaitDialog->SetFormatDisk(disk);
    m_pWaitDialog->ResetProgress();
    return runProgress(*m_pWaitDialog);
}
