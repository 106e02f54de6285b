#include "storage/base/net/BTree.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>
#include <random>

#include "storage/base/net/NetHandler.h"

using namespace Norvale::NetFramework;

namespace {

// Counts the keys below a node and checks order and fill.
size_t check(const CBTreeNode& node, bool root, long low, long high) {
    EXPECT_LE(node.keys.size(), 7u);
    EXPECT_GE(node.keys.size(), root ? 0u : 3u);
    size_t count = node.keys.size();
    for (const CKeyNode& entry : node.keys) {
        EXPECT_LT(low, entry.key);
        EXPECT_EQ(entry.key, entry.record->key);
        EXPECT_EQ(node.leaf(), !entry.left);
        if (entry.left) count += check(*entry.left, false, low, entry.key);
        low = entry.key;
    }
    EXPECT_LT(low, high);
    if (node.right) count += check(*node.right, false, low, high);
    return count;
}

size_t check(const CBTree& tree) {
    return check(tree.root(), true, LONG_MIN, LONG_MAX);
}

}  // namespace

TEST(BTree, KeepsItsShapeThroughRandomChanges) {
    constexpr long kKeys = 10000;
    std::vector<SEvent> records(kKeys);
    std::vector<long> keys(kKeys);
    std::iota(keys.begin(), keys.end(), 0);
    std::mt19937 random(1);
    std::shuffle(keys.begin(), keys.end(), random);

    CBTree tree(7);
    EXPECT_EQ(tree.order(), 8);
    for (long key : keys) {
        records[key].key = key;
        tree.Insert(&records[key]);
    }
    EXPECT_EQ(check(tree), 10000u);

    std::shuffle(keys.begin(), keys.end(), random);
    for (size_t i = 0; i < keys.size(); ++i) {
        ASSERT_EQ(tree.Delete(keys[i]), &records[keys[i]]);
        ASSERT_EQ(tree.Delete(keys[i]), nullptr);
        if (i % 500 != 0) continue;
        ASSERT_EQ(check(tree), keys.size() - i - 1);
        for (size_t j = i + 1; j < keys.size(); ++j) {
            auto* found = static_cast<SEvent*>(tree.Search(keys[j]));
            ASSERT_EQ(found, &records[keys[j]]);
            found->lock.leave();
        }
    }
    EXPECT_TRUE(tree.root().leaf());
    EXPECT_TRUE(tree.root().keys.empty());
}

TEST(BTree, ClaimsWhatItFinds) {
    CBTree tree(8);
    auto* socket = new SEvent;  // the tree frees it
    socket->key = 5;
    tree.Insert(socket);
    ASSERT_EQ(tree.Search(5), socket);
    EXPECT_FALSE(socket->lock.tryEnter());
    socket->lock.leave();

    struct Closing : CNetHandler {
        int handle_close(CNetHandler*) override { return ++closed; }
        int closed = 0;
    } handler;
    SObjIdx entry;
    entry.key = -7;
    entry.handler = &handler;
    tree.Insert(&entry);
    ASSERT_EQ(tree.Search(-7), &entry);
    EXPECT_EQ(tree.Search(-8), nullptr);
    handler.DecRef();  // the one reference that the search took
    EXPECT_EQ(handler.closed, 1);
}
