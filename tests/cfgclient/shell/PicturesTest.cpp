#include "tests/support/Pictures.h"

#include <QMessageBox>

#include "cfgclient/shell/LoginDialog.h"
#include "cfgclient/shell/WaitDialog.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "tests/support/Client.h"

namespace {

TEST_F(ClientTest, TextsOfTheShellFitInBothLanguages) {
    inEachLanguage([&](const QString& language) {
        openLogin();
        takePicture(*m_login, "login-" + language);
        QWaitDialog progress;
        progress.On_ProgressSignal(4);
        takePicture(progress, "progress-" + language);
        progress.hide();
        m_login->hide();

        whenOpen<QMessageBox>([&](QMessageBox& box) {
            takePicture(box, "warning-" + language);
            box.close();
        });
        showWarning(QLoginDialog::tr("Cfgdesk Tool"), QLoginDialog::tr("PLX net cut down"));
        whenOpen<QMessageBox>([&](QMessageBox& box) {
            takePicture(box, "unanswered-" + language);
            box.close();
        });
        QStringList files;
        for (int i = 0; i < 56; ++i) files << QString("*\\WEBCLIENT\\webapps\\file%1.xml").arg(i);
        progress.On_FilesUnanswered(files);
        whenOpen<QMessageBox>([&](QMessageBox& box) {
            takePicture(box, "question-" + language);
            box.close();
        });
        AskYesNo(QCoreApplication::translate("QMainDialog", "Do you want to exit ?"), 1);
    });
}

TEST_F(ClientTest, TheLoginShowsWhereTheUserTypes) {
    setLook();
    openLogin();
    m_login->show();
    m_login->activateWindow();
    for (const char* name : {"m_comboBoxIP", "m_lineEditPort"}) {
        auto* field = m_login->findChild<QWidget*>(name);
        field->setFocus(Qt::TabFocusReason);
        QCoreApplication::processEvents();
        ASSERT_TRUE(field->hasFocus()) << name;
        const QImage focused = field->grab().toImage();
        field->clearFocus();
        QCoreApplication::processEvents();
        EXPECT_NE(field->grab().toImage(), focused) << name;
    }
}

}  // namespace
