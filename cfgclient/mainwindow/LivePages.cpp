#include <QFileDialog>
#include <algorithm>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/shell/FieldEdits.h"
#include "cfgclient/shell/widgets/InputRules.h"
#include "platform/windows/Paths.h"

using namespace zunp_client;

namespace {

// "Resource" in the platform's folder, as long as the client stands in its usual folder there.
// With "/", as the servers' properties files take a backslash for the beginning of an escape.
QString defaultResourceFolder() {
    QString folder = CDataCenter::Instance()->GetAppDir();
    constexpr qsizetype kClientFolder = std::string_view("CfgdeskClient").size();
    if (folder.size() >= kClientFolder) folder.chop(kClientFolder);
    return folder.replace('\\', '/') + "Resource";
}

std::string pathToStore(const QLineEdit& edit) {
    std::string path = storedText(edit);
    if (isEdited(edit)) std::ranges::replace(path, '\\', '/');
    return path;
}

// The server's own folder, or the default one without it. One that the user has chosen stays known
// as such, since a save asks whether it exists.
void loadRootFolder(QDATAXmlBase& document, int field, QLineEdit* edit, QWidget* chooser) {
    const std::string stored = readField(document, field, {chooser});
    if (isEdited(*edit) && stored == pathToStore(*edit)) return;
    if (stored.empty())
        document.SetValue(field, QCommon::QStringToStdString(defaultResourceFolder()));
    loadEdits(document, {{field, edit}});
}

void savePath(QDATAXmlBase& document, int field, QLineEdit* edit) {
    if (isChanged(edit)) document.EnterValue(field, pathToStore(*edit));
}

class SgsPage : public ServicePage {
  public:
    using ServicePage::ServicePage;

    void prepare() override {
        input::limit(ui.m_editSGSInnerIp, input::kLooseIpv4);
        input::limit(ui.m_editSGSIp, input::kLooseIpv4);
    }
    void load() override {
        loadEdits(m_sgs, m_edits);
        loadRootFolder(m_sgs, m_sgs.kLocalRootPath, ui.m_editSGSLocalPath, ui.m_btnSGSGetDir);
    }
    void save() override {
        saveEdits(m_sgs, m_edits);
        savePath(m_sgs, m_sgs.kLocalRootPath, ui.m_editSGSLocalPath);
    }

  private:
    QDataSGSConfig& m_sgs = *CDataCenter::Instance()->GetSGSConfig();
    const FieldEdits m_edits = {{m_sgs.kReportIp, ui.m_editSGSIp},
                                {m_sgs.kReportInnerIp, ui.m_editSGSInnerIp}};
};

class QrtDmsPage : public ServicePage {
  public:
    using ServicePage::ServicePage;

    void prepare() override {
        input::limit(ui.m_editQrtDmsClientIp, input::kLooseIpv4);
        input::limit(ui.m_editQrtDmsDevIp, input::kLooseIpv4);
    }
    void load() override { loadEdits(m_dms, m_edits); }
    void save() override { saveEdits(m_dms, m_edits); }

  private:
    QDataQrtDmsConfig& m_dms = *CDataCenter::Instance()->GetQrtDmsConfig();
    const FieldEdits m_edits = {{m_dms.kDevReportIP, ui.m_editQrtDmsDevIp},
                                {m_dms.kClientReportIP, ui.m_editQrtDmsClientIp}};
};

class QrtWebPage : public ServicePage {
  public:
    using ServicePage::ServicePage;

    void load() override {
        loadEdits(m_web, m_addresses);
        loadEdits(m_web, m_paths);
    }
    void save() override {
        saveEdits(m_web, m_addresses);
        for (auto [field, edit] : m_paths) savePath(m_web, field, edit);
    }

  private:
    QDataQrtWebConfig& m_web = *CDataCenter::Instance()->GetQrtWebConfig();
    const FieldEdits m_addresses = {{m_web.kMysqlJdbcUrl, ui.m_editQrtWebUrl},
                                    {m_web.kPlxTAddress, ui.m_editQrtWebInAddr},
                                    {m_web.kPlxTOutAddress, ui.m_editQrtWebOutAddr}};
    const FieldEdits m_paths = {{m_web.kFileServerPath, ui.m_editQrtServerPath},
                                {m_web.kFileVisitPath, ui.m_editQrtWebVisitPath},
                                {m_web.kFileDeletePath, ui.m_editQrtDelPath},
                                {m_web.kMessagePath, ui.m_editQrtWebMessagePath}};
};

class QrtFtsPage : public ServicePage {
  public:
    using ServicePage::ServicePage;

    void prepare() override { input::limit(ui.m_editQrtFTSIp, input::kLooseIpv4); }
    void load() override {
        loadEdits(m_fts, m_edits);
        loadRootFolder(m_fts, m_fts.kLocalRootPath, ui.m_editQrtFtsLocalPath, ui.m_btnQrtGetDir);
    }
    void save() override {
        saveEdits(m_fts, m_edits);
        savePath(m_fts, m_fts.kLocalRootPath, ui.m_editQrtFtsLocalPath);
    }

  private:
    QDataQrtFtsConfig& m_fts = *CDataCenter::Instance()->GetQrtFtsConfig();
    const FieldEdits m_edits = {{m_fts.kReportIp, ui.m_editQrtFTSIp}};
};

}  // namespace

PageTable livePages() {
    static constexpr PageEntry kPages[] = {
        {PageId::Sgs, createPage<SgsPage>},       {PageId::QrtDms, createPage<QrtDmsPage>},
        {PageId::QrtWeb, createPage<QrtWebPage>}, {PageId::QrtFts, createPage<QrtFtsPage>},
        {PageId::Time, createTimePage},
    };
    return kPages;
}

// Both services keep their files in one folder.
void QMainDialog::ON_PushButton_FTS_GetDir() {
    QString start = QCommon::StdStringToQString(
        windows::localPath(QCommon::QStringToStdString(defaultResourceFolder())));
    QString folder = QFileDialog::getExistingDirectory(this, tr("openfile"), start);
    if (folder.isEmpty()) return;
    folder.replace('/', '\\');
    for (QLineEdit* edit : {ui.m_editQrtFtsLocalPath, ui.m_editSGSLocalPath})
        if (edit->isEnabled()) edit->setText(folder);
}

void QMainDialog::OnsgnUpdateInfo() {
    LoadQrtFtsPage();
    LoadQrtWebPage();
    LoadSgsPage();
    LoadQrtDmsPage();
}
