#include <benchmark/benchmark.h>
#include <malloc.h>

#include <filesystem>
#include <future>

#include "storage/client/include/ZelkFileSystem.h"
#include "storage/messages/Oc2dnPrepareBlockMessage.h"
#include "storage/messages/Oc2dnReadBlockMessage.h"
#include "storage/messages/Oc2dnWriteBlockMessage.h"
#include "tests/storage/cluster/Cluster.h"

// Files in a cluster of this process, 4+2. The plain functions move the same striped bytes between
// bare sockets and the same data nodes, one thread a node.

using namespace Norvale::ZELK;

namespace {

constexpr size_t kFileSize = 64 << 20;
constexpr int kData = 4, kParity = 2;

struct Session {
    explicit Session(uint32_t piece)
        : cluster(6, {.piece = piece, .object = 64 << 20, .containerObject = 1 << 30}) {
        std::filesystem::current_path(std::filesystem::temp_directory_path());
        uint32_t limit = 20;
        fileSystem.setOption(zelkOptConcurrentLimit, &limit, sizeof limit);
        fileSystem.initialize({.address = "127.0.0.1",
                               .port = cluster.catalog.port(),
                               .userName = "admin",
                               .password = "secret"});
        fileSystem.createBucket("b");
    }
    void write(const std::string& name) {
        CFile file = fileSystem.create(name.c_str(), kData, kParity, true);
        for (size_t done = 0; done < kFileSize;) {
            auto size = static_cast<uint32_t>(std::min<size_t>(kFileSize - done, 1 << 20));
            int taken = file.write(data.data() + done, size);
            if (taken < 0) throw std::runtime_error("write");
            if (taken == 0) std::this_thread::sleep_for(std::chrono::microseconds(20));
            done += taken;
        }
        if (!file.close()) throw std::runtime_error("close");
    }

    Cluster cluster;
    CZFileSystem fileSystem;
    const std::string data = std::string(kFileSize, 'x');
};

// So that each writing meets data nodes with fresh memory, which is the larger part of their work.
void forget(benchmark::State& state, Cluster& cluster) {
    state.PauseTiming();
    for (auto& node : cluster.nodes)
        node->change([](auto&, auto& block) { std::string().swap(block.data); });
    state.ResumeTiming();
}

void writeFile(benchmark::State& state) {
    Session session(static_cast<uint32_t>(state.range(0)));
    int number = 0;
    for (auto _ : state) {
        const std::string name = "b/" + std::to_string(number++);
        session.write(name);
        forget(state, session.cluster);
    }
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * kFileSize));
}

// The second argument: nodes that are down.
void readFile(benchmark::State& state) {
    Session session(static_cast<uint32_t>(state.range(0)));
    session.write("b/x");
    for (int i = 0; i < state.range(1); ++i) session.cluster.nodes[i]->stop();
    std::string buffer(1 << 20, 0);
    uint32_t on = 1;
    for (auto _ : state) {
        CFile file = session.fileSystem.open("b/x", FileModeRead);
        file.setOption(zelkOptSyncWrite, &on, sizeof on);
        size_t done = 0;
        for (int taken; (taken = file.read(buffer.data(), buffer.size())) > 0;) done += taken;
        if (done != kFileSize) throw std::runtime_error("read");
    }
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * kFileSize));
}

// One node's share over one socket, with as many requests under way as the client has.
template <class MakeRequest>
void exchange(uint16_t port, size_t requests, size_t answerSize, MakeRequest makeRequest) {
    constexpr size_t kUnderWay = 20;
    Fd fd = connectTo(port);
    auto send = [&](const char* bytes, size_t size) {
        for (ssize_t sent; size > 0; bytes += sent, size -= sent)
            if ((sent = ::send(fd.get(), bytes, size, MSG_NOSIGNAL)) <= 0) abort();
    };
    std::string answer(answerSize, 0);
    for (size_t i = 0; i < requests + kUnderWay; ++i) {
        if (i < requests) {
            PacketPtr request = makeRequest(i);
            const char* bytes = request->getData();
            send(bytes, request->getDataLen());
        }
        if (i >= kUnderWay &&
            ::recv(fd.get(), answer.data(), answerSize, MSG_WAITALL) != ssize_t(answerSize))
            abort();
    }
}

