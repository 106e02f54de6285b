#include <sys/resource.h>
#include <unistd.h>

#include <filesystem>
#include <future>
#include <optional>

#include "tests/storage/client/api/ClusterTest.h"

using namespace Norvale::ZELK;

namespace {

// Containers hold 200 MiB, so that one is full after the first 100.
struct SmallFilesTest : ClusterTest {
    explicit SmallFilesTest(uint32_t piece = 4096)
        : ClusterTest(6, {.piece = piece, .object = 1 << 20, .containerObject = 200 << 20}) {}

    static std::string contentOf(int i) {
        return "file " + std::to_string(i) + std::string(i * 37 % 9000, 'a' + i % 26);
    }
    static std::string nameOf(int i) {
        char name[32];
        snprintf(name, sizeof name, "d%d/f%05d", i % 3, i);
        return name;
    }
    void write(int i) {
        CFile file = fileSystem.create(("b/" + nameOf(i)).c_str(), 4, 2, false);
        ASSERT_TRUE(file.isValid()) << lastError();
        ASSERT_TRUE(writeAll(file, contentOf(i)));
        ASSERT_TRUE(file.close()) << lastError();
    }
    void expect(int i) {
        CFile file = openToRead(("b/" + nameOf(i)).c_str());
        ASSERT_TRUE(file.isValid()) << lastError();
        ASSERT_EQ(readAll(file, 100000), contentOf(i)) << i;
    }
};

TEST_F(SmallFilesTest, thousandsFromSeveralThreads) {
    constexpr int kThreads = 4, kFiles = 500;
    auto inParallel = [&](auto work) {
        std::vector<std::future<void>> threads;
        for (int t = 0; t < kThreads; ++t)
            threads.push_back(std::async(std::launch::async, [&, t] {
                for (int i = t; i < kThreads * kFiles; i += kThreads) work(i);
            }));
        for (auto& thread : threads) thread.get();
    };
    inParallel([&](int i) { write(i); });
    // Files of one thread follow each other in one container.
    EXPECT_LE(cluster.metadata.count(1016), 2 * kThreads);
    inParallel([&](int i) { expect(i); });

    CBucket bucket = fileSystem.getBucket("b");
    std::string begin;
    int found = 0;
    for (;;) {
        CFileList page;
        ASSERT_TRUE(bucket.list(begin.c_str(), nullptr, 300, page)) << lastError();
        if (page.size() == 0) break;
        found += page.size();
        begin = page.getName(page.size() - 1);
    }
    EXPECT_EQ(found, kThreads * kFiles);
    CFileList directory;
    ASSERT_TRUE(bucket.list("d1/", "/", nullptr, 2, directory));
    ASSERT_EQ(directory.size(), 2);
    EXPECT_STREQ(directory.getName(0), "f00001");
    EXPECT_EQ(directory.getFileSize(0), contentOf(1).size());
}

// Each file in a container of its own, as recordings of many days are.
struct ScarceDescriptorsTest : SmallFilesTest {
    void writeApart(int count) {
        CZFileSystem writer;
        ASSERT_TRUE(writer.initialize(config())) << lastError();
        std::vector<CFile> files;
        for (int i = 0; i < count; ++i) {
            files.push_back(writer.create(("b/" + nameOf(i)).c_str(), 4, 2, false));
            ASSERT_TRUE(writeAll(files[i], contentOf(i))) << lastError();
        }
        for (CFile& file : files) ASSERT_TRUE(file.close()) << lastError();
        ASSERT_TRUE(writer.close());
    }
    static size_t openDescriptors() {
        return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {});
    }
};

TEST_F(ScarceDescriptorsTest, linksOfContainersThatWereReadStayWithinAQuarter) {
    writeApart(30);
    rlimit before, few;
    getrlimit(RLIMIT_NOFILE, &before);
    few = {.rlim_cur = 400, .rlim_max = before.rlim_max};
    const size_t others = openDescriptors();
    setrlimit(RLIMIT_NOFILE, &few);
    for (int i = 0; i < 30; ++i) expect(i);
    setrlimit(RLIMIT_NOFILE, &before);
    // The data nodes have the other ends, and close them when they find the client's closed.
    while (openDescriptors() > others + 2 * 400 / 4) std::this_thread::yield();
}

