#include <algorithm>
#include <array>
#include <random>
#include <string>
#include <string_view>
#include <vector>

#include "storage/base/net/NFile.h"
#include "tests/storage/base/net/Reactor.h"
#include "tests/support/TempFolder.h"

using namespace Norvale::NetFramework;

namespace {

std::string randomBytes(size_t size) {
    std::mt19937 random(static_cast<unsigned>(size));
    std::string bytes(size, '\0');
    for (char& byte : bytes) byte = static_cast<char>(random());
    return bytes;
}

// Receives what files tell.
struct Owner : TestHandler {
    int handle_message(long, unsigned message, long) override {
        EXPECT_TRUE(message >= CNFile::kCanWrite && message <= CNFile::kFailed);
        told[message - CNFile::kCanWrite].happened();
        return 0;
    }
    ~Owner() override { closeAndWait(); }
    bool waitFor(CNFile::Message message) { return told[message - CNFile::kCanWrite].wait(); }
    bool wasTold(CNFile::Message message) { return told[message - CNFile::kCanWrite].already(); }

    void write(CNFile& file, std::string_view bytes) {
        while (!bytes.empty()) {
            const int count = file.Write(bytes.data(), static_cast<unsigned>(bytes.size()));
            bytes.remove_prefix(static_cast<size_t>(count));
            if (!bytes.empty() && !waitFor(CNFile::kCanWrite)) FAIL();
        }
    }
    // Up to `length` bytes, fewer at the end of the file.
    std::string read(CNFile& file, size_t length) {
        std::string bytes(length, '\0');
        size_t total = 0;
        bool eof = false;
        while (total < length) {
            total += static_cast<size_t>(
                file.Read(&bytes[total], static_cast<unsigned>(length - total), eof));
            if (eof) break;
            if (total < length && !waitFor(CNFile::kCanRead)) break;
        }
        bytes.resize(total);
        return bytes;
    }

    std::array<Happening, 3> told;
};

// Reads fail, writes give one result; tells of its end.
struct FragileDevice : CNStorDev_IF {
    explicit FragileDevice(Happening& ended, int writeResult) : ended(ended), result(writeResult) {}
    int Open(const char*, const char*) override { return 0; }
    void Close() override {
        ended.happened();
        delete this;
    }
    int Write(const void*, unsigned) override { return result; }
    int Read(void*, unsigned) override { return -1; }
    int Seek(long, int) override { return 0; }
    int Stat(NFile_Info*) override { return -1; }

    Happening& ended;
    const int result;
};

class FileTest : public testing::Test {
  protected:
    static void SetUpTestSuite() { ASSERT_EQ(CNetThread::CreateThreadPool(4, true), 0); }
    static void TearDownTestSuite() { CNetThread::DestroyThreadPool(); }

    // Files that were closed before are finished afterwards.
    static void restart(bool withFileThreads = true) {
        CNetThread::DestroyThreadPool();
        ASSERT_EQ(CNetThread::CreateThreadPool(4, withFileThreads), 0);
    }
    std::string path() const { return folder.path("file"); }

    TempFolder folder;
};

}  // namespace

TEST_F(FileTest, buffersWhatIsWrittenAndRead) {
    const std::string bytes = randomBytes(3000000);
    {
        Owner owner;
        CNFile* file = CNFile::Open(owner.GetID(), path().c_str(), "wb");
        ASSERT_TRUE(file);
        owner.write(*file, bytes);
        file->Close();
    }
    restart();
    EXPECT_TRUE(folder.read("file") == bytes);

    Owner owner;
    CNFile* file = CNFile::Open(owner.GetID(), path().c_str(), "rb");
    ASSERT_TRUE(file);
    NFile_Info info;
    EXPECT_EQ(file->Stat(info), 0);
    EXPECT_EQ(info.size, bytes.size());
    char some[10];
    bool eof = true;
    EXPECT_EQ(file->Read(some, sizeof some, eof), 0);  // asks for the first buffer
    EXPECT_FALSE(eof);
    ASSERT_TRUE(owner.waitFor(CNFile::kCanRead));
    EXPECT_EQ(file->Read(some, sizeof some, eof), 10);
    EXPECT_TRUE(std::string(some, 10) + owner.read(*file, bytes.size()) == bytes);
    file->Close();
}

