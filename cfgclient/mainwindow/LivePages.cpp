#include <QFileDialog>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/shell/widgets/FieldEdits.h"
#include "cfgclient/shell/widgets/InputRules.h"
#include "platform/windows/Paths.h"

using zunp_client::CDataCenter;

namespace {

// "Resource" in the platform's folder, as long as the client stands in its usual folder there.
QString defaultResourceFolder() {
    QString folder = CDataCenter::Instance()->GetAppDir();
    constexpr qsizetype kClientFolder = std::string_view("CfgdeskClient").size();
    if (folder.size() >= kClientFolder) folder.chop(kClientFolder);
    folder += "Resource";
    return folder.replace('/', '\\');
}

FieldEdits qrtDmsEdits(const Ui_QMainDialog& ui) {
    return {{1, ui.m_editQrtDmsDevIp}, {2, ui.m_editQrtDmsClientIp}};
}

FieldEdits qrtWebEdits(const Ui_QMainDialog& ui) {
    return {{1, ui.m_editQrtWebUrl},        {2, ui.m_editQrtWebInAddr},
            {3, ui.m_editQrtWebOutAddr},    {4, ui.m_editQrtServerPath},
            {5, ui.m_editQrtWebVisitPath},  {6, ui.m_editQrtDelPath},
            {7, ui.m_editQrtWebMessagePath}};
}

}  // namespace

void QMainDialog::InitSgsPage() {
    input::limit(ui.m_editSGSInnerIp, input::kLooseIpv4);
    input::limit(ui.m_editSGSIp, input::kLooseIpv4);
    LoadSgsPage();
}

void QMainDialog::LoadSgsPage() {
    loadEdits(*CDataCenter::Instance()->GetSGSConfig(),
              {{1, ui.m_editSGSIp}, {3, ui.m_editSGSInnerIp}});
    ui.m_editSGSLocalPath->setText(defaultResourceFolder());
}

void QMainDialog::SaveSgsPage() {
    saveEdits(*CDataCenter::Instance()->GetSGSConfig(),
              {{1, ui.m_editSGSIp}, {3, ui.m_editSGSInnerIp}, {2, ui.m_editSGSLocalPath}});
}

void QMainDialog::InitQrtDmsPage() {
    input::limit(ui.m_editQrtDmsClientIp, input::kLooseIpv4);
    input::limit(ui.m_editQrtDmsDevIp, input::kLooseIpv4);
    LoadQrtDmsPage();
}

void QMainDialog::LoadQrtDmsPage() {
    loadEdits(*CDataCenter::Instance()->GetQrtDmsConfig(), qrtDmsEdits(ui));
}

void QMainDialog::SaveQrtDmsPage() {
    saveEdits(*CDataCenter::Instance()->GetQrtDmsConfig(), qrtDmsEdits(ui));
}

void QMainDialog::LoadQrtWebPage() {
    loadEdits(*CDataCenter::Instance()->GetQrtWebConfig(), qrtWebEdits(ui));
}

void QMainDialog::SaveQrtWebPage() {
    saveEdits(*CDataCenter::Instance()->GetQrtWebConfig(), qrtWebEdits(ui));
}

void QMainDialog::InitQrtFtsPage() {
    input::limit(ui.m_editQrtFTSIp, input::kLooseIpv4);
    LoadQrtFtsPage();
}

void QMainDialog::LoadQrtFtsPage() {
    loadEdits(*CDataCenter::Instance()->GetQrtFtsConfig(), {{1, ui.m_editQrtFTSIp}});
    ui.m_editQrtFtsLocalPath->setText(defaultResourceFolder());
}

void QMainDialog::SaveQrtFtsPage() {
    saveEdits(*CDataCenter::Instance()->GetQrtFtsConfig(),
              {{1, ui.m_editQrtFTSIp}, {2, ui.m_editQrtFtsLocalPath}});
}

// Both services keep their files in one folder.
void QMainDialog::ON_PushButton_FTS_GetDir() {
    QString start = QCommon::StdStringToQString(
        windows::localPath(QCommon::QStringToStdString(defaultResourceFolder())));
    QString folder = QFileDialog::getExistingDirectory(this, tr("openfile"), start);
    if (folder.isEmpty()) return;
    folder.replace('/', '\\');
    ui.m_editQrtFtsLocalPath->setText(folder);
    ui.m_editSGSLocalPath->setText(folder);
}

void QMainDialog::OnsgnUpdateInfo() {
    LoadQrtFtsPage();
    LoadQrtWebPage();
    LoadSgsPage();
    LoadQrtDmsPage();
}