BlockIndex blockOf(int node) {
    BlockIndex index;
    index.fileId = 1;
    index.objectId = 1;
    index.blockId = static_cast<uint8_t>(node);
    return index;
}

void writePlain(Cluster& cluster, const std::string& data, uint32_t piece) {
    std::vector<std::future<void>> nodes;
    for (int node = 0; node < kData + kParity; ++node)
        nodes.push_back(std::async(std::launch::async, [&, node] {
            const uint16_t port = cluster.nodes[node]->port();
            exchange(port, 1, 21, [&](size_t) {
                auto* prepare = new COc2dnPrepareBlockMessage(1);
                prepare->setBlockIndex(blockOf(node));
                prepare->setBlockSize(kFileSize / kData);
                return PacketPtr(prepare);
            });
            exchange(port, kFileSize / kData / piece, 22, [&](size_t i) {
                auto* write = new COc2dnWriteBlockMessage(static_cast<uint32_t>(i));
                write->setBlockIndex(blockOf(node));
                write->setBuffer(data.data() + i * piece, static_cast<int>(piece),
                                 static_cast<uint32_t>(i * piece), false);
                return PacketPtr(write);
            });
        }));
    for (auto& each : nodes) each.get();
}

void writePlainSockets(benchmark::State& state) {
    const auto piece = static_cast<uint32_t>(state.range(0));
    Cluster cluster(6);
    const std::string data(kFileSize, 'x');
    for (auto _ : state) {
        writePlain(cluster, data, piece);
        forget(state, cluster);
    }
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * kFileSize));
}

void readPlainSockets(benchmark::State& state) {
    const auto piece = static_cast<uint32_t>(state.range(0));
    Cluster cluster(6);
    writePlain(cluster, std::string(kFileSize, 'x'), piece);
    for (auto _ : state) {
        std::vector<std::future<void>> nodes;
        for (int node = 0; node < kData; ++node)
            nodes.push_back(std::async(std::launch::async, [&, node] {
                exchange(cluster.nodes[node]->port(), kFileSize / kData / piece, 16 + 10 + piece,
                         [&](size_t i) {
                             auto* read = new COc2dnReadBlockMessage(static_cast<uint32_t>(i));
                             read->setBlockIndex(blockOf(node));
                             read->setReadLen(static_cast<int>(piece));
                             read->setStartOffset(static_cast<uint32_t>(i * piece));
                             return PacketPtr(read);
                         });
            }));
        for (auto& each : nodes) each.get();
    }
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * kFileSize));
}

void createSmallFiles(benchmark::State& state) {
    Session session(4096);
    const std::string content(10000, 'x');
    int number = 0;
    for (auto _ : state) {
        CFile file = session.fileSystem.create(("b/" + std::to_string(number++)).c_str(), kData,
                                               kParity, false);
        if (file.write(content.data(), content.size()) < 0 || !file.close())
            throw std::runtime_error("small file");
    }
    state.SetItemsProcessed(state.iterations());
}

void list100000Names(benchmark::State& state) {
    Session session(4096);
    session.cluster.catalog.change([](auto& buckets) {
        char name[32];
        for (int i = 0; i < 100000; ++i) {
            snprintf(name, sizeof name, "camera/%08d.nvav", i);
            buckets["b"].files[name] = {};
        }
    });
    CBucket bucket = session.fileSystem.getBucket("b");
    for (auto _ : state) {
        CNameList names;
        if (!bucket.list(nullptr, nullptr, 100000, names) || names.size() != 100000)
            throw std::runtime_error("list");
        state.counters["bytes"] = static_cast<double>(mallinfo2().uordblks);
    }
}

BENCHMARK(writePlainSockets)->Arg(65536)->Arg(1 << 20)->MinTime(2)->UseRealTime();
BENCHMARK(writeFile)->Arg(65536)->Arg(1 << 20)->MinTime(2)->UseRealTime();
BENCHMARK(readPlainSockets)->Arg(65536)->Arg(1 << 20)->MinTime(2)->UseRealTime();
BENCHMARK(readFile)->ArgsProduct({{65536, 1 << 20}, {0, 1}})->MinTime(2)->UseRealTime();
BENCHMARK(createSmallFiles)->MinTime(2)->UseRealTime();
BENCHMARK(list100000Names)->MinTime(2)->UseRealTime();

}  // namespace
