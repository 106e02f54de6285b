#include <algorithm>

#include "tests/storage/client/api/ClusterTest.h"

using namespace Norvale::ZELK;

namespace {

// Files that are read while they are written: strips of 64 bytes, ten in an object.
struct GrowingFilesTest : ClusterTest {
    GrowingFilesTest() : ClusterTest(6, {.piece = 16, .object = 640}) {}

    // Whole strips are stored when writing returns.
    CFile create(const char* path, std::string_view start) {
        CFile file = fileSystem.create(path, 4, 2, true);
        const uint32_t on = 1;
        EXPECT_TRUE(file.setOption(zelkOptSyncWrite, &on, sizeof on));
        EXPECT_TRUE(writeAll(file, start)) << lastError();
        return file;
    }
    static int64_t endOf(CFile& file) { return file.seek(0, FileLocationEnd) ? file.tell() : -1; }
    // Of the file made last; with the last data piece of each strip.
    DataNode& lastDataNode(size_t objectIndex) {
        const auto collection = cluster.metadata.collections().rbegin()->second;
        const LocatedObject& object = collection.objects.at(objectIndex);
        const int port = object.blocks[object.dataNum - 1].dataNode.port;
        return **std::ranges::find_if(cluster.nodes,
                                      [port](const auto& node) { return node->port() == port; });
    }
    int readRequests() const {
        int count = 0;
        for (const auto& node : cluster.nodes) count += node->count(2003);
        return count;
    }
    // What comes until the data nodes have been asked for more in vain, several times.
    std::string readStored(CFile& reader) const {
        std::string data;
        char bytes[100];
        for (int asked = readRequests(); readRequests() < asked + 24;) {
            const int length = reader.read(bytes, sizeof bytes);
            if (length < 0) return data + " error " + lastError();
            data.append(bytes, length);
            if (length > 0) asked = readRequests();
        }
        return data;
    }
};

// The metadata server counts an object as soon as its writer has asked for the next one.
TEST_F(GrowingFilesTest, aCountedObjectMayStillBeFilled) {
    const std::string data = randomData(700);
    CFile writer = create("b/x", std::string_view(data).substr(0, 576));
    CFile reader = fileSystem.open("b/x", FileModeRead);
    EXPECT_FALSE(reader.seek(600, FileLocationBegin));
    EXPECT_EQ(readStored(reader), data.substr(0, 576));
    ASSERT_TRUE(writeAll(writer, std::string_view(data).substr(576)));
    ASSERT_TRUE(writer.close()) << lastError();
    EXPECT_EQ(readAll(reader, 2000), data.substr(576));
}

// Data nodes don't know the blocks of an object that was asked for ahead before its first strip.
TEST_F(GrowingFilesTest, readerWaitsWhereAnObjectEnds) {
    const std::string data = randomData(700);
    CFile writer = create("b/x", std::string_view(data).substr(0, 640));
    CFile reader = fileSystem.open("b/x", FileModeRead);
    EXPECT_EQ(readStored(reader), data.substr(0, 640));
    ASSERT_TRUE(writeAll(writer, std::string_view(data).substr(640)));
    ASSERT_TRUE(writer.close()) << lastError();
    EXPECT_EQ(readAll(reader, 2000), data.substr(640));
}

// The blocks have been closed, the collection hasn't: nothing tells where rebuilt data end.
TEST_F(GrowingFilesTest, fillingOfTheLastStripIsNotRead) {
    const std::string data = randomData(600);
    CFile writer = fileSystem.create("b/x", 2, 1, true);
    EXPECT_TRUE(writeAll(writer, data));
    cluster.metadata.refuse(1004, -10000);
    EXPECT_FALSE(writer.close());
    CFile readers[] = {openToRead("b/x"), fileSystem.open("b/x", FileModeRead)};
    EXPECT_EQ(readAll(readers[0], 2000), data);
    lastDataNode(0).stop();
    EXPECT_EQ(readStored(readers[1]), data.substr(0, 576));
}

// Then the node with the last bytes goes away. What is rebuilt in their place is longer.
TEST_F(GrowingFilesTest, readerLearnsWhereItsFileWasClosed) {
    const std::string all = randomData(2000);
    for (size_t size : {380, 1020}) {
        SCOPED_TRACE(size);
        const std::string_view data = std::string_view(all).substr(0, size);
        const std::string path = "b/" + std::to_string(size);
        CFile writer = create(path.c_str(), data.substr(0, size - 20));
        CFile readers[] = {openToRead(path.c_str()), openToRead(path.c_str())};
        for (CFile& reader : readers) EXPECT_EQ(readAll(reader, 100), data.substr(0, 100));
        ASSERT_TRUE(writeAll(writer, data.substr(size - 20)));
        ASSERT_TRUE(writer.close()) << lastError();
        const auto length = static_cast<int64_t>(size);

        EXPECT_EQ(endOf(readers[0]), length);
        EXPECT_FALSE(readers[1].seek(length + 1, FileLocationBegin));
        EXPECT_EQ(getLastError(), -10006);
        EXPECT_EQ(readers[1].tell(), 100);
        EXPECT_TRUE(readers[1].seek(length - 1, FileLocationBegin)) << lastError();

        DataNode& last = lastDataNode(size / 640);
        last.stop();
        for (CFile& reader : readers) {
            ASSERT_TRUE(reader.seek(0, FileLocationBegin)) << lastError();
            EXPECT_TRUE(readAll(reader, 2000) == data) << lastError();
        }
        last.start();
    }
}

// The node doesn't say that its block is too short.
TEST_F(GrowingFilesTest, whatANodeLostIsReadBeforeTheFileIsClosed) {
    const std::string data = randomData(1920);
    CFile writer = create("b/x", std::string_view(data).substr(0, 320));
    CFile reader = openToRead("b/x");
    std::string got(640, 0);
    EXPECT_EQ(reader.read(got.data(), 100), 100);
    cluster.nodes[0]->refuse(2002, -70001);
    ASSERT_TRUE(writeAll(writer, std::string_view(data).substr(320)));
    EXPECT_EQ(reader.read(got.data() + 100, 540), 540);
    EXPECT_EQ(got, data.substr(0, 640));
}

// By a reader that has had an error before, so that it doesn't try again by itself.
TEST_F(GrowingFilesTest, whatANodeLostIsReadOnceTheFileIsClosed) {
    const std::string data = randomData(1000);
    for (size_t known : {100, 700}) {  // in the first and in the last object
        SCOPED_TRACE(known);
        const std::string path = "b/" + std::to_string(known);
        CFile writer = create(path.c_str(), std::string_view(data).substr(0, known + 60));
        CFile reader = openToRead(path.c_str());
        for (auto& node : cluster.nodes) node->refuse(2003, -70001, 2);
        char byte;
        EXPECT_EQ(reader.read(&byte, 1), -1);
        ASSERT_TRUE(reader.seek(0, FileLocationBegin)) << lastError();
        EXPECT_EQ(readAll(reader, known), data.substr(0, known));
        cluster.nodes[0]->refuse(2002, -70001);
        ASSERT_TRUE(writeAll(writer, std::string_view(data).substr(known + 60)));
        ASSERT_TRUE(writer.close()) << lastError();
        cluster.nodes[0]->behave();
        EXPECT_TRUE(readAll(reader, 2000) == data.substr(known)) << lastError();
    }
}

// Its writer asks for the next object when less than a fifth of the current one is left.
TEST_F(GrowingFilesTest, lengthIsWhatIsStored) {
    const std::string data = randomData(2000);
    for (size_t size : {320, 576, 640, 1216}) {
        const std::string path = "b/" + std::to_string(size);
        CFile writer = create(path.c_str(), std::string_view(data).substr(0, size));
        CFile reader = openToRead(path.c_str());
        FileStat stat{};
        ASSERT_TRUE(reader.stat(stat)) << lastError();
        EXPECT_TRUE(stat.isWriting);
        EXPECT_EQ(stat.length, size);
        EXPECT_EQ(endOf(reader), static_cast<int64_t>(size));
        ASSERT_TRUE(writeAll(writer, std::string_view(data).substr(size)));
        ASSERT_TRUE(writer.close());
        EXPECT_EQ(readAll(reader, 2000), data.substr(size));
    }
}

}  // namespace
