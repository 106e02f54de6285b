#include <map>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/PageTools.h"
#include "cfgclient/shell/BatchArgument.h"
#include "cfgclient/shell/FieldEdits.h"
#include "cfgclient/shell/SystemUtil.h"
#include "platform/windows/Paths.h"

using namespace zunp_client;

namespace {

// The scripts that set up the server's database: puts this server's values in the place of the
// templates' marks.
class DatabaseScripts : public ServicePage {
  public:
    using ServicePage::ServicePage;

    void save() override {
        // The address becomes part of SQL statements.
        const QString address = ui.m_lineEditCMS_IP->text();
        if (isChanged(ui.m_lineEditCMS_IP) && input::matches("[0-9A-Za-z.-]*", address))
            for (int script : {m_scripts.kUpdateServerSql, m_scripts.kInsertServerSql}) {
                // A second change of the address needs the template's marks again.
                std::string text;
                m_scripts.GetValue(script, text);
                m_scripts.SetValue(script, m_templates.try_emplace(script, text).first->second);
                replace(script, "<ipaddress/>", QCommon::QStringToStdString(address));
            }

        const std::string program = GetModulePath();
        const std::string database =
            program.substr(0, windows::lastSeparator(program) + 1) + "mysql5";
        for (int script : {m_scripts.kUpdateServerBatch, m_scripts.kInsertServerBatch,
                           m_scripts.kInitDatabaseBatch})
            replace(script, "<quorin>", database + "/bin/mysql.exe");
        replace(m_scripts.kMyIni, "<quorin>", database);
        if (auto login = changedDatabase(ui)) writeOracleClient(*login);
    }

  private:
    void replace(int script, const std::string& mark, const std::string& value) {
        std::string text;
        m_scripts.GetValue(script, text);
        for (size_t at = 0; (at = text.find(mark, at)) != text.npos; at += value.size())
            text.replace(at, mark.size(), value);
        m_scripts.SetValue(script, text);
    }

    void writeOracleClient(const DatabaseLogin& login) {
        auto connection =
            batchArgument(login.user + "/" + login.password + "@" + login.connectString());
        if (connection)
            m_scripts.SetValue(
                m_scripts.kSqlPlusBatch,
                "set nls_lang=SIMPLIFIED CHINESE_CHINA.ZHS16GBK\r\nsqlplus " + *connection);
    }

    std::map<int, std::string> m_templates;  // of the scripts that were filled in
    QDataDBScriptConfig& m_scripts = *CDataCenter::Instance()->GetDBScriptConfig();
};

}  // namespace

std::unique_ptr<ServicePage> createDatabaseScripts(const PageContext& context) {
    return std::make_unique<DatabaseScripts>(context);
}
