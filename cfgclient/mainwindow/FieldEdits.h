#pragma once

#include <QLineEdit>
#include <vector>

#include "cfgclient/backend/documents/base/DataXmlBase.h"
#include "cfgclient/shell/Common.h"

// A line edit and the document's field that it shows.
struct FieldEdit {
    int field;
    QLineEdit* edit;
};
using FieldEdits = std::vector<FieldEdit>;

// A field that the document lacks shows as an empty text.
inline void loadEdits(zunp_client::QDATAXmlBase& document, const FieldEdits& edits) {
    for (auto [field, edit] : edits) {
        std::string value;
        document.GetValue(field, value);
        edit->setText(QCommon::StdStringToQString(value));
    }
}

inline void saveEdits(zunp_client::QDATAXmlBase& document, const FieldEdits& edits) {
    for (auto [field, edit] : edits)
        document.SetValue(field, QCommon::QStringToStdString(edit->text()));
}
