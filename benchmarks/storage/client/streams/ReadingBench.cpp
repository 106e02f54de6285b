// Reading a collection beside plain sockets that move the same pieces, by turns. The data nodes are
// a process of their own and do as little as possible, so that all is limited by the reader.

#include <benchmark/benchmark.h>
#include <sys/prctl.h>
#include <sys/uio.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <csignal>
#include <ctime>
#include <functional>
#include <thread>

#include "storage/base/net/NetThread.h"
#include "storage/client/streams/ObjColRead.h"
#include "storage/messages/Oc2dnReadBlockMessage.h"
#include "storage/messages/ResponseTable.h"
#include "tests/support/Loopback.h"

using namespace Norvale;
using namespace Norvale::ZELK;

namespace {

constexpr uint32_t kData = 4, kObjectSize = 256 << 20;

PacketPtr makeAnswer(uint32_t pieceSize) {
    const std::string piece(pieceSize, 'x');
    PacketPtr answer(new CResOc2dnReadBlockMessage);
    static_cast<CResOc2dnReadBlockMessage&>(*answer).setBuffer(piece.data(),
                                                               static_cast<int>(pieceSize), false);
    answer->getData();
    return answer;
}

// Answers every request with the same piece.
void serve(Fd link, const PacketPtr& answer) {
    static const uint32_t requestSize = COc2dnReadBlockMessage(1).getData() ? 39 : 0;
    std::string requests(32 * requestSize, 0);
    size_t have = 0;
    for (ssize_t more;
         (more = ::recv(link.get(), &requests[have], requests.size() - have, 0)) > 0;) {
        have += more;
        size_t done = 0;
        for (; have - done >= requestSize; done += requestSize) {
            ProtoHeader header;
            memcpy(&header, answer->getData(), sizeof header);
            memcpy(&header.seq, &requests[done + 4], sizeof header.seq);
            iovec pieces[] = {
                {&header, sizeof header},
                {answer->getData() + sizeof header, answer->getDataLen() - sizeof header}};
            while (pieces[1].iov_len > 0) {
                ssize_t sent = ::writev(link.get(), pieces, 2);
                if (sent < 0) return;
                for (iovec& each : pieces) {
                    const size_t part = std::min<size_t>(sent, each.iov_len);
                    each = {static_cast<char*>(each.iov_base) + part, each.iov_len - part};
                    sent -= part;
                }
            }
        }
        std::copy(&requests[done], &requests[have], &requests[0]);
        have -= done;
    }
}

class DataNodes {
  public:
    explicit DataNodes(uint32_t pieceSize) : m_process(::fork()) {
        if (m_process != 0) return;
        ::prctl(PR_SET_PDEATHSIG, SIGKILL);
        ::signal(SIGPIPE, SIG_IGN);
        const PacketPtr answer = makeAnswer(pieceSize);
        for (const TcpListener& listener : m_listeners)
            std::thread([&] {
                while (Fd link = listener.accept())
                    std::thread(serve, std::move(link), answer).detach();
            }).detach();
        for (;;) ::pause();
    }
    ~DataNodes() { ::kill(m_process, SIGKILL); }

    uint16_t port(size_t node) const { return m_listeners[node].port(); }

