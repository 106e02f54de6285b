#include <optional>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/shell/BatchArgument.h"
#include "cfgclient/shell/FieldEdits.h"

using namespace zunp_client;

namespace {

// The service that offers the PTS's pictures below one root folder, on the PTS's page. A batch
// file links every picture folder into the root, under the letter of its drive.
class PictureService : public ServicePage {
  public:
    using ServicePage::ServicePage;

    void load() override {
        loadEdits(m_service, m_edits);
        // The tool is told the root folder, too.
        if (CDataCenter::Instance()->GetBindToolConfig()->CanStore(QDataBindToolConfig::kTruePath))
            setLocked(false, {ui.m_lineEditPicSaveRootPath});
    }

    void save() override {
        saveEdits(m_service, m_edits);
        if (!isChanged(ui.m_lineEditPicSaveRootPath) && !m_state.pictureFoldersChanged) return;
        if (auto links = linkScript()) m_service.SetValue(m_service.kBatchText, *links);
    }

  private:
    // Nothing when a folder can't stand in a batch file.
    std::optional<std::string> linkScript() const {
        std::string script;
        for (const std::string& folder : m_state.pictureFolders) {
            if (folder.empty()) return std::nullopt;  // a text of another code page
            const QString drive = QCommon::StdStringToQString(folder).left(1);
            const auto link = batchArgument(
                QCommon::QStringToStdString(ui.m_lineEditPicSaveRootPath->text() + "\\" + drive));
            const auto target = batchArgument(folder);
            if (!link || !target) return std::nullopt;
            script += "md " + *link + "\r\nmd " + *target + "\r\njunction " + *link + " " +
                      *target + "\r\n";
        }
        return script;
    }

    QDataPicServerConfig& m_service = *CDataCenter::Instance()->GetPicServerConfig();
    const FieldEdits m_edits = {{m_service.kRootCatolg, ui.m_lineEditPicSaveRootPath},
                                {m_service.kServerPort, ui.m_lineEditPicServicePort}};
};

}  // namespace

std::unique_ptr<ServicePage> createPictureService(const PageContext& context) {
    return std::make_unique<PictureService>(context);
}