#ifndef __SANITIZE_ADDRESS__  // needs descriptors itself, to look at objects
// Takes all that the process may still open.
class NoDescriptors {
  public:
    NoDescriptors() {
        getrlimit(RLIMIT_NOFILE, &m_before);
        const rlimit few{.rlim_cur = 400, .rlim_max = m_before.rlim_max};
        setrlimit(RLIMIT_NOFILE, &few);
        while (Fd next{dup(0)}) m_taken.push_back(std::move(next));
    }
    ~NoDescriptors() { setrlimit(RLIMIT_NOFILE, &m_before); }
    NoDescriptors(const NoDescriptors&) = delete;
    NoDescriptors& operator=(const NoDescriptors&) = delete;

  private:
    rlimit m_before;
    std::vector<Fd> m_taken;
};

TEST_F(ScarceDescriptorsTest, idleContainersMakeRoomForTheNextFile) {
    writeApart(6);
    for (bool isBig : {false, true}) {
        for (int i = 0; i < 5; ++i) expect(i);
        const NoDescriptors none;
        if (isBig) {
            CFile file = fileSystem.create("b/big", 4, 2, true);
            EXPECT_TRUE(writeAll(file, randomData(100000))) << lastError();
            EXPECT_TRUE(file.close()) << lastError();
        } else {
            expect(5);
        }
    }
}

// Its next object is connected long after it was opened.
TEST_F(ScarceDescriptorsTest, idleContainersMakeRoomForARecording) {
    writeApart(5);
    const std::string data = randomData(5 << 19);
    CFile file = fileSystem.create("b/recording", 4, 2, true);
    ASSERT_TRUE(writeAll(file, std::string_view(data).substr(0, 1 << 19))) << lastError();
    for (int i = 0; i < 5; ++i) expect(i);

    std::optional<NoDescriptors> none(std::in_place);
    const auto start = std::chrono::steady_clock::now();
    while (!Fd{dup(0)} && std::chrono::steady_clock::now() - start < std::chrono::seconds(10))
        std::this_thread::yield();
    EXPECT_TRUE(writeAll(file, std::string_view(data).substr(1 << 19))) << lastError();
    EXPECT_TRUE(file.close()) << lastError();
    none.reset();
    EXPECT_TRUE(readAll(file = openToRead("b/recording"), data.size() + 1) == data);
}

TEST_F(ScarceDescriptorsTest, theFileSystemClosesWhileIdleContainersDo) {
    write(1);
    cluster.metadata.fail(1004, {.kind = Fault::kLate, .delay = std::chrono::milliseconds(300)});
    const NoDescriptors none;
    while (cluster.metadata.count(1004) == 0) std::this_thread::yield();
    EXPECT_TRUE(fileSystem.close()) << lastError();
}
#endif

TEST_F(SmallFilesTest, aContainerGoesOnWhereAnotherClientClosedIt) {
    cluster.metadata.offerContainersAgain();
    write(200);
    ASSERT_TRUE(fileSystem.close());
    CZFileSystem other;
    ASSERT_TRUE(other.initialize(config()));
    CFile file = other.create("b/next", 4, 2, false);
    ASSERT_TRUE(writeAll(file, contentOf(201)));
    ASSERT_TRUE(file.close()) << lastError();
    EXPECT_EQ(cluster.metadata.collections().size(), 1u);
    for (auto& [path, i] : {std::pair{"b/" + nameOf(200), 200}, {std::string("b/next"), 201}}) {
        CFile reader = other.open(path.c_str(), FileModeRead);
        const uint32_t on = 1;
        reader.setOption(zelkOptSyncWrite, &on, sizeof on);
        EXPECT_EQ(readAll(reader, 100000), contentOf(i)) << path;
    }
}

struct LargePiecesTest : SmallFilesTest {
    LargePiecesTest() : SmallFilesTest(131072) {}
};

