#include "platform/infra/File.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <map>
#include <set>

#include "platform/infra/FileDefaultOpt.h"
#include "platform/infra/Log.h"
#include "platform/infra/Log2.h"
#include "tests/support/FullDisk.h"
#include "tests/support/TempFolder.h"

namespace {

using namespace Norvale::Infra;

// Collects what the runtime logs.
class LogCatcher {
  public:
    LogCatcher() { setLogPrinter(LogPrinter(&LogCatcher::add, this)); }
    ~LogCatcher() { setLogPrinter({}); }
    void add(const char* text) { m_text += text; }
    const std::string& text() const { return m_text; }

  private:
    std::string m_text;
};

template <class File>
class Files : public testing::Test {
  protected:
    std::string readAll(const std::string& name) { return m_folder.read(name); }

    TempFolder m_folder;
    File m_file;
};
using Classes = testing::Types<CLfsFile, CFile>;
TYPED_TEST_SUITE(Files, Classes);

TYPED_TEST(Files, OpensInTheModeOfItsFlags) {
    using File = TypeParam;
    const std::string path = this->m_folder.path("a");
    struct {
        uint32_t flags;
        bool opened;            // when the file exists
        bool created;           // when it does not
        std::string afterText;  // "old" after writing "xy" at the position that open left
        unsigned length;
    } cases[] = {
        {File::modeRead, true, false, "old", 3},
        {File::modeWrite, true, true, "xy", 0},
        {File::modeWrite | File::modeCreate, true, true, "xy", 0},
        {File::modeWrite | File::modeNoTruncate, true, true, "oldxy", 3},
        {File::modeReadWrite, true, false, "xyd", 3},
        {File::modeReadWrite | File::modeCreate, true, true, "xy", 0},
        {File::modeReadWrite | File::modeCreate | File::modeNoTruncate, true, true, "oldxy", 3},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.flags);
        File::remove(path.c_str());
        EXPECT_EQ(this->m_file.open(path.c_str(), c.flags), c.created);
        this->m_file.close();

        this->m_folder.write("a", "old");
        ASSERT_EQ(this->m_file.open(path.c_str(), c.flags), c.opened);
        EXPECT_EQ(this->m_file.getLength(), c.length);
        LogCatcher silent;
        this->m_file.write("xy", 2);
        this->m_file.close();
        EXPECT_EQ(this->readAll("a"), c.afterText);
    }
}

TYPED_TEST(Files, KeepsItsPositionThroughReadingWritingAndSeeking) {
    using File = TypeParam;
    File& file = this->m_file;
    const std::string path = this->m_folder.write("a", "0123456789");
    ASSERT_TRUE(file.open(path.c_str(), File::modeReadWrite));
    char bytes[16] = {};
    EXPECT_EQ(file.read(bytes, 3), 3);
    EXPECT_EQ(file.write("AB", 2), 2) << "directly after reading";
    EXPECT_EQ(file.getPosition(), 5u);
    EXPECT_EQ(file.read(bytes, 2), 2) << "directly after writing";
    EXPECT_STREQ(bytes, "562");
    EXPECT_EQ(file.seek(-1, File::end), 9);
    EXPECT_EQ(file.seek(-4, File::current), 5);
    EXPECT_EQ(file.seek(-1, File::begin), 0) << "refused";
    EXPECT_EQ(file.getPosition(), 5u);
    EXPECT_EQ(file.seek(20, File::begin), 20);
    EXPECT_GE(file.puts("end\n"), 0);
    EXPECT_EQ(file.getLength(), 24u);
    file.seek(20, File::begin);
    EXPECT_STREQ(file.gets(bytes, sizeof bytes), "end\n");
    EXPECT_EQ(file.gets(bytes, sizeof bytes), nullptr);
    EXPECT_TRUE(file.flush());
    EXPECT_EQ(this->readAll("a"), std::string("012AB56789") + std::string(10, '\0') + "end\n");
}

TYPED_TEST(Files, GatheredWritesStandInOrderWithTheOthers) {
    using File = TypeParam;
    File& file = this->m_file;
    ASSERT_TRUE(
        file.open(this->m_folder.path("a").c_str(), File::modeReadWrite | File::modeCreate));
    const io_vec parts[] = {{"two ", 4}, {"three ", 6}};
    file.write("one ", 4);
    EXPECT_EQ(file.writev(parts, 2), 10);
    EXPECT_EQ(file.getPosition(), 14u);
    file.write("four", 4);
    char bytes[5] = {};
    file.seek(4, File::begin);
    EXPECT_EQ(file.read(bytes, 4), 4);
    EXPECT_EQ(file.writev(parts, 1), 4) << "behind what was read, not behind what was buffered";
    file.close();
    EXPECT_EQ(this->readAll("a"), "one two two e four");
}

