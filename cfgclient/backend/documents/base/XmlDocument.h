#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "cfgclient/backend/documents/base/DataXmlBase.h"
#include "cfgclient/backend/documents/base/ElementList.h"
#include "cfgclient/backend/documents/base/XmlFile.h"

namespace zunp_client {

// Field ids of rows that callers don't reach.
constexpr int kNoId = 0;
constexpr int kRequired = -1;  // an element that has to exist: reading and writing stop there

// Stands for a row's width: the required element "Database" and its attributes type, name,
// user, password, host, port and path, under seven ids from the row's on.
constexpr int kDatabase = -2;

enum Marks {
    kLoadOnly = 1,   // never written to the file
    kSaveOnly = 2,   // written from the field of the same id, not read
    kSetOnly = 4,    // GetValue does not serve it
    kUtf8 = 8,       // UTF-8 in the file, the local code page in memory
    kExisting = 16,  // the element is not created when it is missing
    // One of consecutive elements that begin with the first of the place's name; of the lines
    // with one place, each stands for the next element. OfAny: whatever their names.
    kInSequence = 32,
    kInSequenceOfAny = 64,
    kOneOfList = 128,   // the element is removed while the text is empty or "NULL"
    kListCount = 256,   // the number of the kOneOfList elements above, when they changed
    kNumberPort = 512,  // of kDatabase: the port is a number
};

// One line of a document's table: where a field lies in the file. The place is the path of
// an element below the root ("DmsTcpInfo/TcpListenInfo"), or of an element and its attribute
// ("LogInfo@level"); without one the field lives in memory only.
struct XmlRow {
    int id;
    const char* place;
    int width = 0;  // of the field: characters and the NUL, or kInteger
    int marks = 0;
    const char* absent = nullptr;     // what the field becomes when the file lacks it;
                                      // null: it stays as it was
    const ListShape* list = nullptr;  // the place holds a list, in place of a field
};

// A document that is one XML file, told by a table in the order of the file. A class that
// does more overrides an operation, takes the lock (it may be taken again) and adds its part.
class XmlDocument : public QDATAXmlBase {
  public:
    int Load(const char* path, int length, int* status) override;
    int Save() override;
    void Forget() override;
    int SetValue(int id, const std::string& value) override;
    int GetValue(int id, std::string& value) override;
    bool CanStore(int id) override;

  protected:
    // The second table continues the first.
    XmlDocument(const char* root, std::span<const XmlRow> table, std::span<const XmlRow> more = {});

    Field& field(int id);       // the id has to be in the table
    ElementList& list(int id);  // likewise
    bool readFields();          // from the DOM; false at a missing element
    bool writeFields();         // to the DOM; likewise

    struct Entry {
        XmlRow row;
        Field field;
        std::unique_ptr<ElementList> list;
        int position;  // of a kInSequence element among those of its place
    };
    std::vector<Entry> m_entries;
    XmlDom m_dom;

  private:
    // A path without its last part, and that part: a child's name, or "@" and an attribute's.
    struct Place {
        Node parent;
        const char* name;
    };
    struct Listed {  // the kOneOfList elements so far
        int count = 0;
        bool isChanged = false;
    };
    void clearFields();
    void add(const XmlRow& row);
    void addDatabase(const XmlRow& row);
    Entry* served(int id);
    Place find(const Entry& entry) const;
    Node findInSequence(const Entry& entry) const;
    bool hasSections() const;  // all without which nothing is written
    bool read(Entry& entry);
    void write(Entry& entry, Listed& listed);
    void writeOneOfList(const Place& place, const Field& field, Listed& listed);

    const char* const m_root;
};

}  // namespace zunp_client
