#include <benchmark/benchmark.h>

#include "storage/protocol/runtime/Log.h"
#include "storage/protocol/runtime/LogWriter.h"
#include "tests/support/TempFolder.h"

using namespace Norvale::ZELK;

namespace {

// Lines into a file, and lines of a level that is off. Run it with standard output sent to a file:
// each line puts its colour there.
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
