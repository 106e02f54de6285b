#include <benchmark/benchmark.h>

#include "storage/protocol/wire/BlockRecords.h"

using namespace Norvale::ZELK;

namespace {

// An object with six blocks, as the metadata server answers for each object of a file: 13
// records in all.
LocatedObject sixBlocks() {
    LocatedObject object;
    object.blocks.resize(6);
    for (IBlockInfo& block : object.blocks) {
        block.dataNode.addr = "192.168.100.100";
        block.dataNode.port = 9000;
        block.dataNode.storageId = "DS-0123456789abcdef";
    }
    return object;
}
constexpr int kRecords = 13;

void serialize(benchmark::State& state) {
    const LocatedObject object = sixBlocks();
    Serialization out;
    for (auto _ : state) {
        out.setSerialize(object.length());
        benchmark::DoNotOptimize(object.Serialize(out));
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * kRecords);
}
BENCHMARK(serialize);

void deserialize(benchmark::State& state) {
    const LocatedObject object = sixBlocks();
    Serialization out, in;
    out.setSerialize(object.length());
    object.Serialize(out);
    int length = 0;
    const char* data = out.getSerialize(length);
    for (auto _ : state) {
        LocatedObject copy;
        in.setDeserialize(data, length);
        benchmark::DoNotOptimize(copy.Deserialize(in));
    }
    state.SetItemsProcessed(state.iterations() * kRecords);
}
BENCHMARK(deserialize);

void serializeBlockIndex(benchmark::State& state) {
    BlockIndex index;
    Serialization out;
    out.setSerialize(index.length());
    for (auto _ : state) {
        out.reset();
        benchmark::DoNotOptimize(index.Serialize(out));
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(serializeBlockIndex);

}  // namespace
