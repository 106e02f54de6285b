#include <gtest/gtest.h>

#include <cstring>
#include <thread>
#include <vector>

#include "storage/base/net/TsMemory.h"

using namespace Norvale::NetFramework;

TEST(TsMemory, RecyclesBlocksOfOneClass) {
    std::thread worker([] {
        CTsMemory::CreateMemPool();
        struct {
            unsigned first, second;  // sizes
            bool same;               // the second request gets the block of the first
        } const cases[] = {
            {0, 8, true},           {1, 8, true},
            {8, 9, false},          {129, 256, true},
            {513, 1500, true},      {1501, 4096, true},
            {65536, 61441, true},   {65537, 81920, true},
            {229376, 212993, true}, {229377, 229377, false},
        };
        for (const auto& c : cases) {
            void* first = CTsMemory::TsMalloc(c.first);
            memset(first, 1, c.first);
            CTsMemory::TsFree(first);
            void* second = CTsMemory::TsMalloc(c.second);
            memset(second, 2, c.second);  // the address sanitizer watches its end
            EXPECT_TRUE(first == second || !c.same) << c.first;
            CTsMemory::TsFree(second);
        }
    });
    worker.join();
    CTsMemory::DestroyMemPool();
}

TEST(TsMemory, BlocksMayCrossThreads) {
    std::vector<void*> blocks;
    std::thread([&] {
        CTsMemory::CreateMemPool();
        for (int i = 0; i < 5000; ++i) blocks.push_back(CTsMemory::TsMalloc(i % 2000));
    }).join();
    std::thread([&] {
        CTsMemory::CreateMemPool();
        for (size_t i = 0; i < blocks.size() / 2; ++i) CTsMemory::TsFree(blocks[i]);
    }).join();
    for (size_t i = blocks.size() / 2; i < blocks.size(); ++i) CTsMemory::Free(blocks[i]);
    void* plain = CTsMemory::TsMalloc(8);  // this thread has no pool
    CTsMemory::TsFree(plain);
    CTsMemory::TsFree(nullptr);
    CTsMemory::DestroyMemPool();
}
