#include <gtest/gtest.h>

#include <future>

#include "storage/base/net/NetThread.h"
#include "storage/client/catalog/CatalogClient.h"
#include "storage/client/metadata/MdsClient.h"
#include "storage/client/session/ZelkError.h"
#include "storage/messages/ResponseTable.h"
#include "tests/storage/cluster/Cluster.h"
#include "tests/support/LogCapture.h"

using namespace Norvale;
using namespace Norvale::ZELK;
using namespace std::chrono_literals;

namespace {

constexpr uint32_t kTimeoutMs = 5000;

struct SessionsTest : testing::Test {
    static void SetUpTestSuite() {
        registerResponses();
        ASSERT_EQ(NetFramework::CNetThread::CreateThreadPool(4, false), 0);
    }
    static void TearDownTestSuite() { NetFramework::CNetThread::DestroyThreadPool(); }

    Config config(const char* password = "secret") const {
        return {.address = "127.0.0.1",
                .port = cluster.catalog.port(),
                .userName = "admin",
                .password = password};
    }
    ObjectSystemConfig objectConfig() const {
        return {.address = "127.0.0.1",
                .port = cluster.metadata.port(),
                .userName = "admin",
                .password = "secret",
                .userId = 7,
                .accessToken = MetadataServer::kToken};
    }

