#include <netinet/in.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <filesystem>
#include <future>

#include "storage/client/include/ZelkGlobalFileSystem.h"
#include "tests/storage/client/api/ClusterTest.h"
#include "tests/support/Shell.h"
#include "tests/support/TempFolder.h"
#include "tests/support/Wire.h"

using namespace Norvale::ZELK;

namespace {

using FileSystemTest = ClusterTest;

TEST_F(FileSystemTest, refusedLoginTellsWhyAndMayBeRepeated) {
    CZFileSystem other;
    EXPECT_FALSE(other.initialize(config("wrong")));
    EXPECT_EQ(getLastError(), -60001);
    EXPECT_FALSE(other.initialize(config("")));
    EXPECT_EQ(getLastError(), -10003);
    cluster.metadata.refuse(1008, -60009, 1);
    EXPECT_FALSE(other.initialize(config()));
    EXPECT_EQ(getLastError(), -60009);
    EXPECT_FALSE(other.getBucket("b").isValid());
    EXPECT_EQ(getLastError(), -10013);
    EXPECT_TRUE(other.initialize(config())) << lastError();
    EXPECT_TRUE(other.getBucket("b").isValid()) << lastError();
}

TEST_F(FileSystemTest, mistakesGiveTheirCodes) {
    CFile file;
    struct {
        const char* what;
        std::function<bool()> call;
        int error;
    } cases[] = {
        {"unknown bucket", [&] { return fileSystem.getBucket("none").isValid(); }, -80004},
        {"file in it", [&] { return fileSystem.create("none/x", 4, 2, true).isValid(); }, -80004},
        {"bucket name", [&] { return fileSystem.createBucket("a?b").isValid(); }, -10003},
        {"bucket name in Latin-1", [&] { return fileSystem.createBucket("B\xE4r").isValid(); },
         -10003},
        {"path without bucket", [&] { return fileSystem.create("x", 4, 2, true).isValid(); },
         -10003},
        {"long name",
         [&] {
             return fileSystem.open(("b/" + std::string(254, 'x')).c_str(), FileModeRead).isValid();
         },
         -10003},
        {"unknown file", [&] { return fileSystem.open("b/x", FileModeRead).isValid(); }, -80002},
        {"open to write", [&] { return fileSystem.open("b/x", FileModeWrite).isValid(); }, -10004},
        {"layout", [&] { return fileSystem.create("b/x", 5, 4, true).isValid(); }, -40003},
        {"rename over buckets", [&] { return fileSystem.rename("b/x", "c/x"); }, -10005},
        {"existing bucket", [&] { return fileSystem.createBucket("b").isValid(); }, -80005},
        {"empty file handle", [&] { return file.read(nullptr, 1) != -1; }, -10002},
        {"empty bucket handle", [&] { return CBucket().setCapacity(1); }, -10009},
    };
    for (auto& each : cases) {
        EXPECT_FALSE(each.call()) << each.what;
        EXPECT_EQ(getLastError(), each.error) << each.what;
    }
    EXPECT_TRUE(fileSystem.getBucket("b").isValid());
}

// The catalog has taken names with incomplete characters.
TEST_F(FileSystemTest, filesWithNamesThatNobodyMayGiveAnymoreStayWithinReach) {
    CFile file = fileSystem.create("b/new", 4, 2, true);
    EXPECT_TRUE(writeAll(file, "data"));
    EXPECT_TRUE(file.close());
    const std::string old = "M\xE4rz";  // its second character lacks bytes
    cluster.catalog.change([&](auto& buckets) {
        auto& files = buckets["b"].files;
        for (const std::string& name : {old, old + "2"}) files[name] = files["new"];
    });
    const std::string path = "b/" + old;
    EXPECT_TRUE(openToRead(path.c_str()).close());
    EXPECT_FALSE(fileSystem.rename("b/new", (path + "3").c_str()));
    EXPECT_EQ(getLastError(), -10003);
    EXPECT_TRUE(fileSystem.rename(path.c_str(), "b/March"));
    EXPECT_TRUE(fileSystem.remove((path + "2").c_str()));
}

// Nothing is left behind at the metadata server.
TEST_F(FileSystemTest, whatTheCatalogRefusesIsRemovedAgain) {
    size_t before = cluster.metadata.collections().size();
    cluster.catalog.refuse(21001, -80003, 1);
    EXPECT_FALSE(fileSystem.create("b/x", 4, 2, true).isValid());
    EXPECT_EQ(getLastError(), -80003);
    EXPECT_EQ(cluster.metadata.collections().size(), before);
}

// The answer is lost, and the repeated request refused because of its own success.
TEST_F(FileSystemTest, createIsNotUndoneWhenItsAnswerIsLost) {
    cluster.catalog.fail(21001, {Fault::kCut}, 1);
    CFile file = fileSystem.create("b/x", 4, 2, true);
    ASSERT_TRUE(file.isValid()) << lastError();
    EXPECT_EQ(cluster.catalog.count(21001), 2);
    EXPECT_TRUE(writeAll(file, "data"));
    EXPECT_TRUE(file.close());
    CFile reader = openToRead("b/x");
    EXPECT_EQ(readAll(reader, 10), "data");
}

TEST_F(FileSystemTest, whatIsDoneCountsAlsoWhenItsAnswerIsLost) {
    ASSERT_TRUE(fileSystem.create("b/x", 4, 2, true).close());
    struct {
        const char* what;
        uint16_t command;
        std::function<bool()> call;
        int refusal;  // when there is nothing to do
    } cases[] = {
        {"rename", 21005, [&] { return fileSystem.rename("b/x", "b/y"); }, -80002},
        {"remove", 21004, [&] { return fileSystem.remove("b/y"); }, -80002},
        {"removeBucket", 21013, [&] { return fileSystem.removeBucket("b"); }, -80004},
    };
    for (auto& each : cases) {
        cluster.catalog.fail(each.command, {Fault::kCut}, 1);
        EXPECT_TRUE(each.call()) << each.what << " " << lastError();
        EXPECT_EQ(cluster.catalog.count(each.command), 2) << each.what;
        EXPECT_FALSE(each.call()) << each.what;
        EXPECT_EQ(getLastError(), each.refusal) << each.what;
    }
}

TEST_F(FileSystemTest, closedFilesCountAlsoWhenTheAnswersAreLost) {
    CFile file = fileSystem.create("b/x", 4, 2, true);
    ASSERT_TRUE(writeAll(file, "data"));
    cluster.metadata.fail(1004, {Fault::kCut}, 1);
    cluster.catalog.fail(21003, {Fault::kCut}, 1);
    EXPECT_TRUE(file.close()) << lastError();
    EXPECT_EQ(cluster.metadata.count(1004), 2);
    EXPECT_EQ(cluster.catalog.count(21003), 2);
}

TEST_F(FileSystemTest, aFileIsClosedOnce) {
    for (bool isBig : {true, false}) {
        CFile file = fileSystem.create(isBig ? "b/big" : "b/small", 4, 2, isBig), copy = file;
        EXPECT_TRUE(writeAll(file, "data"));
        EXPECT_TRUE(file.close()) << lastError();
        const int closings = cluster.catalog.count(21003);
        EXPECT_FALSE(copy.close());
        EXPECT_EQ(getLastError(), -10002);
        EXPECT_EQ(cluster.catalog.count(21003), closings);
    }
}

TEST_F(FileSystemTest, aFileWrittenAnewIsNotClosedWithTheFormerLength) {
    const uint32_t timeout = 1000;
    fileSystem.setOption(zelkOptTimeout, &timeout, sizeof timeout);
    auto write = [&](const char* path, const char* data) {
        CFile file = fileSystem.create(path, 4, 2, false);
        EXPECT_TRUE(writeAll(file, data));
        return file;
    };
    auto closeUnanswered = [&](const char* path) {
        CFile file = write(path, "old");
        cluster.catalog.fail(21003, {Fault::kSilent}, 1);
        EXPECT_FALSE(file.close());
    };
    // The removal isn't answered either, and a file that is closed takes the name.
    EXPECT_TRUE(write("b/new", "anew").close()) << lastError();
    closeUnanswered("b/z");
    cluster.catalog.fail(21004, {Fault::kSilent}, 1);
    EXPECT_FALSE(fileSystem.remove("b/z"));
    EXPECT_TRUE(fileSystem.rename("b/new", "b/z")) << lastError();

    closeUnanswered("b/x");
    EXPECT_TRUE(fileSystem.remove("b/x")) << lastError();
    CFile x = write("b/x", "anew");
    closeUnanswered("b/y");
    EXPECT_TRUE(fileSystem.rename("b/y", "b/old")) << lastError();
    CFile y = write("b/y", "anew");
    const int heartbeats = cluster.catalog.count(21018);
    while (cluster.catalog.count(21018) < heartbeats + 2) std::this_thread::yield();
    for (CFile* file : {&x, &y}) EXPECT_TRUE(file->close()) << lastError();
    for (const char* path : {"b/x", "b/y", "b/z"}) {
        CFile reader = openToRead(path);
        EXPECT_EQ(readAll(reader, 10), "anew") << path;
    }
}

TEST_F(FileSystemTest, closeWaitsForOpenFilesAndHandlesOutliveIt) {
    CBucket bucket = fileSystem.getBucket("b");
    CFile file = fileSystem.create("b/x", 4, 2, true);
    EXPECT_FALSE(fileSystem.close());
    EXPECT_EQ(getLastError(), -10008);
    EXPECT_TRUE(writeAll(file, "data"));
    EXPECT_TRUE(file.close());
    EXPECT_TRUE(fileSystem.close()) << lastError();
    EXPECT_FALSE(bucket.isValid());

    CFile longer;
    {
        CZFileSystem other;
        ASSERT_TRUE(other.initialize(config()));
        longer = other.create("b/y", 2, 1, false);
    }
    EXPECT_TRUE(writeAll(longer, "more"));
    EXPECT_TRUE(longer.close()) << lastError();
    EXPECT_EQ(cluster.catalog.buckets()["b"].files["y"].length, 4);
}

// A writer that went away left the catalog without the file's length.
TEST_F(FileSystemTest, openingMendsTheCatalog) {
    CFile file = fileSystem.create("b/x", 4, 2, true);
    EXPECT_TRUE(writeAll(file, std::string(300, 'x')));
    cluster.catalog.refuse(21003, -80002, 1);
    EXPECT_FALSE(file.close());
    CFile reader = openToRead("b/x");
    EXPECT_EQ(readAll(reader, 1000).size(), 300u);
    auto known = cluster.catalog.buckets()["b"].files["x"];
    EXPECT_EQ(known.length, 300);
    EXPECT_TRUE(known.isClosed);
}

TEST_F(FileSystemTest, listenerLearnsOfALostServer) {
    struct Listener : IZELKListener {
        void onZELKStateChanged(CZFileSystem*, ZELKState state) override {
            std::lock_guard lock(mutex);
            states.push_back(state);
            changed.notify_all();
        }
        bool waitFor(std::vector<ZELKState> wanted) {
            std::unique_lock lock(mutex);
            return changed.wait_for(lock, std::chrono::seconds(20),
                                    [&] { return states == wanted; });
        }
        std::mutex mutex;
        std::condition_variable changed;
        std::vector<ZELKState> states;
    } listener;
    ClientLog log;
    fileSystem.setListener(&listener);
    cluster.metadata.stop();
    EXPECT_TRUE(listener.waitFor({ZELKStateDisconnected}));
    EXPECT_TRUE(log.has("mds state: 1 -> 2 (cs: 1)."));
    cluster.metadata.start();
    EXPECT_TRUE(listener.waitFor({ZELKStateDisconnected, ZELKStateConnected}));
    fileSystem.setListener(nullptr);
}

TEST_F(FileSystemTest, theLogTellsWhyContainersAreNotUsedAgain) {
    ClientLog log;
    cluster.catalog.refuse(21001, -80002, 1);
    EXPECT_FALSE(fileSystem.create("b/x", 4, 2, false).isValid());
    EXPECT_TRUE(log.has("pathName=b/x, remove invalid container"));

    for (uint16_t dataNum : {2, 4}) {
        const std::string path = "b/" + std::to_string(dataNum);
        CFile file = fileSystem.create(path.c_str(), dataNum, dataNum / 2, false);
        EXPECT_TRUE(writeAll(file, "data"));
        EXPECT_TRUE(file.close());
        EXPECT_FALSE(log.has("bucket b all containers is in use"));
        EXPECT_TRUE(openToRead(path.c_str()).close());
    }
    EXPECT_TRUE(log.has("bucket b all containers is in use"));  // that of the first file
}

TEST_F(FileSystemTest, aProgramMayExitWithoutClosingAnything) {
    CFile file = fileSystem.create("b/there", 4, 2, true);
    EXPECT_TRUE(writeAll(file, std::string(500, 'x')));
    EXPECT_TRUE(file.close());
    TempFolder folder;
    std::string command = "cd " + folder.path() + " && ASAN_OPTIONS=detect_leaks=0 timeout 30 " +
                          quoted(CARELESS_PROGRAM) + " " + std::to_string(cluster.catalog.port());
    EXPECT_EQ(system((command + " first").c_str()), 0);
    // Now with data on its way that no data node acknowledges.
    for (auto& node : cluster.nodes) node->fail(2002, {Fault::kSilent});
    EXPECT_EQ(system((command + " second").c_str()), 0);
}

// As in a container that runs at its limit for a moment. Root has no limit.
TEST(ShortageTest, aLoginWithoutThreadsFailsAndTheNextOneTriesThemAgain) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    auto logIn = [] {
        Cluster cluster;
        rlimit before;
        getrlimit(RLIMIT_NPROC, &before);
        const rlimit none = {.rlim_cur = 1, .rlim_max = before.rlim_max};
        setrlimit(RLIMIT_NPROC, &none);
        if (getuid() == 0 && setuid(65534) != 0) return 1;
        CZFileSystem fileSystem;
        const Config config{.address = "127.0.0.1",
                            .port = cluster.catalog.port(),
                            .userName = "admin",
                            .password = "secret"};
        if (fileSystem.initialize(config) || getLastError() != -10011) return 2;
        setrlimit(RLIMIT_NPROC, &before);
        return fileSystem.initialize(config) && fileSystem.close() ? 0 : 3;
    };
    EXPECT_EXIT(_exit(logIn()), testing::ExitedWithCode(0), "");
}

