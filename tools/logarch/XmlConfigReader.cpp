#include "tools/logarch/XmlConfigReader.h"

#include <stdlib.h>

#include <stdexcept>

#include "tools/logarch/TextBuffer.h"

namespace {

template <typename... Texts>
[[noreturn]] void fail(Texts... texts) {
    CTextBuffer message;
    message.init(1024);
    (message.append(texts), ...);
    throw std::runtime_error(message.toString());
}

}  // namespace

void CXmlConfigReader::requireOpened() const {
    if (!m_opened) fail("xml doc is not opened");
}

void CXmlConfigReader::open(const char* fileName) {
    if (m_opened) fail("xml doc is already opened");
    if (!fileName || !m_document.LoadFile(fileName)) fail("loadFile failed,fileName=", fileName);
    m_opened = true;
}

void CXmlConfigReader::enter(const char* name) {
    requireOpened();
    if (!name) fail("nodeName is NULL");
    const TiXmlNode* from = m_current ? static_cast<const TiXmlNode*>(m_current) : &m_document;
    const TiXmlElement* child = from->FirstChildElement(name);
    if (!child) fail(name, " not found");
    if (m_current) m_parents.push_back(m_current);
    m_current = child;
}

void CXmlConfigReader::leave() {
    requireOpened();
    if (!m_current) fail("node stack is empty");
    m_current = m_parents.empty() ? nullptr : m_parents.back();
    if (!m_parents.empty()) m_parents.pop_back();
}

bool CXmlConfigReader::next(const char* name) {
    requireOpened();
    if (!name) fail("nodeName is NULL");
    if (!m_current) fail("current node is NULL when found next which name=", name);
    const TiXmlElement* sibling = m_current->NextSiblingElement(name);
    if (sibling) m_current = sibling;
    return sibling != nullptr;
}

// The first node inside the child element: null when that is empty.
const TiXmlNode* CXmlConfigReader::valueOf(const char* name, const char* kind) const {
    requireOpened();
    if (!name) fail("item name is NULL");
    if (!m_current) fail("current node is NULL when get ", kind, " value,item=", name);
    const TiXmlElement* child = m_current->FirstChildElement(name);
    if (!child) fail("not found item =", name);
    return child->FirstChild();
}

std::string CXmlConfigReader::getString(const char* name) const {
    const TiXmlNode* value = valueOf(name, "string");
    return value ? value->Value() : "";
}

unsigned CXmlConfigReader::getInt(const char* name) const {
    const TiXmlNode* value = valueOf(name, "int");
    if (!value) fail("NONE firstChild found for item=", name);
    return static_cast<unsigned>(strtoul(value->Value(), nullptr, 10));
}
