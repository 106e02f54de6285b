#pragma once

#include <QRegularExpressionValidator>
#include <QString>

// What may be typed into a field. A rule speaks of the whole text.
namespace input {

// Four numbers from 0 to 255, each of one or two digits or of three without a leading zero.
inline constexpr char kIpv4[] = R"((\d{1,2}|1\d\d|2[0-4]\d|25[0-5])(\.(?1)){3})";
// The same, but any of the numbers may be missing.
inline constexpr char kLooseIpv4[] = R"((\d{1,2}|1\d\d|2[0-4]\d|25[0-5]|)(\.(?1)){3})";
inline constexpr char kPort[] = "[0-9]{1,5}";
inline constexpr char kNumber[] = "[0-9]{1,8}";
inline constexpr char kPassword[] = "[0-9a-zA-Z]{1,16}";

inline QRegularExpression expression(const char* rule) {
    return QRegularExpression(QRegularExpression::anchoredPattern(QString::fromLatin1(rule)));
}

inline bool matches(const char* rule, const QString& text) {
    return expression(rule).match(text).hasMatch();
}

// Holds a line edit or combo box to a rule. The beginning of a match may stand in it too.
template <typename Field>
void limit(Field* field, const char* rule) {
    field->setValidator(new QRegularExpressionValidator(expression(rule), field));
}

}  // namespace input
