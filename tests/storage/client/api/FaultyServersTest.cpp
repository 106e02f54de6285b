#include <future>

#include "tests/storage/client/api/ClusterTest.h"

using namespace Norvale::ZELK;

namespace {

struct FaultyServersTest : ClusterTest {
    FaultyServersTest()
        : ClusterTest(8, {.piece = 4096, .object = 1 << 18, .containerObject = 200 << 20}) {}
};

TEST_F(FaultyServersTest, fullNodesTellSo) {
    constexpr int kFull = -70011;
    for (auto& node : cluster.nodes) node->refuse(2002, kFull);
    for (bool isBig : {true, false}) {
        CFile file = fileSystem.create(isBig ? "b/big" : "b/small", 4, 2, isBig);
        ASSERT_TRUE(file.isValid()) << lastError();
        EXPECT_FALSE(writeAll(file, randomData(2 << 20)));
        EXPECT_FALSE(file.close());
        EXPECT_EQ(getLastError(), kFull);
    }
    for (auto& node : cluster.nodes) node->behave();
    CFile file = fileSystem.create("b/later", 4, 2, false);
    EXPECT_TRUE(writeAll(file, "data"));
    EXPECT_TRUE(file.close()) << lastError();
}

// Several threads write while all servers misbehave in turn. A file may fail, but one that was
// closed well is there, and nothing hangs.
TEST_F(FaultyServersTest, whatIsStoredIsThere) {
    constexpr int kThreads = 4, kFiles = 8;
    cluster.metadata.offerContainersAgain();
    const Fault faults[] = {
        {Fault::kRefuse, -70001}, {Fault::kLate, 0, std::chrono::milliseconds(50)},
        {Fault::kTwice},          {Fault::kCut},
        {Fault::kHalf},           {Fault::kOtherClass}};
    auto write = [&](int thread) {
        std::mt19937 random(thread);
        std::map<std::string, std::string> stored;
        for (int i = 0; i < kFiles; ++i) {
            const Fault& fault = faults[random() % std::size(faults)];
            const uint16_t cmd = std::array{2001, 2002, 2003}[random() % 3];
            cluster.nodes[random() % cluster.nodes.size()]->fail(cmd, fault, 2);
            if (random() % 2 == 0)
                cluster.metadata.fail(std::array{1003, 1004, 1016}[random() % 3], fault, 1);
            if (random() % 4 == 0) cluster.catalog.fail(21003, fault, 1);
            const bool isBig = random() % 2;
            const std::string name = "b/" + std::to_string(thread) + "_" + std::to_string(i);
            const std::string data = randomData(1 + random() % (isBig ? 600000 : 30000));
            CFile file = fileSystem.create(name.c_str(), 4, 2, isBig);
            if (file.isValid() && writeAll(file, data) && file.close()) stored[name] = data;
            // Closed while it is being read.
            char byte;
            if (CFile reader = fileSystem.open(name.c_str(), FileModeRead); reader.isValid())
                reader.read(&byte, 1);
        }
        return stored;
    };
    std::vector<std::future<std::map<std::string, std::string>>> threads;
    for (int i = 0; i < kThreads; ++i) threads.push_back(std::async(std::launch::async, write, i));
    std::map<std::string, std::string> stored;
    for (auto& thread : threads) stored.merge(thread.get());

    for (auto& node : cluster.nodes) node->behave();
    cluster.metadata.behave();
    cluster.catalog.behave();
    EXPECT_GT(stored.size(), kThreads * kFiles / 4u);
    for (const auto& [name, data] : stored) {
        CFile file = openToRead(name.c_str());
        EXPECT_TRUE(readAll(file, data.size() + 1) == data) << name << " " << lastError();
    }
    EXPECT_TRUE(fileSystem.close()) << lastError();
}

}  // namespace
