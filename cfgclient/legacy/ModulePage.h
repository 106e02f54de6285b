#pragma once

#include <QCheckBox>

#include "cfgclient/legacy/AddressRows.h"
#include "cfgclient/mainwindow/ServicePage.h"
#include "cfgclient/shell/FieldEdits.h"

// What the page of a module has in common with the others: an introduction, the module's ID,
// which it only shows, plain fields, addresses, and the switch that starts the module.
struct ModuleParts {
    struct Id {
        zunp_client::QDATAXmlBase& document;
        int field;
        QLineEdit* edit;
    };
    QLabel* introduction;
    Id id;
    zunp_client::QDATAXmlBase& document;
    FieldEdits edits;
    std::vector<AddressRow> addresses;
    AddressRows::Bare bareAddresses = AddressRows::Bare::Empty;
    QCheckBox* start;
    int serverType;  // of QDataServerConfig
};

class ModulePage : public ServicePage {
  public:
    ModulePage(const PageContext& context, const ModuleParts& parts)
        : ServicePage(context),
          m_parts(parts),
          m_addresses(parts.document, parts.addresses, parts.bareAddresses) {}

    void prepare() override;
    void load() override;
    void save() override;

  protected:
    // The user may only change the ports behind the first address.
    void lockAddresses();

  private:
    const ModuleParts m_parts;
    AddressRows m_addresses;
};

// The snapshot application has an ID even where its document gives none.
inline void replaceUnsetSnapshotId(QLineEdit& edit) {
    if (edit.text().toInt() < 1) showText(edit, "22001");
}
