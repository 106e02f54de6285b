#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>
#include <thread>
#include <vector>

#include "storage/client/pools/PieceMgr.h"
#include "storage/client/pools/StripNodeMgr.h"
#include "storage/client/pools/TimeCost.h"
#include "tests/support/LogCapture.h"

using namespace Norvale::ZELK;

namespace {

using CPieceMgrDeathTest = testing::Test;
using StripNodeMgrDeathTest = testing::Test;

// A type of its own for the pages, so that no other test uses them.
struct Element {
    std::vector<int> numbers;
    char bytes[1000];
};

}  // namespace

TEST(CPieceMgrTest, sizesAreRaisedToSixteenAndBuffersRecycled) {
    CPieceMgr& pieces = *CPieceMgr::instance();
    char* first = pieces.get(100);
    EXPECT_EQ(reinterpret_cast<uintptr_t>(first) % CPieceMgr::kAlignment, 0u);
    memset(first, 7, 112);
    pieces.put(first, 100);
    EXPECT_EQ(pieces.get(112), first);

    CPieceData& pool = *pieces.get_mgr(112);
    EXPECT_EQ(pool.created(), 16u);
    pieces.reserve();
    EXPECT_EQ(pool.created(), 1u);
    EXPECT_EQ(pool.idle(), 0u);

    char* second = pieces.get(112);
    EXPECT_EQ(pool.created(), 17u);
    pieces.put(second, 112);
    pieces.put(first, 112);
}

TEST(CPieceMgrDeathTest, misuseEndsTheProcess) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    CPieceMgr& pieces = *CPieceMgr::instance();
    char* piece = pieces.get(32);
    EXPECT_DEATH((piece[32] = 0, pieces.put(piece, 32)), "");
    EXPECT_DEATH((pieces.put(piece, 32), pieces.put(piece, 32)), "");
    EXPECT_DEATH(pieces.put(piece, 4711), "");
    pieces.put(piece, 32);
}

TEST(CMemMgrTest, onlyPagesWithoutUsedElementsAreFreed) {
    CMemMgr<Element> elements;
    std::vector<Element*> taken;
    while (elements.allocated() <= CMemMgr<Element>::kPageSize) taken.push_back(elements.get());
    Element* onSecondPage = taken.back();
    taken.pop_back();
    for (Element* element : taken) {
        element->numbers.assign(100, 1);
        elements.put(element);
    }
    EXPECT_EQ(elements.allocated(), 2 * CMemMgr<Element>::kPageSize);
    elements.reserve();
    EXPECT_EQ(elements.allocated(), CMemMgr<Element>::kPageSize);
    elements.put(onSecondPage);
    elements.reserve();
    EXPECT_EQ(elements.allocated(), 0u);
    elements.put(elements.get());
}

TEST(StripNodeMgrTest, nodesComeClearedAndReturnTheirParityBuffers) {
    StripNodeMgr& nodes = *StripNodeMgr::instance();
    StripInfoNode* node = nodes.get(100, 28, 1000, 5);
    EXPECT_EQ(node->ecInfo.size(), 28u);
    EXPECT_EQ(node->alignedPieceSize, 1008);
    EXPECT_EQ(node->offset, 5u);
    CPieceData& pool = *CPieceMgr::instance()->get_mgr(1008);
    for (DataPiece& piece : node->ecInfo) piece.buf = CPieceMgr::instance()->get(1000);
    node->mask[3] = node->eof[3] = node->eof[127] = 1;
    node->result[127] = -5;
    node->strip.push_back(nullptr);
    EXPECT_EQ(node->eofCount(127), 1);
    EXPECT_EQ(node->eofCount(128), 2);
    nodes.put(node);
    EXPECT_EQ(pool.idle(), pool.created());

    ASSERT_EQ(nodes.get(1, 2, 16, 0), node);
    EXPECT_EQ(node->ecInfo.size(), 2u);
    EXPECT_EQ(node->ecInfo[0].buf, nullptr);
    EXPECT_TRUE(node->strip.empty());
    EXPECT_EQ(node->mask[3] + node->eofCount(128) + node->result[127], 0);
    nodes.put(node);
}

TEST(StripNodeMgrTest, costsAreLoggedOnlyWhenAskedFor) {
    LogCapture log;
    StripNodeMgr& nodes = *StripNodeMgr::instance();
    nodes.put(nodes.get(4, 2, 16, 64));
    EXPECT_EQ(log.take(), "");
    setenv("GET_TIME_COST", "", 1);
    readTimeCostSetting();
    nodes.put(nodes.get(4, 2, 16, 64));
    unsetenv("GET_TIME_COST");
    readTimeCostSetting();
    EXPECT_THAT(log.take(),
                testing::HasSubstr("TimeCost[Strip]:fileId=0,objId=0,objOffset=64,total="));
}

TEST(StripNodeMgrDeathTest, misuseEndsTheProcess) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    StripNodeMgr& nodes = *StripNodeMgr::instance();
    EXPECT_DEATH(nodes.get(100, 29, 16, 0), "");
    StripInfoNode* node = nodes.get(4, 2, 16, 0);
    EXPECT_DEATH((nodes.put(node), nodes.put(node)), "");
    nodes.put(node);
}

TEST(PoolsTest, threadsShareThePoolsWhileTheyAreTrimmed) {
    std::vector<std::thread> threads;
    for (int number = 0; number < 4; number++)
        threads.emplace_back([number] {
            for (int i = 0; i < 2000; i++) {
                StripInfoNode* node = StripNodeMgr::instance()->get(4, 2, 64, i);
                for (DataPiece& piece : node->ecInfo) {
                    piece.buf = CPieceMgr::instance()->get(64);
                    memset(piece.buf, number, 64);
                }
                node->fileId = number;
                if (i % 100 == 0) {
                    CPieceMgr::instance()->reserve();
                    StripNodeMgr::instance()->reserve();
                }
                ASSERT_EQ(node->fileId, static_cast<uint64_t>(number));
                ASSERT_EQ(node->ecInfo[1].buf[63], number);
                StripNodeMgr::instance()->put(node);
            }
        });
    for (std::thread& thread : threads) thread.join();
}
