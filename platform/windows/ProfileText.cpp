#include "platform/windows/ProfileText.h"

#include <algorithm>
#include <charconv>

#include "platform/windows/LetterCase.h"

namespace windows {
namespace {

constexpr std::string_view kBlanks = " \t\r\n\f\v";

std::string_view trimmed(std::string_view text) {
    size_t begin = text.find_first_not_of(kBlanks);
    if (begin == text.npos) return text.substr(text.size());
    return text.substr(begin, text.find_last_not_of(kBlanks) + 1 - begin);
}

std::string_view unquoted(std::string_view value) {
    bool quoted = value.size() >= 2 && (value.front() == '"' || value.front() == '\'') &&
                  value.front() == value.back();
    return quoted ? value.substr(1, value.size() - 2) : value;
}

// Where a key stands, or where it belongs.
struct Place {
    std::optional<std::string_view> value;       // as written, blanks removed
    size_t sectionEnd = std::string_view::npos;  // behind the section's last line that isn't empty
};

Place locate(std::string_view text, std::string_view section, std::string_view key) {
    Place place;
    bool inside = false;
    bool firstSection = false;
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    size_t begin = text.starts_with(kByteOrderMark) ? kByteOrderMark.size() : 0;
    for (size_t end; begin < text.size(); begin = end) {
        end = std::min(text.find('\n', begin), text.size() - 1) + 1;
        std::string_view line = trimmed(text.substr(begin, end - begin));
        if (line.empty()) continue;
        if (line.front() == '[') {
            std::string_view name = line.substr(1, line.rfind(']') - 1);
            inside = isSameName(trimmed(name), trimmed(section));
            firstSection = inside && place.sectionEnd == text.npos;
        } else if (size_t equals = line.find('=');
                   inside && line.front() != ';' && equals != line.npos &&
                   isSameName(trimmed(line.substr(0, equals)), trimmed(key))) {
            place.value = trimmed(line.substr(equals + 1));
            return place;
        }
        if (firstSection) place.sectionEnd = end;
    }
    return place;
}

}  // namespace

std::optional<std::string_view> ProfileText::find(std::string_view section,
                                                  std::string_view key) const {
    auto value = locate(m_text, section, key).value;
    if (value) value = unquoted(*value);
    return value;
}

int ProfileText::findInt(std::string_view section, std::string_view key, int fallback) const {
    auto value = find(section, key);
    if (!value) return fallback;
    int number = 0;
    std::from_chars(value->data(), value->data() + value->size(), number);
    return number;
}

bool ProfileText::set(std::string_view section, std::string_view key, std::string_view value) {
    constexpr std::string_view kLineEnds("\r\n\0", 3);
    for (std::string_view part : {section, key, value})
        if (part.find_first_of(kLineEnds) != part.npos) return false;

    Place place = locate(m_text, section, key);
    if (place.value) {
        auto begin = static_cast<size_t>(place.value->data() - m_text.data());
        size_t end = m_text.find_first_not_of(" \t", begin + place.value->size());
        m_text.replace(begin, end - begin, value);  // with the blanks behind it
        return true;
    }
    size_t firstEnd = m_text.find('\n');
    bool plainEnds = firstEnd != m_text.npos && (firstEnd == 0 || m_text[firstEnd - 1] != '\r');
    std::string lineEnd = plainEnds ? "\n" : "\r\n";

    std::string added;
    size_t position = std::min(place.sectionEnd, m_text.size());
    if (position > 0 && m_text[position - 1] != '\n') added = lineEnd;
    if (place.sectionEnd == m_text.npos) added.append("[").append(section).append("]" + lineEnd);
    added.append(key).append("=").append(value).append(lineEnd);
    m_text.insert(position, added);
    return true;
}

}  // namespace windows
