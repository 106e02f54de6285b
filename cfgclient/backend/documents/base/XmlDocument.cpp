#include "cfgclient/backend/documents/base/XmlDocument.h"

#include <algorithm>
#include <cstring>

#include "cfgclient/backend/documents/base/TextConverters.h"

namespace zunp_client {

XmlDocument::XmlDocument(const char* root, std::span<const XmlRow> table,
                         std::span<const XmlRow> more)
    : m_root(root) {
    for (const auto& part : {table, more})
        for (const XmlRow& row : part) row.width == kDatabase ? addDatabase(row) : add(row);
}

void XmlDocument::addDatabase(const XmlRow& row) {
    add({kRequired, "Database"});
    add({row.id, "Database@type", 4});
    add({row.id + 1, "Database@name", 32});
    add({row.id + 2, "Database@user", 32});
    add({row.id + 3, "Database@password", 128});
    add({row.id + 4, "Database@host", 128});
    add({row.id + 5, "Database@port", row.marks & kNumberPort ? kInteger : 16});
    add({row.id + 6, "Database@path", 256});
}

void XmlDocument::add(const XmlRow& row) {
    if (row.marks & kUtf8) m_dom.hasUtf8Texts = true;
    const Entry* last = m_entries.empty() ? nullptr : &m_entries.back();
    bool next = last && row.place && last->row.place && !strcmp(row.place, last->row.place);
    m_entries.push_back({row, Field(row.width),
                         row.list ? std::make_unique<ElementList>(*row.list) : nullptr,
                         next ? last->position + 1 : 0});
}

int XmlDocument::Load(const char* path, int, int*) {
    kbl::DMutexGuard guard(m_lock);
    m_path = path;
    if (!loadXml(m_path, m_dom)) return kNoFile;
    return readFields() ? kDone : kNoElement;
}

int XmlDocument::Save() {
    kbl::DMutexGuard guard(m_lock);
    if (!writeFields()) return kNoElement;
    return saveXml(m_path, m_dom) ? kDone : kFailed;
}

void XmlDocument::Forget() {
    kbl::DMutexGuard guard(m_lock);
    m_path.clear();
    m_dom.reset();
    clearFields();
}

void XmlDocument::clearFields() {
    for (Entry& entry : m_entries) {
        entry.field.beginLoad();
        if (entry.list) entry.list->clear();
    }
}

int XmlDocument::SetValue(int id, const std::string& value) {
    kbl::DMutexGuard guard(m_lock);
    Entry* entry = served(id);
    if (!entry) return kDone;
    entry->field.set(value);
    if (entry->row.marks & kUtf8 && !utf8FromAnsi(value)) entry->field.refuse();
    return kDone;
}

int XmlDocument::GetValue(int id, std::string& value) {
    kbl::DMutexGuard guard(m_lock);
    Entry* entry = served(id);
    if (entry && !(entry->row.marks & kSetOnly)) value = entry->field.text();
    return kDone;
}

XmlDocument::Entry* XmlDocument::served(int id) {
    for (Entry& entry : m_entries)
        if (id > 0 && entry.row.id == id && !entry.list && !(entry.row.marks & kSaveOnly))
            return &entry;
    return nullptr;
}

Field& XmlDocument::field(int id) {
    return served(id)->field;
}

ElementList& XmlDocument::list(int id) {
    auto entry = m_entries.begin();
    while (entry->row.id != id) ++entry;
    return *entry->list;
}

bool XmlDocument::readFields() {
    if (!m_dom.child(m_root)) return false;
    clearFields();
    for (Entry& entry : m_entries)
        if (entry.row.place && !read(entry)) return false;
    return std::all_of(m_entries.begin(), m_entries.end(),
                       [](const Entry& entry) { return !entry.list || entry.list->isComplete(); });
}

bool XmlDocument::writeFields() {
    if (!hasSections()) return false;
    Listed listed;
    for (Entry& entry : m_entries)
        if (entry.row.place && entry.row.id != kRequired) write(entry, listed);
    return true;
}

bool XmlDocument::hasSections() const {
    return m_dom.child(m_root) && std::ranges::all_of(m_entries, [this](const Entry& entry) {
               if (entry.row.id != kRequired && !entry.list) return true;
               const Place place = find(entry);
               return !place.parent.child(place.name).empty();
           });
}

// Elements are created for their values, attributes and the elements of a sequence are not.
bool XmlDocument::CanStore(int id) {
    kbl::DMutexGuard guard(m_lock);
    if (!hasSections()) return false;
    const Entry* entry = served(id);
    if (!entry) return true;  // a list
    if (!entry->row.place || entry->row.marks & (kLoadOnly | kListCount)) return false;
    const Place place = find(*entry);
    if (*place.name == '@') return !place.parent.attribute(place.name + 1).empty();
    if (entry->row.marks & (kInSequence | kInSequenceOfAny))
        return !findInSequence(*entry).text().empty();
    return place.parent && (!(entry->row.marks & kExisting) || place.parent.child(place.name));
}

XmlDocument::Place XmlDocument::find(const Entry& entry) const {
    Node root = m_dom.child(m_root);
    std::string path = entry.row.place;
    size_t cut = path.find_last_of("/@");
    if (cut == std::string::npos) return {root, entry.row.place};
    const char* name = entry.row.place + cut + (path[cut] == '/' ? 1 : 0);
    return {root.first_element_by_path(path.substr(0, cut).c_str()), name};
}

XmlDocument::Node XmlDocument::findInSequence(const Entry& entry) const {
    Place place = find(entry);
    Node node = place.parent.child(place.name);
    for (int i = 0; node && i < entry.position; ++i) {
        do node = node.next_sibling();
        while (node && node.type() != kbl::pugi::node_element);
        if (!(entry.row.marks & kInSequenceOfAny) && strcmp(node.name(), place.name) != 0)
            return {};
    }
    return node;
}

bool XmlDocument::read(Entry& entry) {
    const int marks = entry.row.marks;
    Field& field = entry.field;
    if (marks & kSaveOnly) return true;
    Place place = find(entry);
    if (entry.row.id == kRequired) return place.parent.child(place.name);
    if (entry.list) {
        Node parent = place.parent.child(place.name);
        if (parent) entry.list->load(parent);
        return parent;
    }
    if (marks & (kInSequence | kInSequenceOfAny)) {
        if (Node node = findInSequence(entry)) field.load(node.child_value());
        return true;
    }
    if (!loadField(place.parent, place.name, field) && entry.row.absent)
        field.load(entry.row.absent);
    if (marks & kUtf8) {
        if (auto ansi = ansiFromUtf8(field.text()))
            field.load(*ansi);
        else
            field.refuse();
    }
    return true;
}

void XmlDocument::write(Entry& entry, Listed& listed) {
    const int marks = entry.row.marks;
    if (marks & kLoadOnly) return;
    Place place = find(entry);
    Node element = place.parent.child(place.name);
    if (entry.list) return entry.list->save(element);

    Field& field = marks & kSaveOnly ? this->field(entry.row.id) : entry.field;
    if (marks & kListCount) {
        if (!listed.isChanged) return;
        field.set(std::to_string(listed.count));
    }
    if (marks & kOneOfList) {
        writeOneOfList(place, field, listed);
    } else if (!field.isChanged()) {
        return;
    } else if (marks & (kInSequence | kInSequenceOfAny)) {
        SetNodeText(findInSequence(entry), field.text().c_str(), field.width());
    } else if (element || !(marks & kExisting)) {
        saveText(place.parent, place.name,
                 marks & kUtf8 ? utf8FromAnsi(field.text()).value_or("") : field.text());
    }
}

void XmlDocument::writeOneOfList(const Place& place, const Field& field, Listed& listed) {
    listed.isChanged |= field.isChanged();
    if (field.isChanged() && (field.text().empty() || field.text() == "NULL"))
        RemoveChildByName(place.parent, place.name);
    else
        saveField(place.parent, place.name, field);
    // What nobody changed stays in the file, also where it is no address.
    const std::string_view text = place.parent.child_value(place.name);
    if (!text.empty() && text != "NULL") ++listed.count;
}

}  // namespace zunp_client
