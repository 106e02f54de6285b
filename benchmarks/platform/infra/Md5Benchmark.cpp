#include <benchmark/benchmark.h>

#include <vector>

#include "platform/infra/Md5.h"

namespace {

void md5(benchmark::State& state) {
    std::vector<uint8_t> bytes(1 << 20, 0x5A);
    char digits[33] = {};
    for (auto _ : state) {
        Norvale::Utils::CMd5 md5;
        md5.update(bytes.data(), bytes.size());
        md5.hex(digits);
        benchmark::DoNotOptimize(digits);
    }
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * bytes.size()));
}
BENCHMARK(md5)->Name("MD5");

}  // namespace