TYPED_TEST(Files, LoadsAWholeFile) {
    TypeParam& file = this->m_file;
    const std::string content(100000, 'x');
    const std::string path = this->m_folder.write("a", content);
    uint8_t* bytes = file.load(path.c_str());
    ASSERT_NE(bytes, nullptr);
    EXPECT_EQ(std::string(bytes, bytes + content.size()), content);
    EXPECT_DEATH(file.load(path.c_str()), "!m_internal->m_buffer");
    file.unload();
    EXPECT_FALSE(file.isOpen());

    EXPECT_EQ(file.load(this->m_folder.write("empty", "").c_str()), nullptr);
    EXPECT_TRUE(file.isOpen());
    EXPECT_EQ(file.load(this->m_folder.path("none").c_str()), nullptr);
    EXPECT_FALSE(file.isOpen());
}

TYPED_TEST(Files, AClosedFileDoesNothing) {
    TypeParam& file = this->m_file;
    char bytes[4];
    EXPECT_EQ(file.read(bytes, 4), -1);
    EXPECT_EQ(file.write(bytes, 4), -1);
    EXPECT_EQ(file.writev(nullptr, 0), -1);
    EXPECT_EQ(file.seek(4, TypeParam::begin), 0);
    EXPECT_EQ(file.getLength(), 0u);
    EXPECT_EQ(file.puts("x"), 0);
    EXPECT_EQ(file.gets(bytes, 4), nullptr);
    EXPECT_FALSE(file.flush());
    file.close();
}

TEST(LfsFile, LogsAShortRead) {
    TempFolder folder;
    CLfsFile file;
    ASSERT_TRUE(file.open(folder.write("a", std::string(500, 'x')).c_str(), CLfsFile::modeRead));
    LogCatcher log;
    char bytes[1000];
    EXPECT_EQ(file.read(bytes, 1000), 500);
    EXPECT_EQ(file.getPosition(), 500u);
    EXPECT_THAT(log.text(), testing::HasSubstr(
                                "fread get error,total 1000 has read 500,expected 500 return 0\n"));
    EXPECT_EQ(file.gets(bytes, 2147483648), nullptr);
    EXPECT_THAT(log.text(), testing::HasSubstr("NORVALE_MAX_INT_VALUE"));
}

TEST(LfsFile, TellsThatTheDiskIsFull) {
    CLfsFile file;
    if (!file.open("/dev/full", CLfsFile::modeWrite)) GTEST_SKIP() << "no /dev/full here";
    EXPECT_EQ(file.write("x", 1), 1) << "it is still in the stream";
    EXPECT_FALSE(file.flush());
    file.write("x", 1);
    EXPECT_FALSE(file.handOver());
}

TEST(LfsFile, GoesOnInFrontOfAFullDisk) {
    TempFolder folder;
    CLfsFile file;
    FullDisk disk(10000);
    ASSERT_TRUE(file.open(folder.path("a").c_str(), CLfsFile::modeWrite | CLfsFile::modeCreate));
    const std::string text(9000, 'x');
    ASSERT_EQ(file.write(text.data(), 9000), 9000);
    EXPECT_FALSE(file.write(text.data(), 9000) == 9000 && file.handOver());
    EXPECT_TRUE(file.truncate(9000));
    EXPECT_EQ(file.getPosition(), 9000u);
    EXPECT_EQ(file.write("end", 3), 3);
    file.seek(0, CLfsFile::begin);
    EXPECT_EQ(file.write("begin", 5), 5);
    EXPECT_TRUE(file.handOver());
    EXPECT_EQ(folder.read("a"), "begin" + text.substr(5) + "end");
}

TEST(LfsFile, ShowsOthersWhatItHandsOver) {
    TempFolder folder;
    CLfsFile file;
    EXPECT_FALSE(file.handOver());
    ASSERT_TRUE(file.open(folder.path("a").c_str(), CLfsFile::modeWrite));
    file.write("text", 4);
    EXPECT_TRUE(file.handOver());
    EXPECT_EQ(folder.read("a"), "text");
}

TEST(LfsFile, HoldsPositionsBeyond32Bits) {
    TempFolder folder;
    CLfsFile file;
    ASSERT_TRUE(file.open(folder.path("big").c_str(), CLfsFile::modeWrite | CLfsFile::modeCreate));
    const long far = 5L << 30;
    EXPECT_EQ(file.seek(far, CLfsFile::begin), far);
    file.write("x", 1);
    file.close();
    FileInfo info;
    ASSERT_TRUE(CLfsFile::stat(folder.path("big").c_str(), info));
    EXPECT_EQ(info.size, static_cast<uint64_t>(far) + 1);
}

// Serves one text for every path and counts what is asked of it.
class TextFileSystem : public IFileSystem {
  public:
    explicit TextFileSystem(std::string text) : m_text(std::move(text)) {}
    std::map<std::string, int> calls;

