#include <QHeaderView>
#include <QStandardItemModel>
#include <QTableView>

#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "cfgclient/shell/widgets/TableSetup.h"

void QMainDialog::InitDiskTable(QTableView* view, QStandardItemModel** model) {
    view->setStyleSheet("QTableView{background: white;}");
    *model = setUpTable(*view, {{"", 20}, {tr("Availabe Disk"), 300}}, {.minimumWidth = 20});
    view->horizontalHeader()->setFixedHeight(0);
}

void QMainDialog::AddOrUpdate(QTableView* tableView, QStandardItemModel* mode,
                              QString strDiskPath) {
    appendDiskRow(*tableView, *mode, strDiskPath);
}

void QMainDialog::On_BtnTo_Clicked() {
    MoveSelectedDisk(ui.m_tableView, ui.m_tableViewTo, m_state.chosenDisks);
}

void QMainDialog::On_BtnBack_Clicked() {
    MoveSelectedDisk(ui.m_tableViewTo, ui.m_tableView, m_state.offeredDisks);
}

// A disk is formatted by every move, whichever way it goes.
void QMainDialog::MoveSelectedDisk(QTableView* from, QTableView* to, QStandardItemModel* toModel) {
    if (!from->model() || !toModel) return;  // the page is not set up
    QModelIndexList selected = from->selectionModel()->selectedRows();
    if (selected.isEmpty())
        return showWarning(tr("Cfgdesk Tool"), tr("Please select a item!"), "Yes");
    QPersistentModelIndex row = selected.first();
    QString disk = row.sibling(row.row(), 1).data().toString();
    if (disk.isEmpty()) return;
    if (FormatDiskWithProgress(QCommon::QStringToStdString(disk)) != 1) return;
    AddOrUpdate(to, toModel, disk);
    from->model()->removeRow(row.row());
}

void QMainDialog::UpdateTransferButtons() {
    auto hasRows = [](const QStandardItemModel* disks) { return disks && disks->rowCount() > 0; };
    ui.m_pushButtonTo->setEnabled(hasRows(m_state.offeredDisks));
    ui.m_pushButtonBack->setEnabled(hasRows(m_state.chosenDisks));
}
