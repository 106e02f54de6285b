#include "cfgclient/wizard/disk/DisksizeConfigDialog.h"

#include "cfgclient/shell/Common.h"
#include "cfgclient/shell/SystemUtil.h"
#include "cfgclient/shell/widgets/InputRules.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "ui_DisksizeConfigDialog.h"

QDisksizeConfigDialog::QDisksizeConfigDialog(const std::string& diskPath, QWidget* parent)
    : QDialog(parent), m_ui(new Ui_QDisksizeConfigDialog), m_diskPath(diskPath) {
    m_ui->setupUi(this);
    input::limit(m_ui->m_lineEditDiskSize, "[1-9]{1}[0-9]{1,7}");
    setWindowFlags(Qt::FramelessWindowHint);
    applyStyleSheet(*this, "skin/theme/style.qss");
    connect(m_ui->m_pushButtonOK, &QPushButton::clicked, this,
            &QDisksizeConfigDialog::ON_PushButton_OK_Clicked);
    connect(m_ui->m_pushButtonClose, &QPushButton::clicked, this,
            &QDisksizeConfigDialog::ON_PushButton_Close_Clicked);
}

QDisksizeConfigDialog::~QDisksizeConfigDialog() = default;

void QDisksizeConfigDialog::ON_PushButton_OK_Clicked() {
    auto refuse = [](const QString& text) { showWarning(tr("Notice"), text, "Yes"); };
    m_diskSize = m_ui->m_lineEditDiskSize->text();
    if (m_diskSize.isEmpty()) return refuse(tr("Please input the size infto."));
    const uint64_t size = m_diskSize.toULongLong();
    if (size < 10) return refuse(tr("The minimum size is 10G."));
    if (size * 1024 > GetDiskFreeSpaceMB(m_diskPath))
        return refuse(tr("The space is larger then total space."));
    accept();
}

void QDisksizeConfigDialog::ON_PushButton_Close_Clicked() {
    close();
}
