#include <benchmark/benchmark.h>

#include "platform/infra/Log.h"

using namespace Norvale::Infra;

namespace {

void discard(const char* line) {
    benchmark::DoNotOptimize(line);
}

void logLine(benchmark::State& state, int printLevel) {
    if (state.thread_index() == 0) {
        setPrintOptions({.noColor = true});
        setPrintLogLevel(printLevel);
        setLogPrinter(discard);
    }
    for (auto _ : state)
        logLibName(logLevelWarn, "libInfra", "request %d of %s took %d ms\n", 4711, "client", 12);
    state.SetItemsProcessed(state.iterations());
}

}  // namespace

BENCHMARK_CAPTURE(logLine, printed, logLevelWarn)->Threads(1)->Threads(8)->UseRealTime();
BENCHMARK_CAPTURE(logLine, levelOff, logLevelError)->Threads(1)->Threads(8)->UseRealTime();