struct RegionsTest : ClusterTest {
    void SetUp() override { std::filesystem::current_path(folder.path()); }
    void TearDown() override { std::filesystem::current_path("/"); }

    Config locationConfig() const {
        return {.address = "127.0.0.1",
                .port = cluster.location.port(),
                .userName = "admin",
                .password = "secret",
                .defaultRegion = "here"};
    }
    TempFolder folder;
};

TEST_F(RegionsTest, regionsComeFromTheServiceAndWithoutItFromTheCache) {
    cluster.location.record();
    CZGlobalFileSystem global;
    ASSERT_TRUE(global.initialize(locationConfig(), false));
    EXPECT_EQ(cluster.location.takeRecords(),
              (ClusterServer::Records{{6201, wire("s'' s'' s''")}, {6202, wire("1:0 s''")}}));
    EXPECT_EQ(folder.read("log/regioncache.log"),
              "127.0.0.1/" + std::to_string(cluster.catalog.port()) + "/here");
    CZFileSystem* here = global.getFileSystem(nullptr);
    ASSERT_TRUE(here);
    EXPECT_EQ(global.getFileSystem("here"), here);
    EXPECT_FALSE(global.getFileSystem("there"));
    EXPECT_TRUE(here->createBucket("b").isValid());
    CRegionList regions;
    ASSERT_TRUE(global.listRegion(regions));
    ASSERT_EQ(regions.size(), 1u);
    EXPECT_EQ(regions.getName(0), "here");

    here->close();
    CZFileSystem* again = global.getFileSystem("here");
    ASSERT_TRUE(again);
    EXPECT_TRUE(again->getBucket("b").isValid());

    cluster.location.stop();
    CZGlobalFileSystem offline;
    ASSERT_TRUE(offline.initialize(locationConfig(), false));
    EXPECT_TRUE(offline.getFileSystem("here")->close());
    again->close();
}