// Reads and writes that overlap, in any order, compared with the same in memory.
TEST_F(FileTest, readsWhatWasWrittenLast) {
    constexpr size_t kSize = 900000;
    std::string expected = randomBytes(kSize);
    folder.write("file", expected);
    std::mt19937 random(7);
    {
        Owner owner;
        CNFile* file = CNFile::Open(owner.GetID(), path().c_str(), "r+b");
        ASSERT_TRUE(file);
        const auto write = [&](size_t at, size_t length) {
            const std::string bytes(length, static_cast<char>(random()));
            owner.write(*file, bytes);
            expected.replace(at, length, bytes);
        };
        for (int i = 0; i < 150; i++) {
            size_t at = random() % kSize;
            ASSERT_EQ(file->Seek(static_cast<long>(at), 0), 0);
            for (int steps = random() % 4; steps >= 0 && at < kSize; steps--) {
                const size_t length = std::min<size_t>(random() % 200000 + 1, kSize - at);
                char byte;
                bool eof;
                switch (random() % 3) {
                    case 0:
                        write(at, length);
                        break;
                    case 1:
                        ASSERT_TRUE(owner.read(*file, length) == expected.substr(at, length)) << i;
                        break;
                    case 2:  // written while the same bytes are on their way from the disk
                        if (file->Read(&byte, 1, eof) == 0) {
                            write(at, length);
                            ASSERT_TRUE(owner.waitFor(CNFile::kCanRead));
                        } else {
                            ASSERT_EQ(byte, expected[at]);
                            ASSERT_EQ(file->Seek(-1, 1), 0);
                            write(at, length);
                        }
                        ASSERT_EQ(file->Seek(static_cast<long>(at), 0), 0);
                        ASSERT_TRUE(owner.read(*file, length) == expected.substr(at, length)) << i;
                        break;
                }
                at += length;
            }
        }
        file->Close();
    }
    restart();
    EXPECT_TRUE(folder.read("file") == expected);
}

TEST_F(FileTest, growingFileHasNoEndInTheMiddle) {
    folder.write("file", "begin");
    Owner owner;
    CNFile* file = CNFile::Open(owner.GetID(), path().c_str(), "r+b");
    ASSERT_TRUE(file);
    EXPECT_EQ(owner.read(*file, 100), "begin");
    ASSERT_EQ(file->Seek(300000, 0), 0);
    owner.write(*file, "end");
    ASSERT_EQ(file->Seek(0, 0), 0);
    const std::string all = owner.read(*file, 400000);
    EXPECT_EQ(all.size(), 300003u);
    EXPECT_EQ(all.substr(300000), "end");
    file->Close();
}

TEST_F(FileTest, failingDeviceIsTold) {
    for (int result : {-1, 0}) {
        Owner owner;
        Happening ended;
        CNFile* file =
            CNFile::Open(owner.GetID(), "anything", "r+", new FragileDevice(ended, result));
        ASSERT_TRUE(file);
        char byte = 'x';
        bool eof;
        EXPECT_EQ(file->Read(nullptr, 1, eof), 0);
        EXPECT_TRUE(owner.waitFor(CNFile::kFailed));
        EXPECT_EQ(file->Read(&byte, 1, eof), 0);
        EXPECT_TRUE(owner.waitFor(CNFile::kFailed));
        EXPECT_EQ(file->Write(&byte, 1), 1);
        file->Close();  // tries to write the byte, once
        EXPECT_TRUE(owner.waitFor(CNFile::kFailed));
        EXPECT_TRUE(ended.wait());
        EXPECT_FALSE(owner.wasTold(CNFile::kFailed));
    }
    EXPECT_EQ(CNFile::Open(0, "/no/such/file", "rb"), nullptr);
}

TEST_F(FileTest, withoutFileThreadsTheDeviceIsUsedDirectly) {
    restart(false);
    folder.write("file", "0123456789");
    {
        Owner owner;
        CNFile* file = CNFile::Open(owner.GetID(), path().c_str(), "r+b");
        ASSERT_TRUE(file);
        char bytes[20];
        bool eof;
        EXPECT_EQ(file->Read(bytes, 4, eof), 4);
        EXPECT_FALSE(eof);
        EXPECT_EQ(file->Write("ab", 2), 2);
        EXPECT_EQ(file->Read(bytes, 20, eof), 4);
        EXPECT_TRUE(eof);
        EXPECT_EQ(std::string(bytes, 4), "6789");
        EXPECT_EQ(file->Seek(0, 2), -1);
        EXPECT_EQ(folder.read("file"), "0123ab6789");
        file->Close();
    }
    restart();
}

TEST_F(FileTest, closeAfterTheReactorHasEndedLosesNothing) {
    CNFile* file = CNFile::Open(0, path().c_str(), "wb");
    ASSERT_TRUE(file);
    EXPECT_EQ(file->Write("late", 4), 4);
    CNetThread::DestroyThreadPool();
    file->Close();
    EXPECT_EQ(folder.read("file"), "late");
    ASSERT_EQ(CNetThread::CreateThreadPool(4, true), 0);
}

TEST_F(FileTest, messagesForFileThreadsArrive) {
    Owner owner;
    owner.NotifyIO(owner.GetID(), CNFile::kCanRead, 0);
    EXPECT_TRUE(owner.waitFor(CNFile::kCanRead));
}

TEST(FileBufferPoolTest, keepsSoManyBlocks) {
    CNBufPool pool;
    EXPECT_EQ(pool.Size(), 64);
    std::vector<CNBufPool::Block> blocks(258);
    for (auto& block : blocks) block = pool.Pop();
    EXPECT_EQ(pool.Size(), 0);
    for (auto& block : blocks) pool.Push(std::move(block));
    EXPECT_EQ(pool.Size(), 257);
}
