#pragma once

#include <QLineEdit>
#include <string>
#include <vector>

#include "cfgclient/backend/documents/base/DataXmlBase.h"

// A document's field that holds an address, and the edits that show its host and port.
struct AddressRow {
    int field;
    QLineEdit* host;
    QLineEdit* port;
};

// The addresses of a module. A save writes a row only when it was changed, so that a stored text
// of another form stays; a row that lacks its host or port is "NULL" in the document.
class AddressRows {
  public:
    // How a stored text without a port shows.
    enum class Bare { Empty, InBothEdits };

    AddressRows(zunp_client::QDATAXmlBase& document, std::vector<AddressRow> rows,
                Bare bare = Bare::Empty);
    void load();
    void save();

  private:
    zunp_client::QDATAXmlBase& m_document;
    const std::vector<AddressRow> m_rows;
    const Bare m_bare;
};
