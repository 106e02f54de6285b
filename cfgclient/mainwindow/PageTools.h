#pragma once

#include <QLabel>
#include <optional>

#include "cfgclient/mainwindow/form/MainForm.h"
#include "cfgclient/shell/widgets/InputRules.h"
#include "cfgclient/wizard/settings/DatabaseLogin.h"

// What several pages of the main window do in the same way. The loops over plain text fields
// are in shell/FieldEdits.h, the rules for typed texts in shell/widgets/InputRules.h.

// Widgets and their texts, which are translated. A group box shows it as its title.
using WidgetTexts = std::initializer_list<std::pair<QWidget*, const char*>>;
void setTexts(WidgetTexts texts);
void setToolTips(WidgetTexts texts);

inline void enable(bool enabled, std::initializer_list<QWidget*> widgets) {
    for (QWidget* widget : widgets) widget->setEnabled(enabled);
}

inline void hide(std::initializer_list<QWidget*> widgets) {
    for (QWidget* widget : widgets) widget->hide();
}

inline void styleIntroduction(QLabel& label) {
    label.setStyleSheet("QLabel{ color:blue}");
    label.setScaledContents(true);
    label.setWordWrap(true);
}

inline void limitPassword(QLineEdit& edit) {
    input::limit(&edit, input::kPassword);
    edit.setMaxLength(16);
    edit.setEchoMode(QLineEdit::Password);
}

// The characters that number plates begin with, one for each province.
QStringList plateProvinces();

// The connection that the database page shows.
DatabaseLogin shownDatabase(const Ui_QMainDialog& ui);
// The same once the user has changed it, for the documents that hold a copy. Nothing while the
// page lacks a part of the address.
std::optional<DatabaseLogin> changedDatabase(const Ui_QMainDialog& ui);

// The map page's mode as documents hold it: 1 raster, 2 mixed.
inline const char* shownMapMode(const Ui_QMainDialog& ui) {
    return ui.m_comboBoxGisMode->currentIndex() == 0 ? "1" : "2";
}
