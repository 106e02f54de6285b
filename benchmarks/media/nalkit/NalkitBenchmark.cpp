#include <benchmark/benchmark.h>

#include <random>

#include "media/nalkit/NalDecoder.h"
#include "media/nalkit/NalWriter.h"

namespace {

using namespace Norvale::Nalkit;

// A slice of 1 MiB: without zeros, with as many as coded pictures have, and with
// emulation-prevention bytes everywhere.
void decodeNal(benchmark::State& state) {
    std::mt19937 random(1);
    std::vector<uint8_t> payload(1 << 20);
    for (uint8_t& byte : payload)
        byte = random() % static_cast<unsigned>(state.range(0)) == 0
                   ? 0
                   : static_cast<uint8_t>(1 + random() % 255);
    std::vector<uint8_t> unit = H264_Parser_RBSPtoEBSP(payload);
    unit.insert(unit.begin(), 0x41);
    Storage work;
    work.reserve(unit.size());
    for (auto _ : state) benchmark::DoNotOptimize(NV_H264_Parser_decode_nal(unit, work));
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * unit.size()));
}
BENCHMARK(decodeNal)->ArgName("oneZeroIn")->Arg(1 << 30)->Arg(256)->Arg(8);

}  // namespace
