#include "cfgclient/wizard/IntroductionDialog.h"

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/shell/widgets/MouseAction.h"
#include "ui_IntroductionDialog.h"

QIntroductionDialog::QIntroductionDialog(QWidget* parent)
    : QWizardPage(parent), m_ui(new Ui_QIntroductionDialog) {
    m_ui->setupUi(this);
    m_ui->m_titleGroupBoxIntroduce->installEventFilter(this);
    m_ui->checkBox_LoginHint->hide();
}

QIntroductionDialog::~QIntroductionDialog() = default;

void QIntroductionDialog::SaveConfig() {
    zunp_client::CDataCenter::Instance()->GetLogin()->Save();
}

bool QIntroductionDialog::eventFilter(QObject* watched, QEvent* event) {
    return watched == m_ui->m_titleGroupBoxIntroduce && isMouseAction(*event);
}
