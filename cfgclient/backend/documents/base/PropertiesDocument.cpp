#include "cfgclient/backend/documents/base/PropertiesDocument.h"

#include <algorithm>
#include <filesystem>

#include "cfgclient/backend/documents/base/JavaText.h"
#include "platform/windows/Paths.h"

namespace zunp_client {
namespace {

std::string trimmed(const std::string& text) {
    constexpr const char* kWhitespace = " \t\r\n\v\f";
    size_t begin = text.find_first_not_of(kWhitespace);
    if (begin == std::string::npos) return {};
    return text.substr(begin, text.find_last_not_of(kWhitespace) - begin + 1);
}

bool isContinued(const std::string& line) {
    const size_t end = line.find_last_not_of('\\');
    return (line.size() - (end == line.npos ? 0 : end + 1)) % 2 == 1;
}

}  // namespace

int PropertiesDocument::Load(const char* path, int, int*) {
    kbl::DMutexGuard guard(m_lock);
    std::string text;
    if (!windows::readFileWhole(path, text)) return kNoFile;
    text = m_codePage.decode(text);
    m_path = path;
    m_lines.clear();
    for (size_t begin = 0; begin < text.size();) {
        size_t end = std::min(text.find('\n', begin), text.size());
        bool returned = end > begin && end < text.size() && text[end - 1] == '\r';
        addLine(text.substr(begin, end - begin - (returned ? 1 : 0)));
        begin = end + 1;
    }
    return kDone;
}

void PropertiesDocument::addLine(std::string line) {
    // The rest of a value whose line ends in a single backslash.
    if (!m_lines.empty() && !m_lines.back().starts_with('#') && isContinued(m_lines.back())) {
        m_lines.push_back(std::move(line));
        return;
    }
    const bool comment = !line.empty() && line[0] == '#';
    if (comment && m_comments == Comments::kDropped) return;
    const size_t equals = line.find('=');
    if (equals != std::string::npos && equals > 0 &&
        (!comment || m_comments == Comments::kLikeOthers)) {
        const bool continued = isContinued(line);
        line = trimmed(line.substr(0, equals)) + "=" + trimmed(line.substr(equals + 1));
        if (isContinued(line) && !continued) line += ' ';  // which the backslash escapes
    }
    m_lines.push_back(std::move(line));
}

int PropertiesDocument::Save() {
    kbl::DMutexGuard guard(m_lock);
    std::string text;
    for (const std::string& line : m_lines) text += line + "\n";
    // The servers read these files by Java's rules.
    const auto bytes = m_codePage.encode(text, CodePage::Lacking::kJavaEscape);
    return !m_path.empty() && bytes && windows::writeFileWhole(m_path, *bytes) ? kDone : kNoFile;
}

std::string* PropertiesDocument::findLine(const std::string& key) {
    for (std::string& line : m_lines)
        if (line.starts_with(key + "=")) return &line;
    return nullptr;
}

std::string PropertiesDocument::lineOf(int id, const std::string& value) const {
    const bool hasPlainLetters = std::ranges::any_of(m_lines, [](const std::string& line) {
        return !line.starts_with('#') && std::ranges::any_of(line, [](char c) { return c & 0x80; });
    });
    return m_keys[static_cast<size_t>(id) - 1] + ("=" + toJavaText(value, hasPlainLetters));
}

int PropertiesDocument::SetValue(int id, const std::string& value) {
    kbl::DMutexGuard guard(m_lock);
    if (!isField(id)) return kFailed;
    std::string* line = findLine(m_keys[static_cast<size_t>(id) - 1]);
    if (!line) return kFailed;
    *line = lineOf(id, value);
    return kDone;
}

int PropertiesDocument::EnterValue(int id, const std::string& value) {
    kbl::DMutexGuard guard(m_lock);
    const int result = SetValue(id, value);
    // A server without the module has an empty file here, and gets none.
    if (!isField(id) || value.empty() || m_lines.empty()) return result;
    if (!findLine(m_keys[static_cast<size_t>(id) - 1])) m_lines.push_back(lineOf(id, value));
    return kDone;
}

int PropertiesDocument::GetValue(int id, std::string& value) {
    kbl::DMutexGuard guard(m_lock);
    if (!isField(id)) return kDone;
    const std::string key = m_keys[static_cast<size_t>(id) - 1];
    if (const std::string* line = findLine(key)) value = fromJavaText(line->substr(key.size() + 1));
    return kDone;
}

bool PropertiesDocument::isFolder(int id) {
    std::string folder;
    GetValue(id, folder);
    std::error_code error;
    return folder.empty() || std::filesystem::is_directory(windows::localPath(folder), error);
}

}  // namespace zunp_client