  private:
    std::array<TcpListener, kData> m_listeners;
    const pid_t m_process;
};

void readPlain(const DataNodes& nodes, uint32_t pieceSize, uint32_t limit, uint32_t pieces) {
    std::vector<std::thread> threads;
    for (uint32_t node = 0; node < kData; ++node)
        threads.emplace_back([&, node] {
            const Fd link = connectTo(nodes.port(node));
            COc2dnReadBlockMessage request;
            const char* bytes = request.getData();
            std::string answer(makeAnswer(pieceSize)->getDataLen(), 0);
            for (uint32_t i = 0; i < pieces + limit; ++i) {
                if (i < pieces) ::send(link.get(), bytes, request.getDataLen(), 0);
                if (i >= limit) ::recv(link.get(), answer.data(), answer.size(), MSG_WAITALL);
            }
        });
    for (std::thread& thread : threads) thread.join();
}

void readCollection(const DataNodes& nodes, uint32_t pieceSize, uint32_t limit,
                    const std::function<void(CObjColRead&)>& read) {
    LocatedObject object;
    object.fileId = object.objectId = 1;
    object.objectSize = kObjectSize;
    object.objectStatus = 1;
    object.dataNum = kData;
    object.pieceSize = static_cast<int>(pieceSize);
    object.blocks.resize(kData);
    for (uint32_t i = 0; i < kData; ++i) {
        object.blocks[i].blockId = static_cast<uint8_t>(i);
        object.blocks[i].dataNode.addr = "127.0.0.1";
        object.blocks[i].dataNode.port = nodes.port(i);
    }
    CObjColRead stream({.info = {.ObjectCollectionId = 1,
                                 .type = SingleFileCollection,
                                 .mode = ObjectCollectionRead,
                                 .objectSize = kObjectSize,
                                 .pieceSize = pieceSize,
                                 .dataNum = kData},
                        .mdsClient = std::make_shared<CMDSClient>(),
                        .metrics = std::make_shared<CSDKMetrics>(),
                        .cacheSize = 5 * kData * pieceSize,
                        .concurrentLimit = limit});
    LocatedObjects objects;
    objects.fileLength = kObjectSize;
    objects.objects = {object};
    stream.setLocatedObjects(objects);
    read(stream);
}

void readInOrder(CObjColRead& stream) {
    static std::string buffer(1 << 20, 0);
    size_t done = 0;
    for (int taken; (taken = stream.sync_read(buffer.data(), buffer.size())) > 0;) done += taken;
    if (done != kObjectSize) throw std::runtime_error("read");
}

// One strip at each place, from the end to the beginning.
void readPlaces(CObjColRead& stream, uint32_t stripSize) {
    std::string buffer(stripSize, 0);
    for (uint32_t place = kObjectSize; place > 0;) {
        place -= stripSize;
        if (!stream.seek(place, ObjectCollectionBegin) ||
            stream.sync_read(buffer.data(), stripSize) != static_cast<int>(stripSize))
            throw std::runtime_error("read");
    }
}

// Seconds for a gigabyte, on the clock and of the processor. Medians: others use the machine too.
struct Costs {
    void add(auto run) {
        const auto start = std::chrono::steady_clock::now();
        const clock_t processor = clock();
        run();
        const std::chrono::duration<double> passed = std::chrono::steady_clock::now() - start;
        times.push_back(passed.count() * 1e9 / kObjectSize);
        processorTimes.push_back(static_cast<double>(clock() - processor) * 1e9 / CLOCKS_PER_SEC /
                                 kObjectSize);
    }
    std::vector<double> times, processorTimes;
};

double median(std::vector<double> values) {
    const auto middle = values.begin() + static_cast<ptrdiff_t>(values.size() / 2);
    std::nth_element(values.begin(), middle, values.end());
    return *middle;
}

// Arguments: piece size, concurrent limit, and whether the reader jumps to each strip. The plain
// sockets then have one request under way.
void reading(benchmark::State& state) {
    const auto pieceSize = static_cast<uint32_t>(state.range(0));
    const auto limit = static_cast<uint32_t>(state.range(1));
    const bool jumps = state.range(2) != 0;
    const uint32_t pieces = kObjectSize / kData / pieceSize;
    const DataNodes nodes(pieceSize);
    registerResponses();
    NetFramework::CNetThread::CreateThreadPool(4, false);
    Costs plain, collection;
    std::vector<double> ratios;
    for (auto _ : state) {
        plain.add([&] { readPlain(nodes, pieceSize, jumps ? 1 : limit, pieces); });
        collection.add([&] {
            readCollection(nodes, pieceSize, limit, [&](CObjColRead& stream) {
                jumps ? readPlaces(stream, kData * pieceSize) : readInOrder(stream);
            });
        });
        ratios.push_back(plain.times.back() / collection.times.back());
    }
    NetFramework::CNetThread::DestroyThreadPool();
    state.counters["plain GB/s"] = 1 / median(plain.times);
    state.counters["GB/s"] = 1 / median(collection.times);
    state.counters["ratio"] = median(ratios);
    state.counters["plain CPU s/GB"] = median(plain.processorTimes);
    state.counters["CPU s/GB"] = median(collection.processorTimes);
}
BENCHMARK(reading)->ArgsProduct({{65536, 1 << 20}, {1, 20}, {0, 1}})->Iterations(25)->UseRealTime();

}  // namespace
