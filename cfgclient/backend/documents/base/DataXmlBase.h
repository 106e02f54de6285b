#pragma once

#include <atomic>
#include <string>

#include "cfgclient/backend/documents/base/Field.h"
#include "platform/kbl/Mutex.h"
#include "platform/kbl/Pugi.h"

namespace zunp_client {

// Results of the document operations.
constexpr int kDone = 0;
constexpr int kFailed = -1;       // not supported, or the file could not be written
constexpr int kNoFile = 2;        // missing or unreadable
constexpr int kStopped = 3;       // by the callback
constexpr int kNoElement = 6;     // the root or a required element is missing
constexpr int kUnknownField = 8;  // some properties documents only

// What every configuration document can do, and the lock that each operation holds.
class QData_base {
  public:
    // Gets `size` bytes of the file; anything but 0 stops the reading.
    using ChunkCallback = int (*)(void* context, const char* data, int size);

    virtual ~QData_base() = default;
    virtual int Load(const char* path, int length, int* status) = 0;
    virtual int Reset() = 0;
    virtual int Save() = 0;
    virtual int ReadFile(char* buffer, int capacity, int* length) = 0;
    virtual int ReadFileChunks(ChunkCallback callback, void* context, int chunk) = 0;

  protected:
    QData_base() = default;
    QData_base(const QData_base&) = delete;
    QData_base& operator=(const QData_base&) = delete;

    kbl::DMutex m_lock;
};

// Base of all documents: reading the file as bytes, and the steps between a document's
// fields and its DOM. Most documents derive from XmlDocument, which walks a table with them.
class QDATAXmlBase : public QData_base {
  public:
    using Node = kbl::pugi::xml_node;

    int Load(const char* path, int length, int* status) override;
    int Reset() override { return kFailed; }
    int Save() override { return kFailed; }
    int ReadFile(char* buffer, int capacity, int* length) override;
    int ReadFileChunks(ChunkCallback callback, void* context, int chunk) override;
    // Empties the document before another server's files are loaded, as it may lack this one.
    virtual void Forget() {}
    bool IsFileExist();  // the file of the last Load can be read

    // For documents of several files, whose Save has one result for a file that is missing and
    // one that could not be written: whether there was one of the latter.
    bool IsWriteFailed() const { return m_writeFailed; }

    virtual int SetValue(int id, const std::string& value);
    virtual int GetValue(int id, std::string& value);
    // What a user has entered: as SetValue, but a field that the file lacks is added to it.
    virtual int EnterValue(int id, const std::string& value) { return SetValue(id, value); }
    // Whether a value of this field would reach the file. A server without the module has none, and
    // a broken one is left alone.
    virtual bool CanStore(int) { return true; }
    virtual int Reserved1() { return kFailed; }
    virtual int Reserved2(int, int) { return kFailed; }

    // The steps on the DOM take no lock: they run inside Load and Save. 0 is success, -1 a
    // node, child or attribute that is missing. A length is an upper bound; texts end at
    // their NUL. A text that does not fit its buffer leaves the buffer empty.
    virtual int GetNodeText(Node node, char* buffer, int size);
    virtual int GetNodeInt(Node node, int* value);
    virtual int GetChildText(Node parent, const char* name, char* buffer, int size);
    virtual int GetChildInt(Node parent, const char* name, int* value);
    virtual int SetChildText(Node parent, Node& child, const char* name, const char* text,
                             int length, bool append);
    virtual int AppendChildWithAttribute(Node parent, const char* name, const char* text,
                                         int length, const char* attribute, bool append);
    virtual int SetNodeText(Node node, const char* text, int length);
    virtual int Reserved3(int, int) { return kFailed; }
    virtual int SetChildTextLen(Node parent, const char* name, const char* text, int length);
    virtual int SetChildInt(Node parent, const char* name, const int* value);
    virtual int GetAttrText(Node node, const char* name, char* buffer, int size);
    virtual int GetAttrInt(Node node, const char* name, int* value);
    virtual int SetAttrText(Node node, const char* name, const char* text, int length);
    virtual int SetAttrInt(Node node, const char* name, const int* value);
    virtual int RemoveChild(Node parent, Node child);
    virtual int RemoveChildByName(Node parent, const char* name);
    virtual int SetNodeTextCreate(Node node, const char* text, int length);
    virtual int SetNodeInt(Node node, const int* value);

  protected:
    // The same for a whole field, at a child element or, when the name begins with "@", at an
    // attribute of the parent. A missing one leaves the field as it is: then false. Only a changed
    // field is saved.
    bool loadField(Node parent, const char* name, Field& field);
    void saveField(Node parent, const char* name, const Field& field);
    void saveText(Node parent, const char* name, const std::string& text);

    int forgetPath();  // Reset of the documents that do more than fail: Save finds no file then

    std::string m_path;  // of the last Load
    std::atomic<bool> m_writeFailed{false};
};

}  // namespace zunp_client
