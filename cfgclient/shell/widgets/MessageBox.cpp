#include "cfgclient/shell/widgets/MessageBox.h"

#include <QCoreApplication>
#include <QMessageBox>
#include <QPushButton>
#include <utility>

namespace {

MessageAnswer s_answer;

// True for the first button.
bool run(const QString& title, const QString& text, const char* button, bool withNo) {
    if (s_answer) return s_answer(title, text);
    QMessageBox box(QMessageBox::Warning, title, text);
    box.setStyleSheet("QMessageBox{background-color: rgb(231, 231, 231);}");
    box.addButton(QMessageBox::tr(button), QMessageBox::YesRole);
    QPushButton* no = withNo ? box.addButton(QMessageBox::tr("No"), QMessageBox::NoRole) : nullptr;
    if (no) box.setEscapeButton(no);
    box.exec();
    return !no || box.clickedButton() != no;
}

}  // namespace

void showWarning(const QString& title, const QString& text, const char* button) {
    run(title, text, button, false);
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
