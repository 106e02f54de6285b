#include "cfgclient/backend/documents/base/JavaText.h"

#include <algorithm>
#include <charconv>
#include <cstdint>

namespace zunp_client {
namespace {

constexpr size_t kUnitLength = std::string_view("\\uXXXX").size();

// Whether the text begins with the escape of a unit.
bool startsWithUnit(std::string_view text, uint16_t& unit) {
    if (text.size() < kUnitLength || !text.starts_with("\\u")) return false;
    const char* end = text.data() + kUnitLength;
    return std::from_chars(text.data() + 2, end, unit, 16).ptr == end;
}

}  // namespace

std::string javaEscapes(const QString& text) {
    QString escapes;
    for (QChar unit : text) escapes += QString::asprintf("\\u%04X", unit.unicode());
    return escapes.toStdString();
}

std::string toJavaText(std::string_view text, bool hasPlainLetters) {
    std::string stored;
    for (char byte : text) stored.append(byte == '\\' ? 2 : 1, byte);
    const QUtf8StringView letters(stored.data(), static_cast<qsizetype>(stored.size()));
    if (hasPlainLetters || !letters.isValidUtf8()) return stored;
    std::string ascii;
    for (QChar unit : letters.toString())
        ascii += unit < QChar(0x80) ? std::string(1, unit.toLatin1()) : javaEscapes(unit);
    return ascii;
}

std::string fromJavaText(std::string_view stored) {
    std::string text;
    while (!stored.empty()) {
        QString letters;
        for (uint16_t unit = 0; startsWithUnit(stored, unit); stored.remove_prefix(kUnitLength))
            letters += QChar(unit);
        if (!letters.isEmpty()) {
            text += letters.toStdString();
            continue;
        }
        // The rest of a value on the next line.
        if (stored.starts_with("\\\n") || stored.starts_with("\\\r\n")) {
            stored.remove_prefix(std::min(stored.find_first_not_of(" \t\r\n\f", 1), stored.size()));
            continue;
        }
        const bool isEscape = stored[0] == '\\' && stored.size() > 1 &&
                              std::string_view("\\:=#!").find(stored[1]) != std::string_view::npos;
        text += stored[isEscape];
        stored.remove_prefix(isEscape ? 2 : 1);
    }
    return text;
}

}  // namespace zunp_client
