#include "cfgclient/mainwindow/PicPathAddDialog.h"

#include <QFileDialog>

#include "cfgclient/shell/widgets/MessageBox.h"
#include "platform/windows/Paths.h"
#include "ui_PicPathAddDialog.h"

QPicPathAddDialog::QPicPathAddDialog(QWidget* parent)
    : QDialog(parent), m_ui(new Ui_QPicPathAddDialog) {
    m_ui->setupUi(this);
    m_ui->m_lineEditPicPath->setEnabled(false);
    setWindowFlags(Qt::FramelessWindowHint);
    applyStyleSheet(*this, "skin/theme/style.qss");
    connect(m_ui->m_pushButtonBrowse, &QPushButton::clicked, this,
            &QPicPathAddDialog::ON_PushButton_Browse_Clicked);
    connect(m_ui->m_pushButtonOK, &QPushButton::clicked, this,
            &QPicPathAddDialog::ON_PushButton_OK_Clicked);
    connect(m_ui->m_pushButtonCancel, &QPushButton::clicked, this,
            &QPicPathAddDialog::ON_PushButton_Cancel_Clicked);
    connect(m_ui->m_pushButtonClose, &QPushButton::clicked, this,
            &QPicPathAddDialog::ON_PushButton_Close_Clicked);
}

QPicPathAddDialog::~QPicPathAddDialog() = default;

void QPicPathAddDialog::ON_PushButton_Browse_Clicked() {
    std::string shown = QCommon::QStringToStdString(m_ui->m_lineEditPicPath->text());
    QString folder = QFileDialog::getExistingDirectory(
        this, tr("Open Directory"), QCommon::StdStringToQString(windows::localPath(shown)),
        QFileDialog::ShowDirsOnly | QFileDialog::DontResolveSymlinks);
    m_ui->m_lineEditPicPath->setText(folder.replace('/', '\\'));
}

void QPicPathAddDialog::ON_PushButton_OK_Clicked() {
    m_strPicPath = m_ui->m_lineEditPicPath->text();
    if (m_strPicPath.isEmpty())
        return showWarning(tr("Notice"), tr("Folder can not be empty."), "Yes");
    accept();
}

void QPicPathAddDialog::ON_PushButton_Cancel_Clicked() {
    reject();
}

void QPicPathAddDialog::ON_PushButton_Close_Clicked() {
    close();
}
