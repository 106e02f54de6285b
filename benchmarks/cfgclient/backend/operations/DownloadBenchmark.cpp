// The download of all configuration files after a login, over the loopback. The stand-in
// agent's own work is part of the time.

#include <benchmark/benchmark.h>

#include "cfgclient/backend/operations/OptCommon.h"
#include "tests/support/FakeAgent.h"

using namespace opt_net;

namespace {

void downloadAllFiles(benchmark::State& state) {
    FakeAgent agent;
    COptCommon common;
    auto client = CZunpNetClient::Instance();
    client->Init();
    client->Connect("127.0.0.1", agent.port());
    for (auto _ : state) {
        state.PauseTiming();
        client->Bind(ZUNP_CMD_GET_FILE, &common);
        state.ResumeTiming();
        common.GetAllConfig();
        while (common.GetState() != COptCommon::kFinished) std::this_thread::yield();
        common.ClearFinished();
    }
    CZunpNetClient::ReleaseInstance();
}
BENCHMARK(downloadAllFiles)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
