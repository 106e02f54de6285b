#include <functional>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/PageTools.h"
#include "cfgclient/shell/FieldEdits.h"
#include "cfgclient/wizard/settings/CmsAddress.h"

using namespace zunp_client;

namespace {

// A document that gets a copy of the connection that the database page has changed, in a form of
// its own.
class DatabaseCopy : public ServicePage {
  public:
    using Write = std::function<void(const DatabaseLogin&)>;
    using SaveOthers = std::function<void()>;  // the document's other settings

    DatabaseCopy(const PageContext& context, Write write, SaveOthers saveOthers)
        : ServicePage(context), m_write(std::move(write)), m_saveOthers(std::move(saveOthers)) {}
    void save() override {
        if (auto login = changedDatabase(ui)) m_write(*login);
        if (m_saveOthers) m_saveOthers();
    }

  private:
    const Write m_write;
    const SaveOthers m_saveOthers;
};

std::unique_ptr<ServicePage> copy(const PageContext& context, DatabaseCopy::Write write,
                                  DatabaseCopy::SaveOthers saveOthers = {}) {
    return std::make_unique<DatabaseCopy>(context, std::move(write), std::move(saveOthers));
}

}  // namespace

std::unique_ptr<ServicePage> createVmsDatabase(const PageContext& context) {
    return copy(context, [](const DatabaseLogin& login) {
        login.write(*CDataCenter::Instance()->GetVmsConfig(), QDataVmsConfig::kDatabaseType);
    });
}

std::unique_ptr<ServicePage> createPcs(const PageContext& context) {
    QDataPcsConfig& pcs = *CDataCenter::Instance()->GetPcsConfig();
    return copy(
        context, [&pcs](const DatabaseLogin& login) { login.write(pcs, pcs.kDatabaseType); },
        [&pcs, &ui = context.ui] {
            if (isChanged(ui.m_lineEditCMS_IP))
                pcs.SetValue(pcs.kListenInfo, "0.0.0.0:" + NextCmsPort());
        });
}

std::unique_ptr<ServicePage> createAdminDatabase(const PageContext& context) {
    return copy(context, [](const DatabaseLogin& login) {
        QDataAdminConfig& admin = *CDataCenter::Instance()->GetAdminConfig();
        login.writeJdbc(admin);
        if (!login.isOracle())
            admin.SetValue(admin.kJdbcUrl, login.jdbcUrl() + "?rewriteBatchedStatements=true");
        admin.SetValue(admin.kHibernateDialect, login.adminDialect());
    });
}

std::unique_ptr<ServicePage> createBindTool(const PageContext& context) {
    QDataBindToolConfig& tool = *CDataCenter::Instance()->GetBindToolConfig();
    return copy(
        context,
        [&tool](const DatabaseLogin& login) {
            tool.SetValue(tool.kUserName, login.user);
            tool.SetValue(tool.kPassword, login.password);
            tool.SetValue(tool.kServerName, login.connectString());
        },
        [&tool, &ui = context.ui] {
            saveEdits(tool, {{tool.kTruePath, ui.m_lineEditPicSaveRootPath},
                             {tool.kServerID, ui.m_lineEditPTSID}});
        });
}

std::unique_ptr<ServicePage> createSourceDatabase(const PageContext& context) {
    return copy(context, [](const DatabaseLogin& login) {
        login.writeJdbc(*CDataCenter::Instance()->GetSourceConfig());
    });
}

std::unique_ptr<ServicePage> createJdbcDatabase(const PageContext& context) {
    return copy(context, [](const DatabaseLogin& login) {
        QDataJDBCConfig& client = *CDataCenter::Instance()->GetJDBCConfig();
        login.writeJdbc(client);
        client.SetValue(client.kHibernateDialect, login.hibernateDialect());
    });
}
