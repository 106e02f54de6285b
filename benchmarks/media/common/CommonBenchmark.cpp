#include <benchmark/benchmark.h>

#include <random>

#include "media/common/Annexb.h"
#include "media/common/Checks.h"

namespace {

using namespace Norvale::Media;

// A coded picture of 1 MiB: dense bytes, in which 00 00 is followed by 03 at the least.
const std::vector<uint8_t>& picture() {
    static const std::vector<uint8_t> bytes = [] {
        std::mt19937 random(1);
        std::vector<uint8_t> made(1 << 20);
        for (uint8_t& byte : made) byte = static_cast<uint8_t>(random());
        for (size_t i = 2; i < made.size(); ++i)
            if (made[i - 2] == 0 && made[i - 1] == 0) made[i] |= 3;
        return made;
    }();
    return bytes;
}

template <auto function>
void overPicture(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(function(picture()));
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * picture().size()));
}

size_t countUnits(std::span<const uint8_t> stream) {
    size_t count = 0;
    for (const NalUnit& unit : NalUnits(stream)) count += unit.prefix;
    return count;
}

BENCHMARK(overPicture<countUnits>)->Name("start-code search");
BENCHMARK(overPicture<sum32>)->Name("sum32");
BENCHMARK(overPicture<crc32>)->Name("crc32");

void convert(benchmark::State& state) {
    std::vector<uint8_t> stream = {0, 0, 0, 1}, out(picture().size() + 4);
    stream.insert(stream.end(), picture().begin(), picture().end());
    for (auto _ : state) benchmark::DoNotOptimize(toLengthPrefixed(stream, out));
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * stream.size()));
}
BENCHMARK(convert)->Name("start codes to lengths");

}  // namespace
