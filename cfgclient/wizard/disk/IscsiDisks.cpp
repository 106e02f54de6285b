// The half of the disk page that keeps iSCSI portals and offers their disks.

#include <QPointer>
#include <QStandardItemModel>
#include <algorithm>

#include "cfgclient/shell/Common.h"
#include "cfgclient/shell/WaitDialog.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "cfgclient/wizard/disk/DiskConfigDialog.h"
#include "cfgclient/wizard/disk/ISCSIDiskConfigDialog.h"
#include "cfgclient/wizard/disk/ISCSIFormatDialog.h"
#include "cfgclient/wizard/disk/ToolScript.h"
#include "cfgclient/wizard/settings/ModuleAddress.h"
#include "ui_DiskConfigDialog.h"

using zunp_client::IscsiDiskPortal;

void QDiskConfigDialog::FillIscsiTable() {
    m_modelIscsi->removeRows(0, m_modelIscsi->rowCount());
    for (const IscsiDiskPortal& portal : m_listIscsiDisk) {
        const QString password = QCommon::StdStringToQString(portal.password);
        m_modelIscsi->appendRow({new QStandardItem(QCommon::StdStringToQString(portal.addr)),
                                 new QStandardItem(QCommon::StdStringToQString(portal.username)),
                                 new QStandardItem(QString(password.size(), '*'))});
    }
    if (!m_listIscsiDisk.empty()) m_ui->m_tableViewISCSI->selectRow(m_modelIscsi->rowCount() - 1);
}

void QDiskConfigDialog::On_BtnAddISCSI_Clicked() {
    QPointer<QISCSIDiskConfigDialog> dialog = new QISCSIDiskConfigDialog(this);
    const bool accepted = runInside(*dialog) == QDialog::Accepted;
    if (!dialog) return;  // closed together with this page
    const std::vector<IscsiDiskPortal> portals = dialog->m_iscsiList;
    delete dialog;
    if (!accepted) return;

    for (const IscsiDiskPortal& portal : portals) {
        auto same = [&](const IscsiDiskPortal& listed) { return listed.addr == portal.addr; };
        if (std::any_of(m_listIscsiDisk.begin(), m_listIscsiDisk.end(), same)) {
            showWarning(tr("Notice"), tr("The ISCSI Disk is existed!"), "Yes");
            break;
        }
        m_listIscsiDisk.push_back(portal);
    }
    FillIscsiTable();
}

void QDiskConfigDialog::On_BtnDelISCSI_Clicked() {
    const int row = selectedRow(*m_ui->m_tableViewISCSI);
    if (row < 0) return;
    m_listIscsiDisk.erase(m_listIscsiDisk.begin() + row);
    FillIscsiTable();
}

// Makes the portal's disks known to the tool of this computer, and offers to format them.
void QDiskConfigDialog::On_BtnCreateISCSIDisk_Clicked() {
    const int row = selectedRow(*m_ui->m_tableViewISCSI);
    if (row < 0) return;
    const IscsiDiskPortal& portal = m_listIscsiDisk[static_cast<size_t>(row)];

    ToolScript add;
    add.line("@echo off");
    add.line(tr("echo Prepare to add IPSAN disk."));
    add.line("cd ..\\SS");
    add.call("TXVDTools.exe addPortal",
             {HostPart(portal.addr), PortPart(portal.addr), portal.username, portal.password});
    if (!add.run(*m_pWaitDialog, "CreateISCSIDisk.bat", ToolScript::Run::WaitSecret)) return;

    ToolScript list;
    list.line("@echo off");
    list.line(tr("echo Prepare to list the disk info, Please check the add status."));
    list.line("cd ..\\SS");
    list.line("echo Wscript.Sleep(2000) > sleep.vbs");
    list.line("start /w wscript.exe sleep.vbs");
    list.line("del /Q sleep.vbs");
    list.listDisks();
    list.line(tr("echo list disk info finished."));
    if (!list.run(*m_pWaitDialog, "ListISCSIDisk.bat", ToolScript::Run::Wait)) return;

    QPointer<QDiskConfigDialog> page = this;
    m_pFormatDialog = std::make_unique<QISCSIFormatDialog>();
    m_pFormatDialog->exec();
    if (page) m_pFormatDialog.reset();
}

void QDiskConfigDialog::CloseFormatDialog() {
    if (m_pFormatDialog && m_pFormatDialog->isVisible()) m_pFormatDialog->close();
}
