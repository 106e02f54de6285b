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

void Field::beginLoad() {
    m_text = isInteger() ? "0" : "";
    m_isChanged = false;
}

void Field::load(std::string_view text) {
    store(text);
    m_isChanged = false;
}

void Field::set(std::string_view text) {
    const std::string old = m_text;
    if (store(text) && m_text != old) m_isChanged = true;
}

void Field::refuse() {
    m_text.clear();
    m_isChanged = false;
}

}  // namespace zunp_client
