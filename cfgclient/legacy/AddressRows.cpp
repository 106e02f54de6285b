#include "cfgclient/legacy/AddressRows.h"

#include "cfgclient/shell/Common.h"
#include "cfgclient/shell/FieldEdits.h"
#include "cfgclient/wizard/settings/ModuleAddress.h"

AddressRows::AddressRows(zunp_client::QDATAXmlBase& document, std::vector<AddressRow> rows,
                         Bare bare)
    : m_document(document), m_rows(std::move(rows)), m_bare(bare) {}

std::string AddressRows::shown(const AddressRow& row) {
    return QCommon::QStringToStdString(row.host->text() + '\n' + row.port->text());
}

void AddressRows::load() {
    m_loaded.clear();
    for (const AddressRow& row : m_rows) {
        std::string stored;
        m_document.GetValue(row.field, stored);
        const bool isBare = stored.find(':') == stored.npos;
        std::string host = isBare && m_bare == Bare::InBothEdits ? stored : HostPart(stored);
        std::string port = isBare ? host : PortPart(stored);
        if (host == "NULL" || port == "NULL") host = port = "";
        showText(*row.host, host);
        showText(*row.port, port);
        m_loaded.push_back(shown(row));
    }
}

void AddressRows::save() {
    for (size_t i = 0; i < m_rows.size(); ++i) {
        const AddressRow& row = m_rows[i];
        if (i < m_loaded.size() && shown(row) == m_loaded[i]) continue;
        m_document.SetValue(row.field, JoinAddress(QCommon::QStringToStdString(row.host->text()),
                                                   QCommon::QStringToStdString(row.port->text())));
    }
}
