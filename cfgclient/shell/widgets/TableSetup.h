#pragma once

#include <QString>
#include <vector>

class QStandardItemModel;
class QTableView;

struct TableColumn {
    QString title;
    int width;
};

struct TableLook {
    Qt::Alignment titles = Qt::AlignCenter;
    int minimumWidth = 30;  // of a column
};

// Gives a view the client's table look (rows of 20 pixels that are chosen whole and one at a
// time, nothing edited in place, the last column wide) and a new, empty model, which it
// returns. The view owns the model until it gets another one.
QStandardItemModel* setUpTable(QTableView& view, const std::vector<TableColumn>& columns,
                               const TableLook& look = {});

// Adds a row with the picture of a disk and its text to a table of at least two columns.
void appendDiskRow(QTableView& view, QStandardItemModel& model, const QString& disk);
