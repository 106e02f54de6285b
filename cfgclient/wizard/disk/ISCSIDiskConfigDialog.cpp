#include "cfgclient/wizard/disk/ISCSIDiskConfigDialog.h"

#include "cfgclient/shell/Common.h"
#include "cfgclient/shell/widgets/InputRules.h"
#include "ui_ISCSIDiskConfigDialog.h"

QISCSIDiskConfigDialog::QISCSIDiskConfigDialog(QWidget* parent)
    : QDialog(parent), m_ui(new Ui_QISCSIDiskConfigDialog) {
    m_ui->setupUi(this);
    input::limit(m_ui->m_lineEditISCSIIP, input::kIpv4);
    input::limit(m_ui->m_lineEditISCSIPort, input::kPort);
    input::limit(m_ui->m_lineEditISCSIPassword, input::kPassword);
    m_ui->m_lineEditISCSIPort->setText("3260");
    m_ui->m_lineEditISCSIPassword->setMaxLength(16);
    m_ui->m_lineEditISCSIPassword->setEchoMode(QLineEdit::Password);
    setWindowFlags(Qt::FramelessWindowHint);
    applyStyleSheet(*this, "skin/theme/style.qss");

    const std::pair<QPushButton*, void (QISCSIDiskConfigDialog::*)()> buttons[] = {
        {m_ui->m_pushButtonOK, &QISCSIDiskConfigDialog::ON_PushButton_OK_Clicked},
        {m_ui->m_pushButtonCancel, &QISCSIDiskConfigDialog::ON_PushButton_Cancel_Clicked},
        {m_ui->m_pushButtonClose, &QISCSIDiskConfigDialog::ON_PushButton_Close_Clicked},
    };
    for (auto [button, slot] : buttons) connect(button, &QPushButton::clicked, this, slot);
}

QISCSIDiskConfigDialog::~QISCSIDiskConfigDialog() = default;

void QISCSIDiskConfigDialog::ON_PushButton_OK_Clicked() {
    const QString address =
        m_ui->m_lineEditISCSIIP->text() + ":" + m_ui->m_lineEditISCSIPort->text();
    m_iscsiList = {{QCommon::QStringToStdString(address),
                    QCommon::QStringToStdString(m_ui->m_lineEditISCSIUserName->text()),
                    QCommon::QStringToStdString(m_ui->m_lineEditISCSIPassword->text())}};
    accept();
}

void QISCSIDiskConfigDialog::ON_PushButton_Cancel_Clicked() {
    reject();
}

void QISCSIDiskConfigDialog::ON_PushButton_Close_Clicked() {
    close();
}
