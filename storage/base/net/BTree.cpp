#include "storage/base/net/BTree.h"

#include <utility>

#include "storage/base/net/NetHandler.h"

namespace Norvale::NetFramework {

namespace {

SIndex* claim(SIndex* record) {
    if (record->key >= 0)
        static_cast<SEvent*>(record)->lock.enter();
    else
        static_cast<SObjIdx*>(record)->handler->AddRef();
    return record;
}

void freeSockets(CBTreeNode& node) {
    for (CKeyNode& entry : node.keys) {
        if (entry.left) freeSockets(*entry.left);
        if (entry.key >= 0) delete static_cast<SEvent*>(entry.record);
    }
    if (node.right) freeSockets(*node.right);
}

CKeyNode takeAt(std::vector<CKeyNode>& keys, size_t i) {
    CKeyNode entry = std::move(keys[i]);
    keys.erase(keys.begin() + i);
    return entry;
}

}  // namespace

size_t CBTreeNode::position(long key) const {
    size_t i = 0;
    while (i < keys.size() && keys[i].key < key) ++i;
    return i;
}

CBTree::CBTree(short order) : m_order(order + order % 2) {
    m_root = std::make_unique<CBTreeNode>(maxKeys());
}

CBTree::~CBTree() {
    freeSockets(*m_root);
}

void CBTree::Insert(SIndex* record) {
    LockForWrite();
    InsertInLock(record);
    UnLockForWrite();
}

SIndex* CBTree::Search(long key) {
    m_lock.enterReading();
    SIndex* found = SearchInLock(key);
    m_lock.leave();
    return found;
}

SIndex* CBTree::Delete(long key) {
    LockForWrite();
    SIndex* removed = DeleteInLock(key);
    UnLockForWrite();
    return removed;
}

SIndex* CBTree::SearchInLock(long key) const {
    for (CBTreeNode* node = m_root.get(); node;) {
        size_t i = node->position(key);
        if (i < node->keys.size() && node->keys[i].key == key) return claim(node->keys[i].record);
        node = node->child(i).get();
    }
    return nullptr;
}

// Full nodes are split on the way down, so that there is always room for the median of a child.
void CBTree::InsertInLock(SIndex* record) {
    if (m_root->keys.size() == maxKeys()) {
        auto root = std::make_unique<CBTreeNode>(maxKeys());
        root->right = std::move(m_root);
        m_root = std::move(root);
        splitChild(*m_root, 0);
    }
    CBTreeNode* node = m_root.get();
    size_t i = node->position(record->key);
    while (!node->leaf()) {
        if (node->child(i)->keys.size() == maxKeys()) {
            splitChild(*node, i);
            if (node->keys[i].key < record->key) ++i;
        }
        node = node->child(i).get();
        i = node->position(record->key);
    }
    node->keys.insert(node->keys.begin() + i, CKeyNode{record->key, record, nullptr});
}

// The lower half moves to a new node, the median into the parent, the upper half stays.
void CBTree::splitChild(CBTreeNode& parent, size_t i) {
    CBTreeNode& upper = *parent.child(i);
    auto lower = std::make_unique<CBTreeNode>(maxKeys());
    auto median = upper.keys.begin() + minKeys();
    lower->keys.assign(std::make_move_iterator(upper.keys.begin()),
                       std::make_move_iterator(median));
    lower->right = std::move(median->left);
    CKeyNode separator{median->key, median->record, std::move(lower)};
    upper.keys.erase(upper.keys.begin(), median + 1);
    parent.keys.insert(parent.keys.begin() + i, std::move(separator));
}

// Joins the children on both sides of key i with that key between them.
void CBTree::combineChildren(CBTreeNode& parent, size_t i) {
    CKeyNode separator = takeAt(parent.keys, i);
    std::unique_ptr<CBTreeNode> lower = std::move(separator.left);
    CBTreeNode& upper = *parent.child(i);
    separator.left = std::move(lower->right);
    lower->keys.push_back(std::move(separator));
    upper.keys.insert(upper.keys.begin(), std::make_move_iterator(lower->keys.begin()),
                      std::make_move_iterator(lower->keys.end()));
}

// Gives child i, which holds the fewest keys allowed, one more: from a sibling that can spare
// one, else by joining it with a sibling. Returns where the child now is.
size_t CBTree::refillChild(CBTreeNode& parent, size_t i) {
    CBTreeNode& thin = *parent.child(i);
    if (i > 0 && parent.keys[i - 1].left->keys.size() > minKeys()) {
        CKeyNode& separator = parent.keys[i - 1];
        CBTreeNode& sibling = *separator.left;
        CKeyNode last = takeAt(sibling.keys, sibling.keys.size() - 1);
        thin.keys.insert(thin.keys.begin(),
                         CKeyNode{separator.key, separator.record,
                                  std::exchange(sibling.right, std::move(last.left))});
        separator.key = last.key;
        separator.record = last.record;
        return i;
    }
    if (i < parent.keys.size() && parent.child(i + 1)->keys.size() > minKeys()) {
        CKeyNode& separator = parent.keys[i];
        CKeyNode first = takeAt(parent.child(i + 1)->keys, 0);
        thin.keys.push_back(CKeyNode{separator.key, separator.record,
                                     std::exchange(thin.right, std::move(first.left))});
        separator.key = first.key;
        separator.record = first.record;
        return i;
    }
    size_t joined = i > 0 ? i - 1 : i;
    combineChildren(parent, joined);
    return joined;
}

SIndex* CBTree::DeleteInLock(long key) {
    SIndex* removed = removeBelow(m_root.get(), key);
    if (m_root->keys.empty() && !m_root->leaf()) {
        std::unique_ptr<CBTreeNode> joined = std::move(m_root->right);
        m_root = std::move(joined);
    }
    return removed;
}

// One pass down. Every node entered below the start holds more than the fewest keys allowed, so
// that it can lose one.
SIndex* CBTree::removeBelow(CBTreeNode* node, long key) {
    for (;;) {
        size_t i = node->position(key);
        bool here = i < node->keys.size() && node->keys[i].key == key;
        if (node->leaf()) return here ? takeAt(node->keys, i).record : nullptr;
        if (!here) {
            if (node->child(i)->keys.size() == minKeys()) i = refillChild(*node, i);
            node = node->child(i).get();
            continue;
        }
        CBTreeNode* lower = node->keys[i].left.get();
        CBTreeNode* upper = node->child(i + 1).get();
        if (lower->keys.size() == minKeys() && upper->keys.size() == minKeys()) {
            combineChildren(*node, i);
            node = upper;
            continue;
        }
        // Its neighbour in the thicker subtree takes the place of the key.
        SIndex* neighbour;
        if (lower->keys.size() == minKeys()) {
            const CBTreeNode* leaf = upper;
            while (!leaf->leaf()) leaf = leaf->keys.front().left.get();
            neighbour = removeBelow(upper, leaf->keys.front().key);
        } else {
            const CBTreeNode* leaf = lower;
            while (!leaf->leaf()) leaf = leaf->right.get();
            neighbour = removeBelow(lower, leaf->keys.back().key);
        }
        node->keys[i].key = neighbour->key;
        return std::exchange(node->keys[i].record, neighbour);
    }
}

}  // namespace Norvale::NetFramework