    Cluster cluster{3};
    MDSConfig mds;
};

TEST_F(SessionsTest, loginLeadsToTheMetadataServer) {
    auto catalog = CCatalogClient::create();
    ASSERT_TRUE(catalog->initialize(config(), kTimeoutMs, mds)) << getZOSLastError();
    EXPECT_EQ(mds.mdsPort, cluster.metadata.port());
    EXPECT_EQ(mds.userId, 7u);
    EXPECT_EQ(mds.accessMdsToken, MetadataServer::kToken);
    EXPECT_FALSE(catalog->initialize(config(), kTimeoutMs, mds));
    EXPECT_EQ(getZOSLastError(), kErrorUnsupported);

    CMDSClient objects;
    ASSERT_TRUE(objects.initialize(objectConfig(), kTimeoutMs)) << getZOSLastError();
    uint64_t bucketId = 0;
    ASSERT_EQ(objects.createBucket(bucketId), 0);
    EXPECT_TRUE(catalog->createBucket("videos", bucketId));
    uint64_t found = 0;
    EXPECT_TRUE(catalog->getBucket("videos", found));
    EXPECT_EQ(found, bucketId);
    EXPECT_FALSE(catalog->getBucket("none", found));
    EXPECT_EQ(getZOSLastError(), kErrorBucketMissing);
}

TEST_F(SessionsTest, refusedLoginTellsWhyAndLeavesNothingBehind) {
    struct {
        const char* password;
        int error;
    } cases[] = {{"", kErrorParameter}, {"wrong", -60001}};
    for (auto& each : cases) {
        auto catalog = CCatalogClient::create();
        EXPECT_FALSE(catalog->initialize(config(each.password), kTimeoutMs, mds));
        EXPECT_EQ(getZOSLastError(), each.error) << each.password;
    }
    cluster.catalog.stop();
    auto catalog = CCatalogClient::create();
    EXPECT_FALSE(catalog->initialize(config(), kTimeoutMs, mds));
    EXPECT_EQ(getZOSLastError(), kErrorCatalogNetwork);
}

TEST_F(SessionsTest, callsOutliveAShortLossOfTheLink) {
    auto catalog = CCatalogClient::create();
    ASSERT_TRUE(catalog->initialize(config(), kTimeoutMs, mds));
    ASSERT_TRUE(catalog->createBucket("videos", 1));
    // The answer is lost with the link; the request goes out again after the new login.
    cluster.catalog.fail(21014, {Fault::kCut}, 1);
    uint64_t id = 0;
    EXPECT_TRUE(catalog->getBucket("videos", id)) << getZOSLastError();
    EXPECT_EQ(id, 1u);
    EXPECT_EQ(cluster.catalog.count(21014), 2);
}

TEST_F(SessionsTest, strangeAnswersAreNoSuccess) {
    auto catalog = CCatalogClient::create();
    ASSERT_TRUE(catalog->initialize(config(), kTimeoutMs, mds));
    ASSERT_TRUE(catalog->createBucket("videos", 1));
    cluster.catalog.fail(21014, {Fault::kOtherClass}, 1);
    uint64_t id = 0;
    EXPECT_FALSE(catalog->getBucket("videos", id));
    EXPECT_EQ(getZOSLastError(), kErrorMessageParse);
    EXPECT_TRUE(catalog->getBucket("videos", id));
}

// What is asked while the server is away is answered once, well or not.
TEST_F(SessionsTest, allocationsGetExactlyOneCallback) {
    CMDSClient objects;
    ASSERT_TRUE(objects.initialize(objectConfig(), 2000));
    uint64_t bucketId = 0;
    ASSERT_EQ(objects.createBucket(bucketId), 0);
    ObjectCollectionInfo info;
    int16_t ecType = 0;
    ASSERT_TRUE(objects.getECType(2, 1, ecType));
    ASSERT_EQ(objects.createObjectCollection(bucketId, SingleFileCollection, ecType, &info), 0);

    auto allocate = [&] {
        auto outcome = std::make_shared<std::promise<int>>();
        EXPECT_EQ(objects.objectCollectionAllocStorageForWirte(
                      bucketId, info.ObjectCollectionId, 0,
                      [outcome](LocatedObject* object) {
                          outcome->set_value(object ? object->objectId : getZOSLastError());
                      }),
                  0);
        return outcome->get_future();
    };
    cluster.metadata.refuse(1003, kErrorDataNodesNotReady, 1);  // comes again at the next tick
    EXPECT_EQ(allocate().get(), 1);
    EXPECT_EQ(cluster.metadata.count(1003), 2);
    cluster.metadata.refuse(1003, -40008, 1);
    EXPECT_EQ(allocate().get(), -40008);

    LogCapture log;
    cluster.metadata.fail(1003, {Fault::kSilent});
    auto last = allocate();
    objects.close();
    EXPECT_EQ(last.get(), kErrorResponseTimeout);
    EXPECT_TRUE(log.has("Response NULL"));
    EXPECT_EQ(objects.objectCollectionAllocStorageForWirte(bucketId, info.ObjectCollectionId, 0,
                                                           [](LocatedObject*) {}),
              -1);
    EXPECT_TRUE(log.has("state 7 can not work"));
}

TEST_F(SessionsTest, whatCannotBeAskedExpires) {
    CMDSClient objects;
    ASSERT_TRUE(objects.initialize(objectConfig(), 2000));
    LogCapture log;
    cluster.metadata.stop();
    while (objects.getState() == ServerSession::loggedIn) std::this_thread::yield();
    std::promise<bool> outcome;
    ASSERT_EQ(objects.objectCollectionAllocStorageForRead(
                  1, 2, 0, 64, [&](LocatedObjects* found) { outcome.set_value(found); }),
              0);
    EXPECT_FALSE(outcome.get_future().get());
    EXPECT_TRUE(log.has("get read objects time out"));
}

TEST_F(SessionsTest, closeReturnsWhileOthersWaitForAnswers) {
    for (int round = 0; round < 20; ++round) {
        auto catalog = CCatalogClient::create();
        ASSERT_TRUE(catalog->initialize(config(), kTimeoutMs, mds));
        cluster.catalog.fail(21014, {Fault::kSilent});
        auto waiting = [&] {
            uint64_t id;
            return catalog->getBucket("videos", id);
        };
        auto first = std::async(std::launch::async, waiting);
        auto second = std::async(std::launch::async, waiting);
        if (round % 2) cluster.catalog.cut();
        catalog->close();
        EXPECT_FALSE(first.get());
        EXPECT_FALSE(second.get());
    }
}

}  // namespace
