#pragma once

#include <span>
#include <string>
#include <vector>

#include "platform/kbl/Pugi.h"

namespace zunp_client {

// One attribute of a repeated element. A text has to be shorter than the width; a longer
// one is read, and written for a new entry, as empty. kUnlimited takes all.
struct ListAttribute {
    const char* name;
    int readWidth;
    int writeWidth;
    bool utf8 = false;  // in the file; the list holds it in the local code page
};

// How a list lies in its parent element.
struct ListShape {
    const char* element;  // the name of the entries' elements
    const char* count;    // the element that tells their number; the names then end in 1, 2, ...
                          // Null: every child of the parent is an entry
    std::span<const ListAttribute> attributes;
    // The list with no count also repeats its first attribute as the element's text.
};

// A list of elements, each held as the texts of its attributes. An unchanged list leaves the
// file as it is; in a changed one the entries that came from the file keep all that their
// elements held, also what this list doesn't know or could not hold.
class ElementList {
  public:
    using Entry = std::vector<std::string>;

    explicit ElementList(const ListShape& shape) : m_shape(&shape) {}

    void clear();  // forgets the entries and the file's
    void load(const kbl::pugi::xml_node& parent);
    void save(kbl::pugi::xml_node parent);
    bool isComplete() const { return m_isComplete; }  // the file had as many as it counts

    std::vector<Entry> entries;

  private:
    void removeElements(kbl::pugi::xml_node parent) const;
    void append(kbl::pugi::xml_node parent, const Entry& entry) const;

    const ListShape* m_shape;
    bool m_isComplete = true;
    std::vector<Entry> m_loaded;
    kbl::pugi::xml_document m_elements;  // copies of the elements behind m_loaded
    std::vector<Entry> m_written;        // what the parent holds: loaded, or saved since
};

}  // namespace zunp_client
