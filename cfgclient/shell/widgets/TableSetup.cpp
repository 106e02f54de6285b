#include "cfgclient/shell/widgets/TableSetup.h"

#include <QHeaderView>
#include <QLabel>
#include <QStandardItemModel>
#include <QTableView>

namespace {

// Tells a cell's whole text as its tool tip.
class TableModel : public QStandardItemModel {
  public:
    using QStandardItemModel::QStandardItemModel;
    QVariant data(const QModelIndex& index, int role) const override {
        return QStandardItemModel::data(index, role == Qt::ToolTipRole ? Qt::DisplayRole : role);
    }
};

}  // namespace

QStandardItemModel* setUpTable(QTableView& view, const std::vector<TableColumn>& columns,
                               const TableLook& look) {
    auto* header = new QHeaderView(Qt::Horizontal, &view);
    view.setHorizontalHeader(header);

    QAbstractItemModel* replaced = view.model();
    auto* model = new TableModel(0, static_cast<int>(columns.size()), &view);
    view.setModel(model);
    delete replaced;

    view.setEditTriggers(QAbstractItemView::NoEditTriggers);
    view.setSelectionBehavior(QAbstractItemView::SelectRows);
    view.setSelectionMode(QAbstractItemView::SingleSelection);
    // A row has room for one line. The names of disks differ at their end.
    view.setWordWrap(false);
    view.setTextElideMode(Qt::ElideMiddle);
    view.verticalHeader()->hide();
    view.verticalHeader()->setMinimumSectionSize(20);
    view.verticalHeader()->setDefaultSectionSize(20);
    header->setDefaultAlignment(look.titles);
    header->setStretchLastSection(true);
    // Before the widths, which it would change.
    header->setMinimumSectionSize(look.minimumWidth);
    for (int i = 0; i < model->columnCount(); ++i) {
        model->setHeaderData(i, Qt::Horizontal, columns[i].title);
        view.setColumnWidth(i, columns[i].width);
    }
    return model;
}

void appendDiskRow(QTableView& view, QStandardItemModel& model, const QString& disk) {
    const int row = model.rowCount();
    model.insertRow(row);
    model.setData(model.index(row, 1), disk);
    auto* picture = new QLabel;
    picture->setPixmap(QPixmap(":/images/Disk.png"));
    picture->setScaledContents(true);
    view.setIndexWidget(model.index(row, 0), picture);
}
