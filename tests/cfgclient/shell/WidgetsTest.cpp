#include <gtest/gtest.h>

#include <QApplication>
#include <QDialog>
#include <QHeaderView>
#include <QLineEdit>
#include <QMessageBox>
#include <QPointer>
#include <QStandardItemModel>
#include <QTableView>
#include <QTimer>

#include "cfgclient/shell/widgets/Draggable.h"
#include "cfgclient/shell/widgets/InputRules.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "cfgclient/shell/widgets/TableSetup.h"

namespace {

TEST(InputRules, HoldFieldsToAddresses) {
    struct Case {
        const char* text;
        bool strict, loose;
    };
    for (Case c : {Case{"10.0.0.255", true, true}, Case{"01.2.3.4", true, true},
                   Case{"10.0.0.256", false, false}, Case{"1.2.3", false, false},
                   Case{"1.2.3.4.5", false, false}, Case{"...", false, true},
                   Case{"10..0.1", false, true}, Case{"1.2.3.4\n", false, false},
                   Case{"010.0.0.1", false, false}, Case{"", false, false}}) {
        EXPECT_EQ(input::matches(input::kIpv4, c.text), c.strict) << c.text;
        EXPECT_EQ(input::matches(input::kLooseIpv4, c.text), c.loose) << c.text;
    }

    QLineEdit edit;
    input::limit(&edit, input::kIpv4);
    edit.insert("192.16");  // as typed
    EXPECT_EQ(edit.text(), "192.16");
    EXPECT_FALSE(edit.hasAcceptableInput());
    edit.insert("x");
    EXPECT_EQ(edit.text(), "192.16");
    edit.insert("8.1.2");
    EXPECT_TRUE(edit.hasAcceptableInput());
}

TEST(MessageBox, EscapeMeansNoWhereThereIsANo) {
    auto pressEscape = [] {
        QTimer::singleShot(0, [] {
            auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
            ASSERT_TRUE(box);
            QKeyEvent key(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
            QApplication::sendEvent(box, &key);
        });
    };
    pressEscape();
    EXPECT_FALSE(AskYesNo("Sure?", 1));
    pressEscape();
    EXPECT_TRUE(AskYesNo("Sure?", 0));
}

TEST(Draggable, FollowsTheCursorWhileAButtonIsDown) {
    Draggable<QDialog> window;
    window.move(100, 100);
    auto send = [&](QEvent::Type type, QPoint cursor) {
        QMouseEvent event(type, QPointF(), cursor, Qt::RightButton, Qt::RightButton, {});
        QApplication::sendEvent(&window, &event);
        return window.pos();
    };
    EXPECT_EQ(send(QEvent::MouseMove, {300, 300}), QPoint(100, 100));
    send(QEvent::MouseButtonPress, {110, 120});
    EXPECT_EQ(send(QEvent::MouseMove, {210, 220}), QPoint(200, 200));
    send(QEvent::MouseButtonRelease, {210, 220});
    EXPECT_EQ(send(QEvent::MouseMove, {0, 0}), QPoint(200, 200));
}

TEST(TableSetup, KeepsNarrowColumnsAndReplacesTheModel) {
    QTableView view;
    QPointer<QStandardItemModel> first =
        setUpTable(view, {{"", 20}, {"Disk", 300}}, {.minimumWidth = 20});
    EXPECT_EQ(view.columnWidth(0), 20);
    EXPECT_EQ(view.rowHeight(0), 0);
    first->appendRow(new QStandardItem("disk"));
    EXPECT_EQ(view.rowHeight(0), 20);
    setUpTable(view, {{"File", 200}});
    EXPECT_FALSE(first);
    EXPECT_EQ(view.model()->headerData(0, Qt::Horizontal), "File");
}

TEST(TableSetup, TellsLongNamesApart) {
    QTableView view;
    view.resize(240, 60);
    QStandardItemModel* model = setUpTable(view, {{"Disk", 200}, {"Size", 20}});
    const QString disk = "iqn.2004-01.net.storage.building-two.archive:disk";
    auto picture = [&](const QString& name) {
        model->setRowCount(0);
        model->appendRow(new QStandardItem(name));
        EXPECT_EQ(model->index(0, 0).data(Qt::ToolTipRole), name);
        return view.grab().toImage();
    };
    EXPECT_EQ(picture(disk + "1"), picture(disk + "1"));
    EXPECT_NE(picture(disk + "1"), picture(disk + "2"));
}

}  // namespace
