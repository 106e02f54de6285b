#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <filesystem>
#include <thread>

#include "platform/infra/Log.h"
#include "platform/infra/Thread.h"
#include "storage/protocol/runtime/SdkMetrics.h"
#include "storage/protocol/runtime/SdkStat.h"
#include "tests/support/LogCapture.h"
#include "tests/support/TempFolder.h"

using namespace Norvale;
using namespace Norvale::ZELK;
using testing::StartsWith;

TEST(SdkStatTest, publishesTheCountsSinceTheLastDocument) {
    TempFolder folder;
    const std::string victim = folder.write("victim", "untouched");
    std::filesystem::create_symlink(victim, folder.path("sdk.stat.tmp"));
    CSdkStat stat;
    stat.init(folder.path("sdk.stat"), 60);
    for (int i = 0; i < 3; i++) stat.incCsTimeoutCnt();
    stat.incDnReconnectCnt();
    stat.updateStatFile();
    const std::string text = folder.read("sdk.stat");
    EXPECT_THAT(text, StartsWith("{\n   \"cs.reconnect.count\" : 0,\n   \"cs.timeout.count\" : 3,\n"
                                 "   \"ctime\" : "));
    EXPECT_THAT(text,
                testing::EndsWith(",\n   \"dn.reconnect.count\" : 1,\n"
                                  "   \"dn.timeout.count\" : 0,\n   \"ip\" : \"\",\n"
                                  "   \"mds.reconnect.count\" : 0,\n"
                                  "   \"mds.timeout.count\" : 0,\n   \"name\" : \"sdk\"\n}\n"));
    EXPECT_EQ(folder.read("victim"), "untouched");
    EXPECT_FALSE(std::filesystem::exists(folder.path("sdk.stat.tmp")));

    stat.updateStatFile();
    EXPECT_THAT(folder.read("sdk.stat"), testing::HasSubstr("\"cs.timeout.count\" : 0"));
}

TEST(SdkStatTest, tellsTheTimeAlsoInSummer) {
    setenv("TZ", "CET-1CEST,0/0,J365/25", 1);  // all year
    tzset();
    TempFolder folder;
    CSdkStat stat;
    stat.init(folder.path("sdk.stat"), 60);
    stat.updateStatFile();
    unsetenv("TZ");
    const std::string text = folder.read("sdk.stat");
    const std::string_view kKey = "\"ctime\" : ";
    EXPECT_NEAR(std::stol(text.substr(text.find(kKey) + kKey.size())), time(nullptr), 60);
}

TEST(SdkStatTest, triesAgainOnlyWhatMaySucceedAndNotAfterTheStop) {
    LogCapture log;
    TempFolder folder;
    std::filesystem::create_directory(folder.path("busy"));
    CSdkStat stat;
    stat.stop();
    stat.init(folder.path("busy"), 60);
    stat.updateStatFile();  // left after the first attempt
    EXPECT_FALSE(log.has("Rename stat file failed"));

    // In a sticky folder, such as /dev/shm, only its owner may replace a file.
    if (geteuid() != 0) GTEST_SKIP() << "needs files of two users";
    chmod(folder.path().c_str(), 01777);
    folder.write("foreign", "");
    ASSERT_EQ(seteuid(65534), 0);
    stat.init(folder.path("foreign"), 60);
    stat.updateStatFile();
    ASSERT_EQ(seteuid(0), 0);
    EXPECT_TRUE(log.has("Rename stat file failed"));
}

TEST(SdkMetricsTest, countsWhatIsOpen) {
    CSDKMetrics metrics;
    ObjectCollectionInfo read{.mode = ObjectCollectionRead}, write{.mode = ObjectCollectionWrite};
    EXPECT_EQ(metrics.addObjectCollection(read), 0u);
    EXPECT_EQ(metrics.addObjectCollection(write), 1u);
    EXPECT_EQ(metrics.size(ObjectCollectionRead), 1);
    EXPECT_EQ(metrics.size(ObjectCollectionWrite), 1);
    metrics.delObjectCollection(ObjectCollectionRead, 0);
    EXPECT_FALSE(metrics.isEmpty());
    metrics.delObjectCollection(ObjectCollectionWrite, 1);
    EXPECT_TRUE(metrics.isEmpty());
    metrics.addBucket("b");
    EXPECT_FALSE(metrics.isEmpty());
    metrics.delBucket("b");
    EXPECT_TRUE(metrics.isEmpty());
}

TEST(SdkMetricsTest, releaseWaitsForTheLastObject) {
    CSDKMetrics metrics;
    metrics.releaseMetrics();  // nothing to wait for
    metrics.addObjRef();
    metrics.addObjRef();
    std::atomic<bool> released{false};
    std::thread objects([&] {
        metrics.releseObj();
        Infra::CThread::sleep(20);  // time for a release that does not wait
        released = true;
        metrics.releseObj();
    });
    metrics.releaseMetrics();
    EXPECT_TRUE(released);
    objects.join();
}

TEST(SdkMetricsTest, failedNodesAreForgotten) {
    CSDKMetrics metrics;
    DataNodeId node;
    node.addr = "10.0.0.1";
    metrics.addErrorDN(node);
    metrics.addErrorDN(node);
    std::vector<DataNodeId> nodes;
    metrics.getErrorDN(nodes);
    ASSERT_EQ(nodes.size(), 2u);
    EXPECT_EQ(nodes[1].addr, "10.0.0.1");
    while (!nodes.empty()) {  // ten passes of the timer
        Infra::CThread::sleep(50);
        nodes.clear();
        metrics.getErrorDN(nodes);
    }
}

TEST(SdkMetricsDeathTest, openCollectionIsAFault) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    auto destroy = [] {
        Infra::setLogPrinter(+[](const char* text) { fputs(text, stderr); });
        CSDKMetrics metrics;
        metrics.addObjectCollection({.mode = ObjectCollectionWrite});
    };
    EXPECT_EXIT(destroy(), testing::KilledBySignal(SIGABRT), "Assert fail:m_total == 0, file");
}
