#include "cfgclient/wizard/disk/ISCSIFormatDialog.h"

#include <QHeaderView>
#include <QStandardItemModel>
#include <algorithm>
#include <filesystem>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/shell/Common.h"
#include "cfgclient/shell/SystemUtil.h"
#include "cfgclient/shell/WaitDialog.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "cfgclient/shell/widgets/TableSetup.h"
#include "cfgclient/wizard/disk/ToolScript.h"
#include "platform/windows/Paths.h"
#include "ui_ISCSIFormatDialog.h"

using zunp_client::CDataCenter;
using zunp_client::CDiskInfo;

namespace {

constexpr char kScript[] = "FormatISCSIDisk.bat";

enum Column { kTick, kName, kTarget, kSize };

QStandardItemModel* InitTableView(QTableView& view, const std::vector<TableColumn>& columns) {
    QStandardItemModel* model =
        setUpTable(view, columns, {.titles = Qt::AlignLeft | Qt::AlignVCenter, .minimumWidth = 20});
    view.horizontalHeader()->setSectionResizeMode(kTick, QHeaderView::ResizeToContents);
    return model;
}

// Of the plain disks only those of iSCSI portals, and those without a path.
bool isOffered(const CDiskInfo& disk) {
    return disk.GetSection() != CDiskInfo::kDiskList || disk.GetPath().empty() ||
           disk.GetPath().starts_with("iqn.");
}

void AddDiskRow(QStandardItemModel& model, const CDiskInfo& disk) {
    auto* tick = new QStandardItem;
    tick->setCheckable(true);
    model.appendRow({tick, new QStandardItem(QCommon::StdStringToQString(disk.GetName())),
                     new QStandardItem(QCommon::StdStringToQString(disk.GetPath())),
                     new QStandardItem(QCommon::StdStringToQString(disk.GetSize()))});
}

}  // namespace

QISCSIFormatDialog::QISCSIFormatDialog(QWidget* parent)
    : QDialog(parent), m_ui(new Ui_QISCSIFormatDialog) {
    m_ui->setupUi(this);
    m_waitDialog = std::make_unique<QWaitDialog>(this);
    m_ui->m_pushButtonBack->setEnabled(false);
    const std::vector<TableColumn> columns = {
        {"", 20}, {tr("Disk File"), 150}, {tr("TargetDisk File"), 200}, {tr("Size"), 100}};
    m_modelUnFormat = InitTableView(*m_ui->m_tableViewUnFormat, columns);
    m_modelFormat = InitTableView(*m_ui->m_tableViewFormat, columns);
    m_modelToFormat = InitTableView(*m_ui->m_tableViewToFormat, {{"", 20}, {tr("Disk File"), 150}});
    LoadDisks();
    setWindowFlags(Qt::FramelessWindowHint);
    applyStyleSheet(*this, "skin/theme/style.qss");

    const std::pair<QPushButton*, void (QISCSIFormatDialog::*)()> buttons[] = {
        {m_ui->m_pushButtonTo, &QISCSIFormatDialog::On_BtnTo_Clicked},
        {m_ui->m_pushButtonBack, &QISCSIFormatDialog::On_BtnBack_Clicked},
        {m_ui->m_pushButtonFormat, &QISCSIFormatDialog::On_Btn_Format_Clicked},
        {m_ui->m_pushButtonOK, &QISCSIFormatDialog::On_Btn_Quit_Clicked},
        {m_ui->m_pushButtonClose, &QISCSIFormatDialog::ON_Btn_Close_Clicked},
    };
    for (auto [button, slot] : buttons) connect(button, &QPushButton::clicked, this, slot);
}

QISCSIFormatDialog::~QISCSIFormatDialog() = default;

void QISCSIFormatDialog::LoadDisks() {
    zunp_client::CDiskInfoList* list = CDataCenter::Instance()->GetDiskInfoList();
    list->Load(ToolScript::listFile().c_str());
    std::map<std::string, CDiskInfo> disks;
    list->GetDiskList(disks);
    for (const auto& [name, disk] : disks)
        if (isOffered(disk))
            AddDiskRow(disk.IsTxvdDisk() ? *m_modelFormat : *m_modelUnFormat, disk);
}

void QISCSIFormatDialog::On_BtnTo_Clicked() {
    if (!CollectTickedDisks()) return;
    FillToFormatTable();
    for (QStandardItemModel* model : {m_modelUnFormat, m_modelFormat})
        for (int row = 0; row < model->rowCount(); ++row)
            model->item(row, kTick)->setCheckState(Qt::Unchecked);
}

bool QISCSIFormatDialog::CollectTickedDisks() {
    bool anyTicked = false;
    for (QStandardItemModel* model : {m_modelUnFormat, m_modelFormat}) {
        for (int row = 0; row < model->rowCount(); ++row) {
            if (model->item(row, kTick)->checkState() != Qt::Checked) continue;
            anyTicked = true;
            const Disk disk = {QCommon::QStringToStdString(model->item(row, kName)->text()),
                               QCommon::QStringToStdString(model->item(row, kTarget)->text())};
            auto same = [&](const Disk& chosen) { return chosen.name == disk.name; };
            if (std::any_of(m_toFormatList.begin(), m_toFormatList.end(), same)) {
                showWarning(tr("Notice"), tr("The disk path is existed!"), "Yes");
                return true;
            }
            if (!disk.name.empty()) m_toFormatList.push_back(disk);
        }
    }
    if (!anyTicked) showWarning(tr("Cfgdesk Tool"), tr("Please select a item!"), "Yes");
    return anyTicked;
}

void QISCSIFormatDialog::FillToFormatTable() {
    m_modelToFormat->removeRows(0, m_modelToFormat->rowCount());
    for (const Disk& disk : m_toFormatList)
        appendDiskRow(*m_ui->m_tableViewToFormat, *m_modelToFormat,
                      QCommon::StdStringToQString(disk.name));
    m_ui->m_pushButtonBack->setEnabled(!m_toFormatList.empty());
}

void QISCSIFormatDialog::On_BtnBack_Clicked() {
    const int row = m_ui->m_tableViewToFormat->currentIndex().row();
    if (row < 0) return showWarning(tr("Cfgdesk Tool"), tr("Please select a item!"), "Yes");
    m_toFormatList.erase(m_toFormatList.begin() + row);
    FillToFormatTable();
}

void QISCSIFormatDialog::BuildFormatScript(ToolScript& script, const Disk& disk) {
    script.line("@echo off");
    script.line(tr("echo Prepare to Format IPSAN disk"));
    script.line("cd ..\\SS");
    script.call("TXVDTools.exe format", {disk.name, disk.target}, "16 q b");
    script.line(tr("echo format disk finished."));
}

void QISCSIFormatDialog::On_Btn_Format_Clicked() {
    if (m_toFormatList.empty())
        return showWarning(tr("Cfgdesk Tool"), tr("Please add the disk to format!"), "Yes");
    if (!askQuestion(tr("Cfgdesk Tool"), tr("Are you sure to format the disk ,if you choose yes "
                                            ",you will lose all data?")))
        return;

    ToolScript script;
    for (const Disk& disk : m_toFormatList) BuildFormatScript(script, disk);
    script.listDisks();
    script.pause();
    // An installation without this file is not meant to format disks.
    std::error_code error;
    if (std::filesystem::exists(windows::localPath(GetModulePath() + "\\" + kScript), error))
        script.run(*m_waitDialog, kScript, ToolScript::Run::Start);
}

void QISCSIFormatDialog::On_Btn_Quit_Clicked() {
    close();
}

void QISCSIFormatDialog::ON_Btn_Close_Clicked() {
    close();
}