// The connections of this process to that port.
int linksTo(uint16_t port) {
    int links = 0;
    for (const auto& entry : std::filesystem::directory_iterator("/proc/self/fd")) {
        sockaddr_in peer{};
        socklen_t size = sizeof peer;
        const int descriptor = std::stoi(entry.path().filename());
        if (getpeername(descriptor, reinterpret_cast<sockaddr*>(&peer), &size) == 0)
            links += ntohs(peer.sin_port) == port;
    }
    return links;
}

// Which one proves the login is up to the library: who only lists the regions, or uses another one,
// can't close it.
TEST_F(RegionsTest, aRegionThatNobodyGotIsClosedWithTheRest) {
    CZFileSystem* got = nullptr;
    for (bool isUsed : {false, true}) {
        CZGlobalFileSystem global;
        ASSERT_TRUE(global.initialize(locationConfig(), false));
        if (isUsed) got = global.getFileSystem("here");
    }
    EXPECT_EQ(linksTo(cluster.catalog.port()), 1);
    EXPECT_TRUE(got->close());
}

// Also if its user got it before the login was proved.
TEST_F(RegionsTest, aRegionThatSomebodyGotStaysOpen) {
    CZFileSystem* got = nullptr;
    {
        CZGlobalFileSystem global;
        cluster.location.stop();
        EXPECT_FALSE(global.initialize(locationConfig(), false));
        cluster.location.start();
        got = global.getFileSystem("here");
        ASSERT_TRUE(got);
        EXPECT_TRUE(global.initialize(locationConfig(), false));
    }
    EXPECT_EQ(linksTo(cluster.catalog.port()), 1);
    EXPECT_TRUE(got->close());
}