#if !defined __SANITIZE_THREAD__ && !defined __SANITIZE_ADDRESS__  // 100 MiB take long there
TEST_F(LargePiecesTest, sizeIsLimited) {
    const std::string most(100 << 20, 'x');
    CFile file = fileSystem.create("b/most", 4, 2, false);
    ASSERT_TRUE(writeAll(file, most));
    EXPECT_EQ(file.write("y", 1), -1);
    EXPECT_EQ(getLastError(), -10017);
    ASSERT_TRUE(file.close()) << lastError();
    EXPECT_EQ(cluster.metadata.count(1016), 1);
    write(1);  // goes into a new container
    EXPECT_EQ(cluster.metadata.count(1016), 2);
    CFile reader = openToRead("b/most");
    EXPECT_TRUE(readAll(reader, most.size() + 1) == most);
    ASSERT_TRUE(reader.seek(-3, FileLocationEnd));
    EXPECT_EQ(readAll(reader, 10), "xxx");
    char byte;
    EXPECT_EQ(reader.read(&byte, 1), -2);
    EXPECT_FALSE(reader.seek(1, FileLocationEnd));
    EXPECT_EQ(getLastError(), -10019);
}
#endif

TEST_F(SmallFilesTest, aFileThatCannotBeStoredIsEmpty) {
    CFile file = fileSystem.create("b/lost", 2, 1, false);
    for (auto& node : cluster.nodes) node->stop();
    file.write("data", 4);
    EXPECT_FALSE(file.close());
    EXPECT_EQ(cluster.catalog.buckets()["b"].files["lost"].length, 0);
    for (auto& node : cluster.nodes) node->start();
    write(5);
    expect(5);
}

// The server closes a container, but the client gets no answer.
struct LateClosingTest : SmallFilesTest {
    void SetUp() override {
        SmallFilesTest::SetUp();
        setTimeout(3000);
        cluster.metadata.offerContainersAgain();
        cluster.nodes[0]->refuse(2002, -70001);  // so that it is closed with its first file
    }
    void setTimeout(uint32_t ms) { fileSystem.setOption(zelkOptTimeout, &ms, sizeof ms); }

    // Closes a file, and waits until its container's closing was sent so often.
    void closeUnanswered(int times) {
        cluster.metadata.fail(1004, {Fault::kSilent}, times);
        first = std::async(std::launch::async, [this] { write(200); });
        while (cluster.metadata.count(1004) < times) std::this_thread::yield();
    }

    std::future<void> first;
};

struct NextUse {
    const char* name;
    int closings;
    bool isFirstClosed = false;       // when the next file is created
    std::optional<Fault> creation{};  // of the container for the next file
    bool isCut = false;               // the link, while the next file is written
};
// Longer than the client waits before it sends the closing again.
const Fault kSlow{.kind = Fault::kLate, .delay = std::chrono::milliseconds(2500)};
struct NextUseTest : LateClosingTest, testing::WithParamInterface<NextUse> {};
INSTANTIATE_TEST_SUITE_P(
    , NextUseTest,
    testing::Values(
        NextUse{.name = "slowCreation", .closings = 1, .isFirstClosed = true, .creation = kSlow},
        NextUse{.name = "slowCreationDuringTheClosing", .closings = 1, .creation = kSlow},
        NextUse{.name = "cutBeforeTheCreation", .closings = 1, .creation = Fault{Fault::kUnheard}},
        NextUse{.name = "cut", .closings = 1, .isCut = true},
        NextUse{.name = "cutDuringTheSecondClosing", .closings = 2, .isCut = true}),
    [](auto& info) { return info.param.name; });

