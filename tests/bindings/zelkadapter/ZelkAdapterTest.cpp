#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>
#include <thread>

#include "bindings/zelkadapter/include/zelk_api.h"
#include "tests/storage/cluster/Cluster.h"
#include "tests/support/TempFolder.h"

extern "C" int useEveryFunction(uint32_t catalogPort, uint32_t locationPort);

namespace {

struct ZelkAdapterTest : testing::Test {
    void SetUp() override { std::filesystem::current_path(folder.path()); }
    void TearDown() override { std::filesystem::current_path("/"); }

    ZELKHandle create() const {
        ZELKConfig config{};
        config.address = "127.0.0.1";
        config.port = cluster.catalog.port();
        config.userName = "admin";
        config.password = "secret";
        return zelkCreate(&config);
    }

    TempFolder folder;
    Cluster cluster{6, {.piece = 4096, .object = 1 << 20}};
};

TEST_F(ZelkAdapterTest, everyFunctionFromC) {
    EXPECT_EQ(useEveryFunction(cluster.catalog.port(), cluster.location.port()), 0)
        << zelkGetLastError() << " " << zelkGetErrorMsg(zelkGetLastError());
}

std::atomic<int> s_state{0};  // of the file, as its callback was told

TEST_F(ZelkAdapterTest, closingTellsWhyDataWasLost) {
    ZELKHandle fs = create();
    ASSERT_TRUE(zelkCloseBucket(zelkCreateBucket(fs, "b")));
    for (int isBig : {0, 1}) {
        ZELKFileHandle file = zelkCreateFile(fs, "b/x", 4, 2, isBig);
        ASSERT_EQ(zelkWrite(file, "data", 4), 4);
        ASSERT_TRUE(zelkSetFileStateCallBack(file, [](ZELKFileHandle handle, int state) {
            s_state = isZELKFileHandleValid(handle) ? state : -1;
        }));
        for (auto& node : cluster.nodes) node->fail(2002, {Fault::kCut});
        EXPECT_FALSE(zelkCloseFile(file));
        EXPECT_EQ(zelkGetLastError(), -10021) << isBig;
        EXPECT_EQ(s_state.exchange(0), 3) << isBig;  // nothing works any more
        for (auto& node : cluster.nodes) node->behave();
        EXPECT_TRUE(zelkRemoveFile(fs, "b/x"));
    }
    EXPECT_TRUE(zelkClose(fs));
}

std::atomic<int> s_calls{0};

TEST_F(ZelkAdapterTest, noCallAfterACallbackIsReplacedOrItsHandleReleased) {
    ZELKHandle fs = create();
    std::atomic<bool> isDone{false};
    std::thread cutting([&] {
        while (!isDone) {
            cluster.metadata.stop();
            std::this_thread::sleep_for(std::chrono::milliseconds(2500));
            cluster.metadata.start();
            std::this_thread::sleep_for(std::chrono::milliseconds(2500));
        }
    });
    auto callback = [](ZELKHandle, int) { ++s_calls; };
    while (s_calls < 2) {
        zelkSetStateCallBack(fs, callback);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    isDone = true;
    zelkClose(fs);
    const int calls = s_calls;
    cutting.join();
    EXPECT_EQ(s_calls, calls);
}

}  // namespace
