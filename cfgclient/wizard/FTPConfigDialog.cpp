#include "cfgclient/wizard/FTPConfigDialog.h"

#include "cfgclient/backend/documents/DataCenter.h"
#include "ui_FTPConfigDialog.h"

using zunp_client::CDataCenter;

QFTPConfigDialog::QFTPConfigDialog(QWidget* parent)
    : QWizardPage(parent), m_ui(new Ui_QFTPConfigDialog) {
    m_ui->setupUi(this);
    InitPage();
}

QFTPConfigDialog::~QFTPConfigDialog() = default;

FieldEdits QFTPConfigDialog::edits() const {
    using Ftp = zunp_client::QDataFTPConfig;
    return {{Ftp::kAlarmPictures, m_ui->m_edAlarmpicPath},
            {Ftp::kTaggedVideo, m_ui->m_edTagVideoPath},
            {Ftp::kFinance, m_ui->m_edFinancePath}};
}

void QFTPConfigDialog::InitPage() {
    for (QWidget* widget :
         std::initializer_list<QWidget*>{m_ui->m_txTagVideoPath, m_ui->m_edTagVideoPath,
                                         m_ui->m_txFinancePath, m_ui->m_edFinancePath})
        widget->hide();
    loadEdits(*CDataCenter::Instance()->GetFTPConfig(), edits());
}

void QFTPConfigDialog::SavePage() {
    saveEdits(*CDataCenter::Instance()->GetFTPConfig(), edits());
}
