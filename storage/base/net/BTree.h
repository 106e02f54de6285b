#pragma once

#include <memory>
#include <vector>

#include "platform/infra/ReadWriteMutex.h"
#include "storage/base/net/Event.h"

namespace Norvale::NetFramework {

class CBTreeNode;

// A key with the subtree of everything below it. The key is copied out of the record, so that a
// search reads a node in one row.
struct CKeyNode {
    long key;
    SIndex* record;
    std::unique_ptr<CBTreeNode> left;  // null in a leaf
};

class CBTreeNode {
  public:
    explicit CBTreeNode(size_t maxKeys) { keys.reserve(maxKeys); }

    bool leaf() const { return !right; }
    size_t position(long key) const;  // of the first key that is not less
    std::unique_ptr<CBTreeNode>& child(size_t i) { return i < keys.size() ? keys[i].left : right; }

    std::vector<CKeyNode> keys;         // sorted
    std::unique_ptr<CBTreeNode> right;  // everything above the last key; null in a leaf
};

// The index in which a pool finds its handlers by id and its sockets by descriptor: a B-tree
// under a reader/writer lock. A record found comes back claimed, so that it cannot go away
// before it is used: a socket (key 0 and above) with its lock entered, a handler with a reference.
// Lock order: the index, then a record.
class CBTree {
  public:
    explicit CBTree(short order);  // an odd order counts as the next even one
    ~CBTree();                     // frees the socket records that are still indexed
    CBTree(const CBTree&) = delete;
    CBTree& operator=(const CBTree&) = delete;

    void Insert(SIndex* record);  // its key must not be present
    SIndex* Search(long key);     // null when absent
    SIndex* Delete(long key);     // the record taken out, null when absent

    // For several steps under one lock.
    void LockForWrite() { m_lock.enterWriting(); }
    void UnLockForWrite() { m_lock.leave(); }
    void InsertInLock(SIndex* record);
    SIndex* SearchInLock(long key) const;
    SIndex* DeleteInLock(long key);

    short order() const { return m_order; }
    const CBTreeNode& root() const { return *m_root; }

  private:
    size_t maxKeys() const { return m_order - 1; }
    size_t minKeys() const { return m_order / 2 - 1; }
    void splitChild(CBTreeNode& parent, size_t i);
    void combineChildren(CBTreeNode& parent, size_t i);
    size_t refillChild(CBTreeNode& parent, size_t i);
    SIndex* removeBelow(CBTreeNode* node, long key);

    std::unique_ptr<CBTreeNode> m_root;
    short m_order;
    mutable Infra::CReadWriteMutex m_lock;
};

}  // namespace Norvale::NetFramework
