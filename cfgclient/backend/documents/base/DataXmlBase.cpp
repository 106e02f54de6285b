#include "cfgclient/backend/documents/base/DataXmlBase.h"

#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <fstream>
#include <memory>
#include <new>

#include "platform/windows/Paths.h"

namespace zunp_client {
namespace {

std::string bounded(const char* text, int length) {
    return std::string(text, strnlen(text, static_cast<size_t>(std::max(length, 0))));
}

int copyText(const char* text, char* buffer, int size) {
    if (!text) return -1;
    size_t length = strlen(text);
    if (size <= 0) return 0;
    bool fits = length < static_cast<size_t>(size);
    if (fits) memcpy(buffer, text, length);
    buffer[fits ? length : 0] = '\0';
    return 0;
}

// The text of a child element or of an attribute ("@name"); null when it has none.
const char* textOf(const kbl::pugi::xml_node& parent, const char* name) {
    if (*name == '@') {
        kbl::pugi::xml_attribute attribute = parent.attribute(name + 1);
        return attribute ? attribute.value() : nullptr;
    }
    kbl::pugi::xml_text text = parent.child(name).text();
    return text ? text.get() : nullptr;
}

// Opens a file and finds its size: 0, or the code for the step that failed.
int openForReading(const std::string& path, std::ifstream& file, std::streamoff& size) {
    file.open(windows::localPath(path), std::ios::binary);
    if (!file) return kFailed;
    file.seekg(0, std::ios::end);
    size = file.tellg();
    file.seekg(0);
    return size < 0 || !file ? kNoFile : kDone;
}

}  // namespace

int QDATAXmlBase::Load(const char*, int, int* status) {
    if (status) *status = 0;
    return kFailed;
}

bool QDATAXmlBase::IsFileExist() {
    kbl::DMutexGuard guard(m_lock);
    return !m_path.empty() && access(windows::localPath(m_path).c_str(), R_OK) == 0;
}

int QDATAXmlBase::forgetPath() {
    kbl::DMutexGuard guard(m_lock);
    m_path.clear();
    return kFailed;
}

int QDATAXmlBase::SetValue(int, const std::string&) {
    return kFailed;
}
int QDATAXmlBase::GetValue(int, std::string&) {
    return kFailed;
}

int QDATAXmlBase::ReadFile(char* buffer, int capacity, int* length) {
    kbl::DMutexGuard guard(m_lock);
    if (!buffer) return kFailed;
    *length = 0;
    std::ifstream file;
    std::streamoff size = 0;
    if (int result = openForReading(m_path, file, size)) return result;
    file.read(buffer, std::clamp<std::streamoff>(capacity, 0, size));
    *length = static_cast<int>(file.gcount());
    return kDone;
}

int QDATAXmlBase::ReadFileChunks(ChunkCallback callback, void* context, int chunk) {
    if (!callback || chunk < 1) return kFailed;
    std::unique_ptr<char[]> buffer(new (std::nothrow) char[static_cast<size_t>(chunk)]);
    if (!buffer) return kFailed;
    kbl::DMutexGuard guard(m_lock);
    std::ifstream file;
    std::streamoff left = 0;
    if (int result = openForReading(m_path, file, left)) return result;
    while (left > 0) {
        file.read(buffer.get(), std::min<std::streamoff>(chunk, left));
        if (file.gcount() <= 0) return kFailed;  // the file shrank
        left -= file.gcount();
        if (callback(context, buffer.get(), static_cast<int>(file.gcount())) != 0) return kStopped;
    }
    return kDone;
}

int QDATAXmlBase::GetNodeText(Node node, char* buffer, int size) {
    return copyText(node ? node.child_value() : nullptr, buffer, size);
}

int QDATAXmlBase::GetNodeInt(Node node, int* value) {
    if (!node) return -1;
    *value = toInteger(node.value());
    return 0;
}

int QDATAXmlBase::GetChildText(Node parent, const char* name, char* buffer, int size) {
    return copyText(textOf(parent, name), buffer, size);
}

int QDATAXmlBase::GetChildInt(Node parent, const char* name, int* value) {
    const char* text = textOf(parent, name);
    if (!text) return -1;
    *value = toInteger(text);
    return 0;
}

int QDATAXmlBase::GetAttrText(Node node, const char* name, char* buffer, int size) {
    kbl::pugi::xml_attribute attribute = node.attribute(name);
    return copyText(attribute ? attribute.value() : nullptr, buffer, size);
}

int QDATAXmlBase::GetAttrInt(Node node, const char* name, int* value) {
    kbl::pugi::xml_attribute attribute = node.attribute(name);
    if (!attribute) return -1;
    *value = toInteger(attribute.value());
    return 0;
}

// Returns 1 when the text child had to be created.
int QDATAXmlBase::SetNodeTextCreate(Node node, const char* text, int length) {
    if (length == 0) return -1;
    const bool created = !node.text();
    node.text().set(bounded(text, length).c_str());
    return created ? 1 : 0;
}

int QDATAXmlBase::SetNodeInt(Node node, const int* value) {
    std::string text = std::to_string(*value);
    return SetNodeTextCreate(node, text.c_str(), static_cast<int>(text.size()));
}

int QDATAXmlBase::SetNodeText(Node node, const char* text, int length) {
    if (!node.text()) return -1;
    node.text().set(bounded(text, length).c_str());
    return 0;
}

int QDATAXmlBase::SetChildText(Node parent, Node& child, const char* name, const char* text,
                               int length, bool append) {
    if (length == 0) return -1;
    child = parent.child(name);
    if (!child || append) child = parent.append_child(name);
    return SetNodeTextCreate(child, text, length);
}

int QDATAXmlBase::SetChildTextLen(Node parent, const char* name, const char* text, int length) {
    Node child;
    return SetChildText(parent, child, name, text, length, false);
}

// Returns -1 in every case, as callers expect of it.
int QDATAXmlBase::SetChildInt(Node parent, const char* name, const int* value) {
    Node child = parent.child(name);
    if (!child) child = parent.append_child(name);
    SetNodeInt(child, value);
    return -1;
}

// Returns -1 in every case, as callers expect of it.
int QDATAXmlBase::AppendChildWithAttribute(Node parent, const char* name, const char* text,
                                           int length, const char* attribute, bool append) {
    if (length == 0) return -1;
    Node target = append ? parent.append_child(name) : parent;
    target.append_attribute(attribute).set_value(text);
    SetNodeTextCreate(target, text, length);
    return -1;
}

int QDATAXmlBase::SetAttrText(Node node, const char* name, const char* text, int length) {
    kbl::pugi::xml_attribute attribute = node.attribute(name);
    if (!attribute) return -1;
    attribute.set_value(bounded(text, length).c_str());
    return 0;
}

int QDATAXmlBase::SetAttrInt(Node node, const char* name, const int* value) {
    std::string text = std::to_string(*value);
    return SetAttrText(node, name, text.c_str(), static_cast<int>(text.size()));
}

int QDATAXmlBase::RemoveChild(Node parent, Node child) {
    if (!parent || !child) return -1;
    parent.remove_child(child);
    return 0;
}

int QDATAXmlBase::RemoveChildByName(Node parent, const char* name) {
    if (!parent) return -2;
    return parent.remove_child(name) ? 0 : -1;
}

bool QDATAXmlBase::loadField(Node parent, const char* name, Field& field) {
    const char* text = textOf(parent, name);
    if (text) field.load(text);
    return text != nullptr;
}

void QDATAXmlBase::saveField(Node parent, const char* name, const Field& field) {
    if (field.isChanged()) saveText(parent, name, field.text());
}

void QDATAXmlBase::saveText(Node parent, const char* name, const std::string& text) {
    int length = static_cast<int>(text.size());
    if (*name == '@')
        SetAttrText(parent, name + 1, text.c_str(), length);
    else
        SetChildTextLen(parent, name, text.c_str(), std::max(length, 1));
}

}  // namespace zunp_client