TEST_P(NextUseTest, aContainerIsNotClosedAgain) {
    const NextUse& use = GetParam();
    closeUnanswered(use.closings);
    if (use.isFirstClosed) first.wait();
    if (use.creation) cluster.metadata.fail(1016, *use.creation, 1);
    CFile file = fileSystem.create("b/next", 4, 2, false);
    ASSERT_TRUE(writeAll(file, contentOf(201))) << lastError();
    if (use.isCut) cluster.metadata.cut();
    const int heartbeats = cluster.metadata.count(1010);
    while (cluster.metadata.count(1010) < heartbeats + 2) std::this_thread::yield();
    ASSERT_EQ(cluster.metadata.collections().size(), 1u);
    EXPECT_FALSE(cluster.metadata.collections().begin()->second.isClosed);
    ASSERT_TRUE(file.close()) << lastError();
    first.wait();
    ASSERT_TRUE(fileSystem.close()) << lastError();

    CZFileSystem other;
    ASSERT_TRUE(other.initialize(config()));
    CFile reader = other.open("b/next", FileModeRead);
    const uint32_t on = 1;
    reader.setOption(zelkOptSyncWrite, &on, sizeof on);
    EXPECT_TRUE(readAll(reader, 100000) == contentOf(201)) << lastError();
}

// Also while big files are created, one after the other.
TEST_F(LateClosingTest, aContainerIsClosedUntilThatIsAnswered) {
    setTimeout(1000);
    closeUnanswered(2);
    cluster.metadata.fail(1001, {Fault::kSilent});
    while (cluster.metadata.count(1004) < 3) fileSystem.create("b/big", 4, 2, true);
}

TEST_F(LateClosingTest, theLastContainerIsClosedAgainAfterACut) {
    cluster.nodes[0]->behave();
    write(200);
    cluster.metadata.fail(1004, {Fault::kCut}, 1);
    EXPECT_TRUE(fileSystem.close()) << lastError();
    EXPECT_EQ(cluster.metadata.count(1004), 2);
}

// The container that failed isn't kept for the next file.
TEST_F(SmallFilesTest, aFileIsReadOnceItsNodesAreBack) {
    write(100);
    CFile file = openToRead(("b/" + nameOf(100)).c_str());
    ASSERT_TRUE(file.isValid()) << lastError();
    for (int i = 0; i < 3; ++i) cluster.nodes[i]->stop();
    EXPECT_EQ(readAll(file, 10000), "");
    EXPECT_TRUE(file.close());
    for (int i = 0; i < 3; ++i) cluster.nodes[i]->start();
    expect(100);
}

// The next file goes into the container that has lost a part of the first.
TEST_F(SmallFilesTest, aLostPieceIsRebuiltWhileTheContainerIsWritten) {
    cluster.metadata.offerContainersAgain();
    for (int i : {0, 1}) cluster.nodes[i]->refuse(2002, -70001);
    write(200);
    CFile next = fileSystem.create("b/next", 4, 2, false);
    ASSERT_EQ(cluster.metadata.collections().size(), 1u);
    CFile file = openToRead(("b/" + nameOf(200)).c_str());
    std::string got(contentOf(200).size(), 0);
    ASSERT_EQ(file.read(got.data(), static_cast<uint32_t>(got.size())), int(got.size()));
    EXPECT_EQ(got, contentOf(200));
}

// The nodes have a file whose writer doesn't hear of it, so that the next one takes its place.
TEST_F(SmallFilesTest, whatIsReadAheadIsNotTakenForTheNextFile) {
    cluster.metadata.offerContainersAgain();
    write(200);
    CFile lost = fileSystem.create("b/lost", 4, 2, false);
    for (auto& node : cluster.nodes) node->fail(2002, {Fault::kCut}, 1);
    const std::string strip(4 * 4096, 'x');
    lost.write(strip.data(), static_cast<uint32_t>(strip.size()));
    auto strips = [this] {
        size_t least = SIZE_MAX;
        for (auto& node : cluster.nodes)
            least = std::min(least, node->blocks().begin()->second.data.size() / 4096);
        return least;
    };
    while (strips() < 2) std::this_thread::yield();
    expect(200);
    EXPECT_FALSE(lost.close());

    CFile next = fileSystem.create("b/next", 4, 2, false);
    ASSERT_TRUE(writeAll(next, "the next file")) << lastError();
    ASSERT_TRUE(next.close()) << lastError();
    ASSERT_EQ(cluster.metadata.collections().size(), 1u);
    CFile reader = openToRead("b/next");
    EXPECT_EQ(readAll(reader, 100), "the next file");
}

