#include "cfgclient/legacy/AddressRows.h"

#include "cfgclient/shell/Common.h"
#include "cfgclient/shell/FieldEdits.h"
#include "cfgclient/wizard/settings/ModuleAddress.h"

AddressRows::AddressRows(zunp_client::QDATAXmlBase& document, std::vector<AddressRow> rows,
                         Bare bare)
    : m_document(document), m_rows(std::move(rows)), m_bare(bare) {}

void AddressRows::load() {
    for (const AddressRow& row : m_rows) {
        const std::string stored = readField(m_document, row.field, {row.host, row.port});
        const bool isBare = stored.find(':') == stored.npos;
        std::string host = isBare && m_bare == Bare::InBothEdits ? stored : HostPart(stored);
        std::string port = isBare ? host : PortPart(stored);
        if (host == "NULL" || port == "NULL") host = port = "";
        showText(*row.host, host);
        showText(*row.port, port);
    }
}

void AddressRows::save() {
    for (const AddressRow& row : m_rows) {
        if (!isAnyChanged({row.host, row.port})) continue;
        m_document.SetValue(row.field, JoinAddress(QCommon::QStringToStdString(row.host->text()),
                                                   QCommon::QStringToStdString(row.port->text())));
    }
}
