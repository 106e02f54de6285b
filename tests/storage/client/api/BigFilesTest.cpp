#include <atomic>
#include <future>

#include "tests/storage/client/api/ClusterTest.h"

using namespace Norvale::ZELK;

namespace {

#ifdef __SANITIZE_THREAD__  // which makes all this twenty times slower
constexpr size_t kSize = 10 << 20;
#else
constexpr size_t kSize = 20 << 20;
#endif

struct BigFilesTest : ClusterTest {
    BigFilesTest() : ClusterTest(7, {.piece = 65536, .object = 4 << 20}) {}

    void write(const char* path) {
        CFile file = fileSystem.create(path, 4, 2, true);
        ASSERT_TRUE(file.isValid()) << lastError();
        ASSERT_TRUE(writeAll(file, data)) << lastError();
        ASSERT_TRUE(file.close()) << lastError();
    }
    void expectWhole(const char* path) {
        CFile file = openToRead(path);
        ASSERT_TRUE(file.isValid()) << lastError();
        EXPECT_TRUE(readAll(file, data.size() + 1) == data) << lastError();
    }

    const std::string data = randomData(kSize + 1);
};

TEST_F(BigFilesTest, whatIsWrittenIsReadBack) {
    write("b/big");
    expectWhole("b/big");
    CFile file = openToRead("b/big");
    std::mt19937 random(2);
    for (int i = 0; i < 50; ++i) {
        size_t offset = random() % data.size(), size = random() % 300000;
        ASSERT_TRUE(file.seek(static_cast<int64_t>(offset), FileLocationBegin)) << lastError();
        ASSERT_TRUE(readAll(file, size) == data.substr(offset, size)) << offset;
    }
    FileStat stat;
    ASSERT_TRUE(file.stat(stat));
    EXPECT_EQ(stat.length, data.size());
    EXPECT_FALSE(stat.isWriting);
    EXPECT_EQ(stat.dataNum, 4);
}

TEST_F(BigFilesTest, answersMayComeTwiceAndTheCacheBeOfAnySize) {
    const uint32_t cacheSize = UINT32_MAX, limit = 8;
    fileSystem.setOption(zelkOptCacheSize, &cacheSize, sizeof cacheSize);
    fileSystem.setOption(zelkOptConcurrentLimit, &limit, sizeof limit);
    for (auto& node : cluster.nodes)
        for (uint16_t cmd : {2001, 2002, 2003}) node->fail(cmd, {Fault::kTwice});
    for (uint16_t cmd : {1003, 1004, 1005}) cluster.metadata.fail(cmd, {Fault::kTwice});
    for (uint16_t cmd : {21001, 21003, 21006}) cluster.catalog.fail(cmd, {Fault::kTwice});
    write("b/big");
    expectWhole("b/big");
}

TEST_F(BigFilesTest, afterAJumpReadingAheadGrowsWithWhatIsRead) {
    const uint32_t limit = 20;
    fileSystem.setOption(zelkOptConcurrentLimit, &limit, sizeof limit);
    write("b/big");
    auto piecesAskedFor = [this](size_t size) {
        auto count = [this] {
            int sum = 0;
            for (auto& node : cluster.nodes) sum += node->count(2003);
            return sum;
        };
        const int before = count();
        CFile file = openToRead("b/big");
        EXPECT_TRUE(file.seek(4 << 20, FileLocationBegin)) << lastError();
        EXPECT_TRUE(readAll(file, size) == data.substr(4 << 20, size)) << lastError();
        EXPECT_TRUE(file.close());  // once all is answered
        return count() - before;
    };
    EXPECT_EQ(piecesAskedFor(1), 4);
    EXPECT_GE(piecesAskedFor(2 << 20), 32 + 8);
}

// The next object is asked for ahead, and the metadata server puts that off.
TEST_F(BigFilesTest, aClosedFileIsGivenNoMoreObjects) {
    CFile file = fileSystem.create("b/x", 4, 2, true);
    ASSERT_TRUE(writeAll(file, data.substr(0, 1 << 20)));
    const uint32_t on = 1;
    file.setOption(zelkOptSyncWrite, &on, sizeof on);
    cluster.metadata.refuse(1003, -40021, 1);
    ASSERT_TRUE(writeAll(file, data.substr(0, 5 << 19)));
    ASSERT_TRUE(file.close()) << lastError();
    EXPECT_EQ(cluster.metadata.count(1003), 3);
    EXPECT_EQ(cluster.metadata.commands().back(), 1004);
}

TEST_F(BigFilesTest, anyTwoNodesMayBeGone) {
    write("b/big");
    for (size_t first = 0; first < cluster.nodes.size(); ++first) {
        size_t second = (first + 1 + first % 3) % cluster.nodes.size();
        cluster.nodes[first]->stop();
        cluster.nodes[second]->stop();
        expectWhole("b/big");
        cluster.nodes[first]->start();
        cluster.nodes[second]->start();
    }
}

TEST_F(BigFilesTest, nodesGoWhileAFileIsRead) {
    write("b/big");
    CFile file = openToRead("b/big");
    std::string start = readAll(file, 5 << 20);
    cluster.nodes[1]->stop();
    cluster.nodes[4]->stop();
    EXPECT_TRUE(start + readAll(file, data.size()) == data) << lastError();
}

TEST_F(BigFilesTest, whatComesBeforeAnErrorIsRead) {
    write("b/big");
    for (auto& node : cluster.nodes)
        node->change([](const BlockIndex& index, DataNode::Block& block) {
            if (index.objectId == 3 && index.blockId < 3) block.data.clear();
        });
    CFile file = openToRead("b/big");
    std::string got(data.size(), 0);
    const int length = file.read(got.data(), static_cast<uint32_t>(got.size()));
    EXPECT_EQ(length, 8 << 20);
    EXPECT_EQ(file.tell(), length);
    EXPECT_TRUE(got.compare(0, 8 << 20, data, 0, 8 << 20) == 0);
    EXPECT_EQ(file.read(got.data(), 1), -1);
}

TEST_F(BigFilesTest, aNodeDiesWhileAFileIsWritten) {
    struct Listener : IFileListener {
        void onFileStateChanged(CFile*, FileState state) override {
            worst = std::max<int>(worst, state);
        }
        std::atomic<int> worst{0};
    } listener;
    CFile file = fileSystem.create("b/big", 4, 2, true);
    file.setListener(&listener);
    std::string_view rest = data;
    ASSERT_TRUE(writeAll(file, rest.substr(0, 6 << 20)));
    cluster.nodes[2]->stop();
    ASSERT_TRUE(writeAll(file, rest.substr(6 << 20))) << lastError();
    ASSERT_TRUE(file.close()) << lastError();
    EXPECT_EQ(listener.worst, FileStateDegraded);
    expectWhole("b/big");
    // Back with a block that is too short, which its reader reports.
    cluster.nodes[2]->start();
    expectWhole("b/big");
}

TEST_F(BigFilesTest, callsGoOnWhenTheServersLinksAreCut) {
    auto cut = [this] {
        cluster.catalog.cut();
        cluster.metadata.cut();
    };
    std::string_view rest = data;
    cut();
    CFile file = fileSystem.create("b/big", 4, 2, true);
    ASSERT_TRUE(writeAll(file, rest.substr(0, 7 << 20))) << lastError();
    cut();
    ASSERT_TRUE(writeAll(file, rest.substr(7 << 20))) << lastError();
    cut();
    ASSERT_TRUE(file.close()) << lastError();
    cut();
    expectWhole("b/big");
}

// A node that refuses one piece keeps a block that is too short, and doesn't say so.
TEST_F(BigFilesTest, aFileIsReadWhileItIsWrittenToAFullNode) {
    CFile writer = fileSystem.create("b/live", 4, 2, true);
    std::string_view rest = data;
    uint32_t isSync = 1;  // the nodes know the file before it is read
    writer.setOption(zelkOptSyncWrite, &isSync, sizeof isSync);
    ASSERT_TRUE(writeAll(writer, rest.substr(0, 1 << 20)));
    isSync = 0;
    writer.setOption(zelkOptSyncWrite, &isSync, sizeof isSync);
    CFile reader = openToRead("b/live");
    std::string got = readAll(reader, 1 << 19);
    for (int i : {0, 1}) cluster.nodes[i]->refuse(2002, -70001);
    ASSERT_TRUE(writeAll(writer, rest.substr(1 << 20, 2 << 20)));
    auto reading = std::async(std::launch::async, [&] { return readAll(reader, 5 << 19); });
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    ASSERT_TRUE(writer.close()) << lastError();
    EXPECT_TRUE(got + reading.get() == rest.substr(0, 3 << 20));
}

TEST_F(BigFilesTest, aFileIsReadWhileItIsWritten) {
    CFile writer = fileSystem.create("b/live", 4, 2, true);
    std::string_view rest = data;
    ASSERT_TRUE(writeAll(writer, rest.substr(0, 9 << 20)));
    auto reading = std::async(std::launch::async, [&] {
        CFile reader = openToRead("b/live");
        std::string got;
        while (got.size() < data.size()) {
            std::string more = readAll(reader, std::min<size_t>(1 << 20, data.size() - got.size()));
            if (more.empty()) break;
            got += more;
        }
        return got;
    });
    ASSERT_TRUE(writeAll(writer, rest.substr(9 << 20)));
    ASSERT_TRUE(writer.close());
    std::string got = reading.get();
    EXPECT_EQ(got.size(), data.size());
    EXPECT_TRUE(got == data);
}

}  // namespace
