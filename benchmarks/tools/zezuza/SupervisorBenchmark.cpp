#include <benchmark/benchmark.h>

#include "platform/windows/ShellOpen.h"
#include "tests/support/WatchedPrograms.h"
#include "tools/zezuza/Supervisor.h"

// One check of 30 listed programs on a machine that runs 300 further processes.
static void checkPrograms(benchmark::State& state) {
    WatchedPrograms folder;
    folder.install("/bin/sleep", "other");
    for (int i = 0; i < 300; ++i) windows::shellOpen({folder.path("other"), "1000"});

    std::string config = "[ProcessList]\nProcessNum=30\n";
    for (int i = 0; i < 30; ++i) {
        std::string name = "server" + std::to_string(i);
        folder.install("/bin/sleep", name);
        config += "Process_" + std::to_string(i) + "=" + name + "::1000:1\n";
    }
    folder.write("config.ini", config);
    Supervisor supervisor(folder.path());
    supervisor.check();
    for (auto _ : state) supervisor.check();
}
BENCHMARK(checkPrograms)->Unit(benchmark::kMillisecond);
