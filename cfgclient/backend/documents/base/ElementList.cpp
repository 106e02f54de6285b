#include "cfgclient/backend/documents/base/ElementList.h"

#include <iterator>

#include "cfgclient/backend/documents/base/Field.h"
#include "cfgclient/backend/documents/base/TextConverters.h"

namespace zunp_client {
namespace {

namespace pugi = kbl::pugi;

// The text, or nothing when it is too long or does not convert.
std::string fitting(std::string text, int width, bool converted) {
    if (text.size() >= static_cast<size_t>(width)) return {};
    return converted ? ansiFromUtf8(text).value_or("") : text;
}

bool isElement(const pugi::xml_node& node) {
    return node.type() == pugi::node_element;
}

std::string numbered(const char* name, size_t number) {
    return name + std::to_string(number);
}

}  // namespace

void ElementList::clear() {
    entries.clear();
    m_loaded.clear();
    m_written.clear();
    m_elements.reset();
    m_isComplete = true;
}

void ElementList::load(const pugi::xml_node& parent) {
    clear();
    if (m_shape->count) {
        // An entry behind a missing one counts too: a save would remove it.
        const auto count = toInteger(parent.child_value(m_shape->count));
        const auto children = std::distance(parent.begin(), parent.end());
        m_isComplete = count <= children;
        for (int i = 1; i <= count && i <= children; ++i) {
            pugi::xml_node element = parent.child(numbered(m_shape->element, i).c_str());
            if (m_elements.append_copy(element).empty()) m_isComplete = false;
        }
    } else {
        for (const pugi::xml_node& child : parent.children())
            if (isElement(child)) m_elements.append_copy(child);
    }
    for (const pugi::xml_node& element : m_elements.children()) {
        Entry& entry = m_loaded.emplace_back();
        for (const ListAttribute& attribute : m_shape->attributes)
            entry.push_back(fitting(element.attribute(attribute.name).value(), attribute.readWidth,
                                    attribute.utf8));
    }
    entries = m_written = m_loaded;
}

void ElementList::save(pugi::xml_node parent) {
    if (entries == m_written) return;
    m_written = entries;
    removeElements(parent);
    std::vector<bool> used(m_loaded.size());
    for (size_t i = 0; i < entries.size(); ++i) {
        size_t old = 0;
        while (old < m_loaded.size() && (used[old] || m_loaded[old] != entries[i])) ++old;
        if (old < m_loaded.size()) {
            used[old] = true;
            parent.append_copy(*std::next(m_elements.begin(), static_cast<ptrdiff_t>(old)));
        } else {
            append(parent, entries[i]);
        }
        if (m_shape->count) parent.last_child().set_name(numbered(m_shape->element, i + 1).c_str());
    }
    if (!m_shape->count) return;
    pugi::xml_node count = parent.child(m_shape->count);
    if (!count) count = parent.append_child(m_shape->count);
    count.text().set(static_cast<unsigned>(entries.size()));
}

void ElementList::removeElements(pugi::xml_node parent) const {
    if (!m_shape->count) {
        while (parent.remove_child(parent.find_child(isElement))) {
        }
        return;
    }
    auto children = std::distance(parent.begin(), parent.end());
    for (auto i = 1; i <= children; ++i) parent.remove_child(numbered(m_shape->element, i).c_str());
}

void ElementList::append(pugi::xml_node parent, const Entry& entry) const {
    pugi::xml_node element = parent.append_child(m_shape->element);
    for (size_t i = 0; i < entry.size(); ++i) {
        const ListAttribute& attribute = m_shape->attributes[i];
        std::string text = attribute.utf8 ? utf8FromAnsi(entry[i]).value_or("") : entry[i];
        element.append_attribute(attribute.name)
            .set_value(fitting(text, attribute.writeWidth, false).c_str());
    }
    if (!m_shape->count) element.text().set(element.first_attribute().value());
}

}  // namespace zunp_client
