#include "cfgclient/legacy/ModulePage.h"

#include "cfgclient/mainwindow/PageTools.h"
#include "cfgclient/wizard/settings/ModuleSet.h"

void ModulePage::prepare() {
    styleIntroduction(*m_parts.introduction);
    m_parts.id.edit->setEnabled(false);
}

void ModulePage::lockAddresses() {
    for (const AddressRow& row : m_parts.addresses) {
        input::limit(row.port, input::kPort);
        row.host->setEnabled(false);
    }
    m_parts.addresses.front().port->setEnabled(false);
}

void ModulePage::load() {
    loadEdits(m_parts.id.document, {{m_parts.id.field, m_parts.id.edit}});
    loadEdits(m_parts.document, m_parts.edits);
    m_addresses.load();
    showChecked(*m_parts.start, IsModuleStarted(m_parts.serverType));
}

void ModulePage::save() {
    saveEdits(m_parts.document, m_parts.edits);
    m_addresses.save();
    if (isChanged(m_parts.start)) SetModuleStarted(m_parts.serverType, m_parts.start->isChecked());
}
