#include "cfgclient/backend/documents/base/Field.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

namespace zunp_client {

int toInteger(const char* text) {
    return static_cast<int>(std::clamp<long long>(strtoll(text, nullptr, 10), INT_MIN, INT_MAX));
}

bool Field::store(std::string_view text) {
    text = text.substr(0, text.find('\0'));
    if (m_width == kInteger) {
        m_text = std::to_string(toInteger(std::string(text).c_str()));
    } else if (m_width != kUnlimited && text.size() >= static_cast<size_t>(m_width)) {
        refuse();
        return false;
    } else {
        m_text = text;
    }
    return true;
}

void Field::load(std::string_view text) {
    if (store(text)) m_keepsFile = false;
}

void Field::set(std::string_view text) {
    m_isSet = true;
    // A page that shows the empty field hands back the empty text: no reason to wipe the file's.
    if (store(text) && !m_text.empty()) m_keepsFile = false;
}

void Field::refuse() {
    m_text.clear();
    m_keepsFile = true;
}

void Field::clear() {
    m_text.clear();
    m_keepsFile = false;
}

void Field::beginLoad() {
    m_keepsFile = false;
    m_isSet = false;
}

}  // namespace zunp_client