TEST_F(SmallFilesTest, anEmptyFileIsOpenedAndMayGrow) {
    CFile writer = fileSystem.create("b/x", 4, 2, false);
    CFile reader = openToRead("b/x");
    ASSERT_TRUE(reader.isValid()) << lastError();
    char byte;
    EXPECT_EQ(reader.read(&byte, 1), -2);
    EXPECT_TRUE(reader.seek(0, FileLocationEnd));
    EXPECT_TRUE(writer.close()) << lastError();

    // Behind another file in the same container.
    write(1);
    writer = fileSystem.create("b/y", 4, 2, false);
    ASSERT_TRUE(reader.close());
    reader = openToRead("b/y");
    ASSERT_TRUE(writeAll(writer, "data"));
    ASSERT_TRUE(writer.close());
    FileStat stat;
    ASSERT_TRUE(reader.stat(stat));
    EXPECT_EQ(stat.length, 4u);
    EXPECT_EQ(readAll(reader, 10), "data");
}

// The reader has the container open from a time when it was complete.
TEST_F(SmallFilesTest, aFileGrowsInAContainerThatGoesOn) {
    cluster.metadata.offerContainersAgain();
    CZFileSystem other;
    ASSERT_TRUE(other.initialize(config())) << lastError();
    CFile writer = other.create("b/first", 4, 2, false);
    ASSERT_TRUE(writeAll(writer, "first"));
    ASSERT_TRUE(writer.close());
    ASSERT_TRUE(other.close());
    CFile reader = openToRead("b/first");
    EXPECT_EQ(readAll(reader, 10), "first");
    ASSERT_TRUE(reader.close());

    CZFileSystem next;
    ASSERT_TRUE(next.initialize(config())) << lastError();
    writer = next.create("b/between", 4, 2, false);
    ASSERT_TRUE(writeAll(writer, "between"));
    ASSERT_TRUE(writer.close());
    writer = next.create("b/next", 4, 2, false);
    ASSERT_EQ(cluster.metadata.collections().size(), 1u);
    reader = openToRead("b/next");
    const std::string data = randomData(50000);
    ASSERT_TRUE(writeAll(writer, data));
    ASSERT_TRUE(writer.close());
    FileStat stat;
    ASSERT_TRUE(reader.stat(stat));
    EXPECT_TRUE(readAll(reader, 60000) == data) << lastError();
}

// The reader has the container open from a time when it was empty, and reads when it is complete.
TEST_F(SmallFilesTest, aContainerThatWasOpenedEmptyGoesOn) {
    cluster.metadata.offerContainersAgain();
    for (const uint32_t size : {40000, 50000}) {
        const std::string path = "b/" + std::to_string(size), data = randomData(size);
        CZFileSystem other;
        ASSERT_TRUE(other.initialize(config())) << lastError();
        CFile writer = other.create(path.c_str(), 4, 2, false);
        CFile reader = openToRead(path.c_str());
        ASSERT_TRUE(writeAll(writer, data));
        ASSERT_TRUE(writer.close());
        ASSERT_TRUE(other.close());
        FileStat stat;
        ASSERT_TRUE(reader.stat(stat));
        std::string got(size, 0);
        ASSERT_EQ(reader.read(got.data(), size), int(size)) << lastError();
        EXPECT_TRUE(got == data) << path;
    }
    EXPECT_EQ(cluster.metadata.collections().size(), 1u);
}

TEST_F(SmallFilesTest, noFileGoesIntoAContainerThatLostItsNodes) {
    write(1);
    {
        ClientLog log;
        for (auto& node : cluster.nodes) node->cut();
        while (!log.has("on connect failed")) std::this_thread::yield();
    }
    write(2);
    expect(2);
}

TEST_F(SmallFilesTest, theLogLevelMayChangeWhileContainersAreOpen) {
    auto log = [this](uint32_t level) {
        ASSERT_TRUE(fileSystem.setOption(zelkOptLogLevel, &level, sizeof level));
    };
    log(1);
    write(1);
    log(4);
    EXPECT_TRUE(fileSystem.close());
}

}  // namespace
