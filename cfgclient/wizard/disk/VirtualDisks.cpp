// The half of the disk page that makes and lists virtual disks.

#include <QFileDialog>
#include <QPointer>
#include <QStandardItemModel>
#include <algorithm>
#include <filesystem>

#include "cfgclient/shell/Common.h"
#include "cfgclient/shell/WaitDialog.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "cfgclient/wizard/disk/DiskConfigDialog.h"
#include "cfgclient/wizard/disk/DisksizeConfigDialog.h"
#include "cfgclient/wizard/disk/ToolScript.h"
#include "platform/windows/Paths.h"
#include "ui_DiskConfigDialog.h"

namespace {

constexpr double kSmallest = 10;  // GiB

bool exists(const std::string& path) {
    std::error_code error;
    return std::filesystem::exists(windows::localPath(path), error);
}

// In GiB; "0" when the file can't be opened, "-1" when there is none.
QString sizeText(const std::string& path) {
    if (!exists(path)) return "-1";
    QFile file(QCommon::StdStringToQString(windows::localPath(path)));
    const double size = file.open(QIODevice::ReadOnly) ? static_cast<double>(file.size()) : 0;
    return QString("%1").arg(size / (1 << 30));
}

}  // namespace

void QDiskConfigDialog::FillVirtualDiskTable(const std::string& newPath, const QString& newSize) {
    m_modelVirtualDisk->removeRows(0, m_modelVirtualDisk->rowCount());
    for (const std::string& path : m_listVirtualDisk)
        m_modelVirtualDisk->appendRow(
            {new QStandardItem(QCommon::StdStringToQString(path)),
             new QStandardItem(path == newPath ? newSize : sizeText(path))});
}

QString QDiskConfigDialog::CreateVirtualDiskScript(const QString& path, bool listed) {
    const std::string disk = QCommon::QStringToStdString(path);
    QPointer<QDisksizeConfigDialog> dialog = new QDisksizeConfigDialog(disk, this);
    const bool accepted = runInside(*dialog) == QDialog::Accepted;
    if (!dialog) return {};  // closed together with this page
    const QString size = dialog->m_diskSize;
    delete dialog;
    if (!accepted) return {};

    ToolScript script;
    script.line("@echo off");
    script.line(tr("echo Prepare to create virtual disk"));
    if (listed) script.line("cd ..\\SS");
    script.call(listed ? "TXVDTools.exe createDisk" : "..\\SS\\TXVDTools.exe createDisk",
                {disk, QCommon::QStringToStdString(size)});
    script.line(
        tr("echo Prepare to format the virtual disk, Please check the createDisk status, "
           "whether it is Virtual disk create successfully."));
    script.call("..\\SS\\TXVDTools.exe format", {disk, disk}, "16 q b");
    script.line(
        tr("echo Format the virtual disk finished, Please check the status, whether it is "
           "Format TXVD successfully."));
    script.pause();
    return script.run(*m_pWaitDialog, "CreateVirtualDisk.bat", ToolScript::Run::Start) ? size : "";
}

void QDiskConfigDialog::On_BtnAddTXVD_Clicked() {
    // Nothing is overwritten: a file that exists is taken as it is.
    QString path =
        QFileDialog::getSaveFileName(this, tr("Save as..."), {}, tr("TXVD Files (*.tvd)"), nullptr,
                                     QFileDialog::DontConfirmOverwrite);
    if (path.isEmpty()) return;
    path.replace('/', '\\');
    const std::string disk = QCommon::QStringToStdString(path);
    if (std::find(m_listVirtualDisk.begin(), m_listVirtualDisk.end(), disk) !=
        m_listVirtualDisk.end())
        return showWarning(tr("Notice"), tr("The folder path is existed in the tableview!"), "Yes");

    const QString size = exists(disk) ? sizeText(disk) : CreateVirtualDiskScript(path, false);
    if (size.isEmpty()) return;
    if (size.toDouble() < kSmallest)
        return showWarning(tr("Cfgdesk Tool"), tr("The size of disk file must larger than 10G!"),
                           "Yes");
    m_listVirtualDisk.push_back(disk);
    FillVirtualDiskTable(disk, size);
}

void QDiskConfigDialog::On_BtnDelTXVD_Clicked() {
    const int row = selectedRow(*m_ui->m_tableViewTXVD);
    if (row < 0) return;
    m_listVirtualDisk.erase(m_listVirtualDisk.begin() + row);
    FillVirtualDiskTable();
}

void QDiskConfigDialog::On_BtnCreateVirtualDisk_Clicked() {
    const int row = selectedRow(*m_ui->m_tableViewTXVD);
    if (row < 0) return;
    const std::string disk = m_listVirtualDisk[static_cast<size_t>(row)];
    if (exists(disk)) return showWarning(tr("Cfgdesk Tool"), tr("The File is exit!"), "Yes");
    const QString size = CreateVirtualDiskScript(QCommon::StdStringToQString(disk), true);
    if (!size.isEmpty()) FillVirtualDiskTable(disk, size);
}

bool QDiskConfigDialog::CheckVirtualDisks() {
    if (std::all_of(m_listVirtualDisk.begin(), m_listVirtualDisk.end(), exists)) return true;
    showWarning(tr("Notice"), tr("The tvd file is not exist,please create it!"));
    return false;
}
