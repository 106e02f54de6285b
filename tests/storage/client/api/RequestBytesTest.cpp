#include <algorithm>
#include <chrono>
#include <thread>

#include "tests/storage/client/api/ClusterTest.h"
#include "tests/support/Wire.h"

using namespace Norvale::ZELK;

namespace {

// What a cluster is asked, byte for byte. The bucket of the fixture has the id 1001; what is made
// after it has the ids from 1002 on.
struct RequestBytesTest : ClusterTest {
    struct Expected {
        uint16_t command;
        std::string body;
    };

    void SetUp() override {
        ClusterTest::SetUp();
        cluster.catalog.record();
        cluster.metadata.record();
        cluster.nodes[0]->record();
    }
    static void expect(ClusterServer& server, const std::vector<Expected>& expected) {
        // A node may still have its last request to read when the others' answers have sufficed.
        ClusterServer::Records records = server.takeRecords();
        const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(10);
        while (records.size() < expected.size() && std::chrono::steady_clock::now() < deadline) {
            std::this_thread::yield();
            std::ranges::move(server.takeRecords(), std::back_inserter(records));
        }
        for (size_t i = 0; i < std::min(records.size(), expected.size()); ++i) {
            EXPECT_EQ(records[i].first, expected[i].command);
            EXPECT_TRUE(records[i].second == wire(expected[i].body)) << expected[i].command;
        }
        EXPECT_EQ(records.size(), expected.size());
    }
};

TEST_F(RequestBytesTest, aBigFileIsWrittenAndRead) {
    CFile file = fileSystem.create("b/x", 4, 2, true);
    ASSERT_TRUE(writeAll(file, std::string(36, 'a')));
    ASSERT_TRUE(file.close());
    expect(cluster.catalog, {{21014, "s'b'"},
                             {21001, "s'b' s'x' 8:1001 8:1002 8:0 1:0"},
                             {21003, "s'b' s'x' 8:1001 8:1002 8:36 1:0"}});
    expect(cluster.metadata, {{1013, "8:1001"},
                              {1001, "8:1001 1:0 2:4"},
                              {1003, "8:1002 8:0 8:1001 4:0"},
                              {1004, "8:1001 8:1002 8:36 2:1 2:2"}});
    const std::string block = "4:15 8:1002 2:1 1:0 ", storage = cluster.nodes[0]->id().storageId;
    expect(*cluster.nodes[0],
           {{2001, "1:4 1:2 1:4 1:0 4:16 8:0 8:16 " + block + "s'" + storage + "' 8:0"},
            {2002, block + "4:0 1:0 4:16 s'aaaaaaaaaaaaaaaa' 4:0 4:0 4:0 4:0"},
            {2002, block + "4:16 1:1 4:0 4:0 4:0 4:0 4:0 4:0"}});

    CFile reader = openToRead("b/x");
    EXPECT_EQ(readAll(reader, 100).size(), 36u);
    expect(cluster.catalog, {{21006, "s'b' s'x'"}});
    expect(cluster.metadata, {{1005, "8:1001 8:1002 8:0 8:4294967296 1:1"}});
    expect(*cluster.nodes[0], {{2003, block + "4:16 4:0"}});
}

TEST_F(RequestBytesTest, badBlocksAreReported) {
    CFile file = fileSystem.create("b/x", 4, 2, true);
    ASSERT_TRUE(writeAll(file, "data"));
    ASSERT_TRUE(file.close());
    int reports = 0;
    for (auto [error, type] : {std::pair{-70003, "4:0 "}, {-70006, "4:1 "}}) {
        cluster.nodes[0]->refuse(2003, error, 1);
        CFile reader = openToRead("b/x");
        cluster.metadata.takeRecords();
        EXPECT_EQ(readAll(reader, 4), "data");
        for (++reports; cluster.metadata.count(6001) < reports;) std::this_thread::yield();
        expect(cluster.metadata,
               {{6001, type + std::string("4:1 4:31 4:15 8:1002 2:1 1:0 8:0 4:0")}});
    }
}

TEST_F(RequestBytesTest, aSmallFileFillsItsContainer) {
    CFile file = fileSystem.create("b/x", 4, 2, false);
    ASSERT_TRUE(writeAll(file, "data"));
    ASSERT_TRUE(file.close());
    expect(cluster.catalog, {{21014, "s'b'"},
                             {21001, "s'b' s'x' 8:1001 8:1002 8:0 1:1"},
                             {21003, "s'b' s'x' 8:1001 8:1002 8:4 1:1"}});
    expect(cluster.metadata, {{1013, "8:1001"},
                              {1016, "8:1001 1:0 2:4"},
                              {1003, "8:1002 8:0 8:1001 4:0"},
                              {1004, "8:1001 8:1002 8:64 2:1 2:2"}});
}

TEST_F(RequestBytesTest, aFileThatItsWriterLeftOpenIsClosed) {
    CFile file = fileSystem.create("b/x", 4, 2, true);
    ASSERT_TRUE(writeAll(file, "data"));
    cluster.catalog.refuse(21003, -80002, 1);
    EXPECT_FALSE(file.close());
    cluster.catalog.takeRecords();
    cluster.metadata.takeRecords();
    EXPECT_TRUE(openToRead("b/x").isValid());
    expect(cluster.catalog, {{21006, "s'b' s'x'"},
                             {21008, "s'b' s'x' 8:1001 8:1002 1:1 8:4 4:1700000000"},
                             {21006, "s'b' s'x'"}});
    expect(cluster.metadata, {{1005, "8:1001 8:1002 8:0 8:4294967296 1:1"}, {1007, "8:1002"}});
}

TEST_F(RequestBytesTest, namesAndBuckets) {
    CBucket bucket = fileSystem.getBucket("b");
    CFileList files;
    CNameList names;
    CToken token;
    uint64_t capacity, used;
    EXPECT_TRUE(bucket.list("a", "z", 10, files));
    EXPECT_TRUE(bucket.list("a", nullptr, 10, names));
    EXPECT_TRUE(bucket.list("d/", "/", "e", 10, files));
    EXPECT_TRUE(fileSystem.listBucket(token, 10, names));
    EXPECT_TRUE(bucket.setCapacity(5));
    EXPECT_TRUE(bucket.getCapacity(capacity, used));
    EXPECT_TRUE(bucket.setPrivilege(AccessPrivilege2));
    EXPECT_FALSE(fileSystem.rename("b/x", "b/y"));
    EXPECT_FALSE(fileSystem.remove("b/x"));
    EXPECT_TRUE(fileSystem.removeBucket("b"));
    expect(cluster.catalog, {{21014, "s'b'"},
                             {21016, "s'b' s'b/a' s'b/z' 8:1001 4:10 1:1"},
                             {21016, "s'b' s'b/a' s'' 8:1001 4:10 1:0"},
                             {21019, "s'b' s'b/d/' s'' s'b/e' 8:1001 4:10 1:1"},
                             {21015, "4:1 4:10"},
                             {21020, "s'b' 8:5"},
                             {21022, "s'b'"},
                             {21021, "s'b' 1:2"},
                             {21005, "s'b' s'x' s'y'"},
                             {21004, "s'b' s'x'"},
                             {21013, "s'b'"}});
}

}  // namespace
