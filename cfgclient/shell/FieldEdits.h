#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QMetaProperty>
#include <QVariant>
#include <algorithm>
#include <vector>

#include "cfgclient/backend/documents/base/DataXmlBase.h"
#include "cfgclient/shell/Common.h"

// Pages write only what somebody changed on them. So a page tells each input that it has filled
// from a document, and asks it before it writes.

// What the user sets: a text, a check mark, a choice, a time.
inline QVariant inputValue(const QWidget& input) {
    return input.metaObject()->userProperty().read(&input);
}

inline void markLoaded(QWidget& input) {
    input.setProperty("loaded", inputValue(input));
    input.setProperty("changed", false);
}

// Whether the input shows another value than the loaded one.
inline bool isEdited(const QWidget& input) {
    const QVariant now = inputValue(input);
    const QVariant loaded = input.property("loaded");
    return now != (loaded.isValid() ? loaded : QVariant(now.metaType()));
}

// Whether the input was ever seen with another value than the loaded one. What was changed, saved
// and changed back has to be written once more.
inline bool isChanged(QWidget* input) {
    if (isEdited(*input)) input->setProperty("changed", true);
    return input->property("changed").toBool();
}

// All of them are looked at.
inline bool isAnyChanged(const std::vector<QWidget*>& inputs) {
    return std::ranges::count_if(inputs, isChanged) > 0;
}

// A line edit and the document's field that it shows.
struct FieldEdit {
    int field;
    QLineEdit* edit;
};
using FieldEdits = std::vector<FieldEdit>;

// Shows a stored text whole, also where less may be typed; or what `shown` tells of it.
inline void showText(QLineEdit& edit, const std::string& stored, const std::string& shown) {
    const QString text = QCommon::StdStringToQString(shown);
    edit.setMaxLength(std::max(edit.maxLength(), static_cast<int>(text.size())));
    edit.setText(text);
    edit.setProperty("stored", QByteArray::fromStdString(stored));
    markLoaded(edit);
}

inline void showText(QLineEdit& edit, const std::string& stored) {
    showText(edit, stored, stored);
}

// The text to store. One that shows what was loaded has the bytes that were loaded: they may be of
// another code page than the client's.
inline std::string storedText(const QLineEdit& edit) {
    return isEdited(edit) ? QCommon::QStringToStdString(edit.text())
                          : edit.property("stored").toByteArray().toStdString();
}

inline void showChoice(QComboBox& list, int index) {
    list.setCurrentIndex(index);
    markLoaded(list);
}

inline void showChecked(QCheckBox& box, bool checked) {
    box.setChecked(checked);
    markLoaded(box);
}

// An input is locked while a save would lose what the user does there: it is disabled, and nothing
// has to be entered. What a page has disabled itself stays so.
inline bool isLocked(const QWidget* input) {
    return input->property("locked").toBool();
}

inline void setLocked(bool locked, const std::vector<QWidget*>& inputs) {
    for (QWidget* input : inputs) {
        const bool isEnabled = input->isEnabledTo(input->parentWidget());
        if (locked ? !isEnabled : !isLocked(input)) continue;
        input->setProperty("locked", locked);
        input->setEnabled(!locked);
    }
}

// The text of a document's field, for the inputs that change it.
inline std::string readField(zunp_client::QDATAXmlBase& document, int field,
                             const std::vector<QWidget*>& inputs) {
    setLocked(!document.CanStore(field), inputs);
    std::string value;
    document.GetValue(field, value);
    return value;
}

// A field that the document lacks shows as an empty text.
inline void loadEdits(zunp_client::QDATAXmlBase& document, const FieldEdits& edits) {
    for (auto [field, edit] : edits) showText(*edit, readField(document, field, {edit}));
}

inline void saveEdits(zunp_client::QDATAXmlBase& document, const FieldEdits& edits) {
    for (auto [field, edit] : edits)
        if (isChanged(edit)) document.EnterValue(field, storedText(*edit));
}
