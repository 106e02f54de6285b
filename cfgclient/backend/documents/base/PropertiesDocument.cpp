#include "cfgclient/backend/documents/base/PropertiesDocument.h"

#include <algorithm>
#include <filesystem>
#include <string_view>

#include "cfgclient/backend/documents/base/JavaText.h"
#include "platform/windows/Paths.h"

namespace zunp_client {
namespace {

constexpr const char* kBlanks = " \t\r\n\v\f";

size_t contentSize(std::string_view line) {
    if (line.ends_with('\n')) line.remove_suffix(1);
    if (line.ends_with('\r')) line.remove_suffix(1);
    return line.size();
}

// Whether the text ends in a single backslash.
bool isContinued(std::string_view text) {
    const size_t end = text.find_last_not_of('\\');
    return (text.size() - (end == text.npos ? 0 : end + 1)) % 2 == 1;
}

// Older clients wrote folders with a single "\" at their end. What follows is no rest of a value
// then, though Java takes it for one: a property, a comment or an empty line.
bool standsAlone(std::string_view line) {
    const size_t begin = line.find_first_not_of(kBlanks);
    return begin == line.npos || (begin == 0 && (line[0] == '#' || line.find('=') != line.npos));
}

}  // namespace

int PropertiesDocument::Load(const char* path, int, int*) {
    kbl::DMutexGuard guard(m_lock);
    std::string text;
    if (!windows::readFileWhole(path, text)) return kNoFile;
    text = m_codePage.decode(text);
    m_path = path;
    m_lines.clear();
    for (size_t begin = 0, end; begin < text.size(); begin = end) {
        end = std::min(text.find('\n', begin), text.size() - 1) + 1;
        addLine(text.substr(begin, end - begin));
    }
    return kDone;
}

void PropertiesDocument::addLine(std::string line) {
    const std::string_view last = m_lines.empty() ? "" : std::string_view(m_lines.back());
    const bool isComment = last.find_first_of("#!") == last.find_first_not_of(kBlanks);
    if (!isComment && isContinued(last.substr(0, contentSize(last))) && !standsAlone(line))
        m_lines.back() += line;
    else
        m_lines.push_back(std::move(line));
}

int PropertiesDocument::Save() {
    kbl::DMutexGuard guard(m_lock);
    std::string text;
    for (const std::string& line : m_lines) text += line;
    // The servers read these files by Java's rules.
    const auto bytes = m_codePage.encode(text, CodePage::Lacking::kJavaEscape);
    return !m_path.empty() && bytes && windows::writeFileWhole(m_path, *bytes) ? kDone : kNoFile;
}

std::optional<PropertiesDocument::Place> PropertiesDocument::find(const std::string& key) {
    for (std::string& line : m_lines) {
        const size_t begin = std::min(line.find_first_not_of(kBlanks), line.size());
        const size_t equals = line.find_first_not_of(kBlanks, begin + key.size());
        if (equals == line.npos || line[equals] != '=' || !line.substr(begin).starts_with(key))
            continue;
        const size_t end = contentSize(line);
        return Place{&line, std::min(line.find_first_not_of(kBlanks, equals + 1), end), end};
    }
    return {};
}

std::optional<std::string> PropertiesDocument::stored(const std::string& key) {
    const auto place = find(key);
    if (!place) return {};
    const std::string value = place->line->substr(place->begin, place->end - place->begin);
    const std::string trimmed = value.substr(0, value.find_last_not_of(kBlanks) + 1);
    // A backslash escapes one blank.
    return value.substr(0, trimmed.size() + (isContinued(trimmed) ? 1 : 0));
}

bool PropertiesDocument::store(const std::string& key, const std::string& value) {
    const auto place = find(key);
    if (place) place->line->replace(place->begin, place->end - place->begin, value);
    return place.has_value();
}

std::string PropertiesDocument::javaText(const std::string& value) const {
    const bool hasPlainLetters = std::ranges::any_of(m_lines, [](const std::string& line) {
        return !line.starts_with('#') && std::ranges::any_of(line, [](char c) { return c & 0x80; });
    });
    return toJavaText(value, hasPlainLetters);
}

// Behind the last line's end, and an empty line if its value would go on in the new one.
void PropertiesDocument::append(int id, const std::string& value) {
    if (!m_lines.empty()) {
        std::string& last = m_lines.back();
        if (!last.ends_with('\n')) last += '\n';
        if (isContinued(last.substr(0, contentSize(last)))) last += '\n';
    }
    m_lines.push_back(keyOf(id) + "=" + javaText(value) + "\n");
}

int PropertiesDocument::SetValue(int id, const std::string& value) {
    kbl::DMutexGuard guard(m_lock);
    return isField(id) && store(keyOf(id), javaText(value)) ? kDone : kFailed;
}

int PropertiesDocument::EnterValue(int id, const std::string& value) {
    kbl::DMutexGuard guard(m_lock);
    const int result = SetValue(id, value);
    if (!isField(id) || value.empty() || !CanStore(id)) return result;
    if (!find(keyOf(id))) append(id, value);
    return kDone;
}

bool PropertiesDocument::CanStore(int) {
    kbl::DMutexGuard guard(m_lock);
    return !m_lines.empty();
}

int PropertiesDocument::GetValue(int id, std::string& value) {
    kbl::DMutexGuard guard(m_lock);
    if (!isField(id)) return kDone;
    if (const auto text = stored(keyOf(id))) value = fromJavaText(*text);
    return kDone;
}

bool PropertiesDocument::isFolder(int id) {
    std::string folder;
    GetValue(id, folder);
    std::error_code error;
    return folder.empty() || std::filesystem::is_directory(windows::localPath(folder), error);
}

}  // namespace zunp_client
