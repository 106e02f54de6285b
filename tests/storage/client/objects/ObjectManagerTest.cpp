#include "storage/client/objects/ObjectManager.h"

#include <future>

#include "storage/protocol/wire/ErrorCode.h"
#include "tests/storage/client/objects/ObjectUser.h"
#include "tests/storage/cluster/Cluster.h"

using namespace Norvale::ZELK;

namespace {

const Layout kLayout{.dataNum = 2, .parityNum = 1, .pieceSize = 16, .objectSize = 64};

// Uses the manager as the stream of a collection does.
class ObjectManagerTest : public ObjectsTest {
  protected:
    struct Outcome {
        CObjectManager::ObjectPtr object;
        int result;
        int error;
    };

    ObjectManagerTest() {
        EXPECT_TRUE(mds->initialize({.address = "127.0.0.1",
                                     .port = cluster.metadata.port(),
                                     .userName = "admin",
                                     .password = "secret",
                                     .userId = 7,
                                     .accessToken = MetadataServer::kToken},
                                    2000));
        EXPECT_EQ(mds->createBucket(info.bucketId), 0);
        const uint64_t bucketId = info.bucketId;
        int16_t ecType = 0;
        EXPECT_TRUE(mds->getECType(kLayout.dataNum, kLayout.parityNum, ecType));
        EXPECT_EQ(mds->createObjectCollection(bucketId, SingleFileCollection, ecType, &info), 0);
        info.bucketId = bucketId;
        info.dataNum = kLayout.dataNum;
        info.parityNum = kLayout.parityNum;
        info.mode = ObjectCollectionWrite;
    }

    std::unique_ptr<CObjectManager> manager(ObjectCollectionMode mode) {
        ObjectCollectionInfo collection = info;
        collection.mode = mode;
        return std::make_unique<CObjectManager>(collection, mds, metrics, 2000);
    }

    static Outcome get(CObjectManager& manager) {
        std::promise<Outcome> later;
        Outcome now{};
        now.result = manager.getObject(now.object, [&](auto object, int result) {
            later.set_value({object, result, getZOSLastError()});
        });
        now.error = getZOSLastError();
        return now.result == CObjectManager::allocUnknown ? later.get_future().get() : now;
    }

    // Writes from the start on; the collection stays open.
    void write(const std::string& data) {
        auto writing = manager(ObjectCollectionWrite);
        for (size_t offset = 0; offset < data.size(); offset += kLayout.objectSize) {
            ASSERT_EQ(writing->allocObject(static_cast<int64_t>(offset)), 0);
            EXPECT_EQ(writing->allocObject(static_cast<int64_t>(offset)), 1);
            Outcome outcome = get(*writing);
            ASSERT_EQ(outcome.result, CObjectManager::allocSuccess) << outcome.error;
            ObjectUser user(kLayout, outcome.object);
            EXPECT_TRUE(user.write(std::string_view(data).substr(offset, kLayout.objectSize)));
        }
    }
    void closeCollection(size_t length) {
        const auto lastObject =
            static_cast<uint16_t>((length + kLayout.objectSize - 1) / kLayout.objectSize);
        EXPECT_EQ(mds->closeObjectCollection(info.bucketId, info.ObjectCollectionId, info.type,
                                             lastObject, ObjectCollectionWrite,
                                             static_cast<int64_t>(length)),
                  0);
    }

