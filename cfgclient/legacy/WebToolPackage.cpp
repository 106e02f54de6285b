#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/shell/FieldEdits.h"
#include "cfgclient/shell/SystemUtil.h"
#include "platform/windows/Paths.h"

namespace {

// The web client's package of tools for browsers, which learns the address of the CMS.
class WebToolPackage : public ServicePage {
  public:
    using ServicePage::ServicePage;

    void save() override {
        if (!isChanged(ui.m_lineEditCMS_IP)) return;
        const std::string folder = GetModulePath();
        const std::string settings = folder + "\\IEconfig.ini";
        const std::string address = QCommon::QStringToStdString(ui.m_lineEditCMS_IP->text());
        if (!windows::writeFileWhole(settings, "[MainSettings]\r\nmain_ip =" + address)) return;
        const std::string parameters =
            "-u -j \"" + folder + "\\opt\\plx\\IEConfig\\IETool.zip\" \"" + settings + "\"";
        QMainDialog::RunBatchCommand(QCommon::StdStringToQString(folder), "zip.exe",
                                     QCommon::StdStringToQString(parameters), false);
        remove(windows::localPath(settings).c_str());
    }
};

}  // namespace

std::unique_ptr<ServicePage> createWebToolPackage(const PageContext& context) {
    return std::make_unique<WebToolPackage>(context);
}
