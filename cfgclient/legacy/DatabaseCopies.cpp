#include <functional>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/PageTools.h"
#include "cfgclient/shell/Common.h"
#include "cfgclient/wizard/settings/CmsAddress.h"

using namespace zunp_client;

namespace {

// A document that holds a copy of the database page's connection, in a form of its own.
class DatabaseCopy : public ServicePage {
  public:
    using Write = std::function<void(const DatabaseLogin&)>;

    DatabaseCopy(const PageContext& context, Write write)
        : ServicePage(context), m_write(std::move(write)) {}
    void save() override { m_write(shownDatabase(ui)); }

  private:
    const Write m_write;
};

std::unique_ptr<ServicePage> copy(const PageContext& context, DatabaseCopy::Write write) {
    return std::make_unique<DatabaseCopy>(context, std::move(write));
}

}  // namespace

std::unique_ptr<ServicePage> createVmsDatabase(const PageContext& context) {
    return copy(context, [](const DatabaseLogin& login) {
        login.write(*CDataCenter::Instance()->GetVmsConfig(), QDataVmsConfig::kDatabaseType);
    });
}

std::unique_ptr<ServicePage> createPcs(const PageContext& context) {
    return copy(context, [](const DatabaseLogin& login) {
        QDataPcsConfig& pcs = *CDataCenter::Instance()->GetPcsConfig();
        pcs.SetValue(pcs.kListenInfo, "0.0.0.0:" + NextCmsPort());
        login.write(pcs, pcs.kDatabaseType);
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
    return copy(context, [context](const DatabaseLogin& login) {
        QDataBindToolConfig& tool = *CDataCenter::Instance()->GetBindToolConfig();
        tool.SetValue(tool.kUserName, login.user);
        tool.SetValue(tool.kPassword, login.password);
        tool.SetValue(tool.kServerName, login.connectString());
        if (!context.state.pictureRoot.isEmpty())
            tool.SetValue(tool.kTruePath, QCommon::QStringToStdString(context.state.pictureRoot));
        tool.SetValue(tool.kServerID,
                      QCommon::QStringToStdString(context.ui.m_lineEditPTSID->text()));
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
