#include "cfgclient/shell/widgets/MessageBox.h"

#include <QCoreApplication>
#include <QMessageBox>
#include <QPushButton>
#include <utility>

namespace {

MessageAnswer s_answer;

// A list of any length, which scrolls.
void showList(QMessageBox& box, const QString& lines) {
    box.setDetailedText(lines);
    for (QAbstractButton* button : box.buttons())
        if (box.buttonRole(button) == QMessageBox::ActionRole) button->click();  // opens it
}

// True for the first button.
bool run(const QString& title, const QString& text, const char* button, bool withNo,
         const QString& list = {}) {
    if (s_answer) return s_answer(title, list.isEmpty() ? text : text + '\n' + list);
    QMessageBox box(QMessageBox::Warning, title, text);
    if (!list.isEmpty()) showList(box, list);
    box.setStyleSheet("QMessageBox{background-color: rgb(231, 231, 231);}");
    box.addButton(QMessageBox::tr(button), QMessageBox::YesRole);
    QPushButton* no = withNo ? box.addButton(QMessageBox::tr("No"), QMessageBox::NoRole) : nullptr;
    if (no) box.setEscapeButton(no);
    box.exec();
    return !no || box.clickedButton() != no;
}

}  // namespace

void showWarning(const QString& title, const QString& text, const char* button,
                 const QString& list) {
    run(title, text, button, false, list);
}

bool askQuestion(const QString& title, const QString& text) {
    return run(title, text, "Yes", true);
}

bool AskYesNo(const QString& question, int withNo) {
    return run(QCoreApplication::translate("QCommon", "Cfgdesk Tool"), question, "Yes",
               withNo == 1);
}

void setMessageAnswer(MessageAnswer answer) {
    s_answer = std::move(answer);
}
