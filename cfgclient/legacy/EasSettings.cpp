#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/PageTools.h"
#include "cfgclient/shell/FieldEdits.h"
#include "cfgclient/wizard/settings/CmsAddress.h"
#include "cfgclient/wizard/settings/ModuleSet.h"

using namespace zunp_client;

namespace {

// The modules beside the PTS, on its page.
class EasSettings : public ServicePage {
  public:
    using ServicePage::ServicePage;

    void load() override {
        loadEdits(m_eas, {{m_eas.kServerId, ui.m_lineEditEASID}});
        for (auto [module, start] : m_modules) showChecked(*start, IsModuleStarted(module));
    }

    void save() override {
        if (auto login = changedDatabase(ui)) login->write(m_eas, m_eas.kDatabaseType);
        if (isChanged(ui.m_lineEditCMS_IP))
            m_eas.SetValue(m_eas.kBLSIP, QCommon::QStringToStdString(ui.m_lineEditCMS_IP->text()) +
                                             ":" + NextCmsPort());
        for (auto [module, start] : m_modules)
            if (isChanged(start)) SetModuleStarted(module, start->isChecked());
    }

  private:
    QDataEasConfig& m_eas = *CDataCenter::Instance()->GetEasConfig();
    const std::pair<int, QCheckBox*> m_modules[3] = {
        {QDataServerConfig::kEas, ui.m_checkBoxEASStart},
        {QDataServerConfig::kBindTool, ui.m_checkBoxBindToolStart},
        {QDataServerConfig::kCfgdeskServer, ui.m_checkBoxConfigServer}};
};

}  // namespace

std::unique_ptr<ServicePage> createEasSettings(const PageContext& context) {
    return std::make_unique<EasSettings>(context);
}