    void* fopen(const char*, const char*) override { return ++calls["fopen"], this; }
    int fclose(void*) override { return 0; }
    size_t fread(void* to, size_t, size_t count, void*) override {
        // At most 3 bytes at a time, as a file system over a network might do.
        size_t done = m_text.copy(static_cast<char*>(to), std::min<size_t>(count, 3), m_at);
        m_at += done;
        return done;
    }
    size_t fwrite(const void*, size_t, size_t, void*) override { return 0; }
    int fflush(void*) override { return -1; }
    int fseek(void*, long, int) override { return ++calls["fseek"], -1; }
    long ftell(void*) override { return 0; }
    char* fgets(char*, int, void*) override { return nullptr; }
    int fputs(const char*, void*) override { return -1; }
    int rename(const char*, const char*) override { return 0; }
    int remove(const char*) override { return 0; }
    long findfirst(const char*, FileInfo&) override { return -1; }
    int findnext(long, FileInfo&) override { return -1; }
    int findclose(long) override { return -1; }
    int mkdir(const char*) override { return -1; }
    int rmdir(const char*) override { return -1; }
    int statfs(const char*, unsigned long&, unsigned long&, unsigned long&) override { return -1; }
    int access(const char*, int) override { return 0; }
    int stat(const char*, FileInfo& info) override {
        info.size = m_text.size();
        return 0;
    }

  private:
    std::string m_text;
    size_t m_at = 0;
};

TEST(FileSystem, ServesThePathsOfItsPrefix) {
    TextFileSystem first("from the first"), second("from the second");
    hookFileSystem("/net/a", &first);
    hookFileSystem("/net/a", &second);
    hookFileSystem("/net", &second);
    char bytes[32] = {};
    CLfsFile file;
    ASSERT_TRUE(file.open("/net/ab/x", CLfsFile::modeRead));
    EXPECT_EQ(file.getLength(), 14u);
    EXPECT_EQ(file.read(bytes, 14), 14) << "in pieces";
    EXPECT_STREQ(bytes, "from the first");
    EXPECT_EQ(file.seek(3, CLfsFile::begin), 0) << "it has no 64-bit positions";
    EXPECT_EQ(file.getPosition(), 14u);
    EXPECT_FALSE(file.flush());
    const io_vec part = {"x", 1};
    EXPECT_EQ(file.writev(&part, 1), 0);
    file.close();

    EXPECT_TRUE(CFile::access("/net/zz", 0));
    EXPECT_FALSE(CFile::makeDirectory("/net/zz"));
    hookFileSystem("/net/a", nullptr);
    EXPECT_EQ(findFileSystem("/net/a"), &second);
    hookFileSystem("/net/a", nullptr);
    hookFileSystem("/net", nullptr);
    EXPECT_EQ(findFileSystem("/net/a"), FileDefaultOpt::instance());

    for (int i = 0; i < 32; ++i)
        hookFileSystem(("/hook" + std::to_string(i) + "/").c_str(), &first);
    EXPECT_EQ(findFileSystem("/hook30/x"), &first);
    EXPECT_EQ(findFileSystem("/hook31/x"), FileDefaultOpt::instance());
    for (int i = 0; i < 32; ++i)
        hookFileSystem(("/hook" + std::to_string(i) + "/").c_str(), nullptr);
}

TEST(FileSystem, ListsAFolder) {
    TempFolder folder;
    folder.write("plain", "12345");
    folder.write("inner/x", "");
    ::chmod(folder.write("fixed", "1").c_str(), 0444);
    ::symlink("nowhere", folder.path("link").c_str());
    IFileSystem* files = FileDefaultOpt::instance();
    std::map<std::string, std::pair<int, uint64_t>> found;
    FileInfo info;
    long search = files->findfirst((folder.path() + "/*").c_str(), info);
    ASSERT_NE(search, -1);
    do found[info.name] = {info.attributes, S_ISDIR(info.attributes) ? 0 : info.size};
    while (files->findnext(search, info) == 0);
    EXPECT_EQ(files->findclose(search), 0);
    EXPECT_EQ(found.size(), 6u) << "with . and ..";
    EXPECT_EQ(found["plain"], std::pair(0, uint64_t{5}));
    EXPECT_EQ(found["fixed"], std::pair(1, uint64_t{1}));
    EXPECT_EQ(found["inner"].first, 0x10);
    EXPECT_EQ(files->findfirst(folder.path("none").c_str(), info), -1);
}

TEST(FileSystem, TellsTheSpaceOfADisk) {
    unsigned long userFree = 1, total = 1, free = 1;
    ASSERT_TRUE(CLfsFile::statFS("/tmp", userFree, total, free));
    EXPECT_GE(total, free);
    EXPECT_GE(free, userFree);
    EXPECT_FALSE(CLfsFile::statFS("/no/such/path", userFree, total, free));
    EXPECT_EQ(total, 0u);
}

TEST(Log2, IsTheHighestBitOfTheLowWord) {
    struct {
        unsigned long value;
        unsigned result;
    } cases[] = {{0, 0}, {1, 0}, {3, 1}, {0x80000000, 31}, {0x100000000, 0}};
    for (const auto& c : cases) EXPECT_EQ(log2i(c.value), c.result);
}

}  // namespace
