#pragma once

#include <tinyxml.h>

#include <string>
#include <vector>

// Walks through the elements of an XML file. Every failure throws std::runtime_error.
class CXmlConfigReader {
  public:
    void open(const char* fileName);

    // To the first child of that name, at first the root element.
    void enter(const char* name);
    // Back to where the last enter came from.
    void leave();
    // To the next sibling of that name; false, and nothing moved, without one.
    bool next(const char* name);

    // The text of the current element's child of that name.
    std::string getString(const char* name) const;
    // The same as a number: 0 for any other text, but a failure without one.
    unsigned getInt(const char* name) const;

  private:
    void requireOpened() const;
    const TiXmlNode* valueOf(const char* name, const char* kind) const;

    TiXmlDocument m_document;
    bool m_opened = false;
    const TiXmlElement* m_current = nullptr;  // null at the level of the document
    std::vector<const TiXmlElement*> m_parents;
};
