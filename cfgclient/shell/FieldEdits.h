#pragma once

#include <QLineEdit>
#include <algorithm>
#include <vector>

#include "cfgclient/backend/documents/base/DataXmlBase.h"
#include "cfgclient/shell/Common.h"

// A line edit and the document's field that it shows.
struct FieldEdit {
    int field;
    QLineEdit* edit;
};
using FieldEdits = std::vector<FieldEdit>;

// Shows a stored text whole, also where less may be typed: a save writes what is shown.
inline void showText(QLineEdit& edit, const std::string& stored) {
    const QString text = QCommon::StdStringToQString(stored);
    edit.setMaxLength(std::max(edit.maxLength(), static_cast<int>(text.size())));
    edit.setText(text);
}

// A field that the document lacks shows as an empty text.
inline void loadEdits(zunp_client::QDATAXmlBase& document, const FieldEdits& edits) {
    for (auto [field, edit] : edits) {
        std::string value;
        document.GetValue(field, value);
        showText(*edit, value);
    }
}

inline void saveEdits(zunp_client::QDATAXmlBase& document, const FieldEdits& edits) {
    for (auto [field, edit] : edits)
        document.SetValue(field, QCommon::QStringToStdString(edit->text()));
}
