#include <benchmark/benchmark.h>

#include <cstdio>
#include <iostream>

#include "storage/protocol/runtime/Log.h"
#include "storage/protocol/runtime/LogWriter.h"
#include "tests/support/TempFolder.h"

using namespace Norvale::ZELK;

namespace {

// Lines into a file, and lines of a level that is off.
void logLine(benchmark::State& state, int printLevel) {
    static TempFolder folder;
    if (state.thread_index() == 0)
        CLog::instance()->init(folder.path(), "SDK", printLevel, false, true, 50, 2, 4194304,
                               false);
    for (auto _ : state)
        zelkLogInfo("#%d,CStream::%s %d, request %d of %s took %d ms\n", 0, "call", __LINE__, 4711,
                    "client", 12);
    state.SetItemsProcessed(state.iterations());
}

}  // namespace

BENCHMARK_CAPTURE(logLine, printed, 4)->Threads(1)->Threads(8)->UseRealTime();
BENCHMARK_CAPTURE(logLine, levelOff, 3)->Threads(1)->Threads(8)->UseRealTime();

// Each line puts its colour on standard output, so the figures go to standard error.
int main(int argc, char** argv) {
    benchmark::Initialize(&argc, argv);
    if (!freopen("/dev/null", "w", stdout)) return 1;
    benchmark::ConsoleReporter reporter;
    reporter.SetOutputStream(&std::cerr);
    benchmark::RunSpecifiedBenchmarks(&reporter);
}