TEST_F(RegionsTest, aRegionThatRefusesTheUserIsAskedOnce) {
    cluster.location.addRegion("there", cluster.catalog.port());
    Config config = locationConfig();
    config.password = "wrong";
    CZGlobalFileSystem global;
    EXPECT_FALSE(global.initialize(config, false));
    EXPECT_EQ(getLastError(), -60001);
    EXPECT_EQ(cluster.catalog.count(21010), 2 * 2);  // each login has two steps
}

TEST_F(RegionsTest, aRegionInTroubleIsAskedAgain) {
    cluster.catalog.refuse(21010, -80009, 1);
    CZGlobalFileSystem global;
    ASSERT_TRUE(global.initialize(locationConfig(), false));
    EXPECT_TRUE(global.getFileSystem("here")->close());
}

TEST_F(RegionsTest, regionsNeedNoCache) {
    std::filesystem::create_directories("log/regioncache.log");  // no file can be written there
    CZGlobalFileSystem global;
    ASSERT_TRUE(global.initialize(locationConfig(), false));
    CRegionList regions;
    EXPECT_TRUE(global.listRegion(regions));
    EXPECT_TRUE(global.getFileSystem("here")->close());
}

TEST(RegionNamesTest, splitAndConcat) {
    CZGlobalFileSystem::ZelkRegionFileName parts;
    ASSERT_TRUE(CZGlobalFileSystem::split("r1:b/x", parts));
    EXPECT_STREQ(parts.region, "r1");
    EXPECT_STREQ(parts.bucket, "b");
    EXPECT_STREQ(parts.file, "x");
    char name[256];
    ASSERT_TRUE(CZGlobalFileSystem::concat(parts, name, sizeof name));
    EXPECT_STREQ(name, "r1:b/x");
    EXPECT_FALSE(CZGlobalFileSystem::concat(parts, name, 255));
    for (std::string bad : {std::string("b/x"), std::string("r:x"), "r:b/" + std::string(300, 'x')})
        EXPECT_FALSE(CZGlobalFileSystem::split(bad.c_str(), parts)) << bad;
}

}  // namespace
