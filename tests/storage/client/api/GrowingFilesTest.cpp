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
};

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