    Cluster cluster{6, {.piece = kLayout.pieceSize, .object = kLayout.objectSize}};
    std::shared_ptr<CMDSClient> mds = std::make_shared<CMDSClient>();
    ObjectCollectionInfo info;
};

TEST_F(ObjectManagerTest, objectsFollowOneAnother) {
    const std::string data = randomBytes(2 * kLayout.objectSize + 40);
    write(data);
    closeCollection(data.size());

    auto reading = manager(ObjectCollectionRead);
    std::string got;
    for (int64_t offset = 0; offset < 3 * 64; offset += 64) {
        ASSERT_EQ(reading->allocObject(offset), 0);
        Outcome outcome = get(*reading);
        ASSERT_EQ(outcome.result, CObjectManager::allocSuccess) << outcome.error;
        EXPECT_EQ(outcome.object->getLocatedObject().fileOffset, offset);
        ObjectUser user(kLayout, outcome.object);
        got += user.read(outcome.object->getLocatedObject().objectSize);
    }
    EXPECT_EQ(got, data);
    EXPECT_TRUE(reading->fileClosed());
    EXPECT_EQ(reading->fileLength(), int64_t(data.size()));

    ASSERT_EQ(reading->allocObject(3 * 64), 0);
    EXPECT_EQ(get(*reading).result, CObjectManager::allocNoObject);
}

TEST_F(ObjectManagerTest, objectRequestedAheadIsDropped) {
    write(randomBytes(64));
    closeCollection(64);
    for (bool isWaited : {false, true}) {
        auto reading = manager(ObjectCollectionRead);
        ASSERT_EQ(reading->allocObject(0), 0);
        EXPECT_TRUE(reading->hasAllocatedNextObject());
        if (isWaited) reading->clearObjects();
        EXPECT_EQ(reading->hasAllocatedNextObject(), !isWaited);
    }
}

TEST_F(ObjectManagerTest, failuresTellTheirReason) {
    write(randomBytes(64));
    closeCollection(64);
    const struct {
        const char* name;
        std::function<void()> spoil;
        int error;
    } cases[] = {
        {"refused", [&] { cluster.metadata.refuse(1005, -40008); }, -40008},
        {"another piece size", [&] { info.pieceSize = 8; }, kErrorMetadata},
        {"another object size", [&] { info.objectSize = 48; }, kErrorMetadata},
        {"another layout", [&] { info.dataNum = 1; }, kErrorMetadata},
        {"no object size", [&] { info.objectSize = 0; }, kErrorMetadata},
        {"no data nodes",
         [&] {
             for (auto& node : cluster.nodes) node->stop();
         },
         kErrorDataNodeNetwork},
        {"no answer", [&] { cluster.metadata.fail(1005, {Fault::kSilent}); },
         kErrorResponseTimeout},
    };
    const ObjectCollectionInfo good = info;
    for (const auto& each : cases) {
        each.spoil();
        auto reading = manager(ObjectCollectionRead);
        if (reading->allocObject(0) == 0) {
            const Outcome outcome = get(*reading);
            EXPECT_EQ(outcome.result, CObjectManager::allocFailed) << each.name;
            EXPECT_EQ(outcome.error, each.error) << each.name;
        } else {
            EXPECT_EQ(getZOSLastError(), each.error) << each.name;
        }
        cluster.metadata.behave();
        info = good;
    }
}

// A thread of the stream that does not know yet that the object is there asks for it again.
TEST_F(ObjectManagerTest, objectIsNotPreparedTwiceWhileItIsHandedOver) {
    auto writing = manager(ObjectCollectionWrite);
    mds->setTimeout(60000);
    cluster.metadata.stop();  // so that getObject has to wait
    ASSERT_EQ(writing->allocObject(0), 0);
    std::promise<std::pair<int, int>> results;
    CObjectManager::ObjectPtr none;
    ASSERT_EQ(writing->getObject(none,
                                 [&](auto object, int) {
                                     int same = writing->allocObject(0);
                                     int next = writing->allocObject(kLayout.objectSize);
                                     if (object) object->close();
                                     results.set_value({same, next});
                                 }),
              CObjectManager::allocUnknown);
    cluster.metadata.start();
    EXPECT_EQ(results.get_future().get(), std::pair(1, 0));
}

// A seek gives up the object that just came, and may need the same one for its new position.
TEST_F(ObjectManagerTest, readerMayAskAnewWhileAnObjectIsHandedOver) {
    write("recording");
    auto reading = manager(ObjectCollectionRead);
    mds->setTimeout(60000);
    cluster.metadata.stop();  // so that getObject has to wait
    ASSERT_EQ(reading->allocObject(0), 0);
    std::promise<int> again;
    CObjectManager::ObjectPtr none;
    ASSERT_EQ(reading->getObject(none,
                                 [&](auto object, int) {
                                     ASSERT_TRUE(object);
                                     object->close();
                                     again.set_value(reading->allocObject(0));
                                 }),
              CObjectManager::allocUnknown);
    cluster.metadata.start();
    EXPECT_EQ(again.get_future().get(), 0);
}

// A seek may only go where there is data.
TEST_F(ObjectManagerTest, offsetsAreCheckedAgainstWhatIsThere) {
    const auto isValid = [](CObjectManager& reading, uint64_t offset) {
        bool result = false;
        return reading.checkOffsetValidity(offset, result) == 0 ? int{result} : -1;
    };
    write(randomBytes(64 + 32));
    auto reading = manager(ObjectCollectionRead);
    EXPECT_EQ(isValid(*reading, 64), 1);
    EXPECT_EQ(isValid(*reading, 64 + 32), 1);
    EXPECT_EQ(isValid(*reading, 64 + 33), 0);
    EXPECT_EQ(isValid(*reading, 129), 0);

    // What has been prepared outlives a failed check.
    ASSERT_EQ(reading->allocObject(0), 0);
    cluster.metadata.refuse(1005, -40008);
    EXPECT_EQ(isValid(*reading, 129), -1);
    EXPECT_EQ(getZOSLastError(), -40008);
    Outcome outcome = get(*reading);
    ASSERT_EQ(outcome.result, CObjectManager::allocSuccess);
    reading->putObject(outcome.object);

    for (auto& node : cluster.nodes) node->stop();
    EXPECT_EQ(isValid(*reading, 64 + 32), -1);
    EXPECT_EQ(getZOSLastError(), kErrorDataNodeLimit);
}

// The size of the last object was not known yet when the server told of it.
TEST_F(ObjectManagerTest, objectEndsWhereItsCollectionWasClosed) {
    const std::string data = randomBytes(64 + 4);
    write(data);
    auto reading = manager(ObjectCollectionRead);
    bool isValid = false;
    ASSERT_EQ(reading->checkOffsetValidity(64 + 4, isValid), 0);
    closeCollection(data.size());
    ASSERT_EQ(reading->allocObject(128), 0);
    ASSERT_EQ(get(*reading).result, CObjectManager::allocNoObject);

    ASSERT_EQ(reading->allocObject(64), 0);
    Outcome outcome = get(*reading);
    ASSERT_EQ(outcome.result, CObjectManager::allocSuccess);
    ObjectUser user(kLayout, outcome.object);
    EXPECT_EQ(user.read(4), data.substr(64));
    EXPECT_EQ(user.error, 0);
    EXPECT_TRUE(user.isEnd);
}

}  // namespace
