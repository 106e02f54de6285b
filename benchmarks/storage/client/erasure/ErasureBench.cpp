#include <benchmark/benchmark.h>

#include <cstring>
#include <vector>

#include "storage/client/erasure/ErasureCode.h"
#include "storage/client/pools/PieceMgr.h"

using namespace Norvale::ZELK;

namespace {

constexpr int kData = 4;
constexpr int kParity = 2;

// The pieces of one 4+2 strip. All figures are bytes of user data in a second.
class Strip {
  public:
    explicit Strip(benchmark::State& state) : m_state(state), m_size(state.range(0)) {
        for (int i = 0; i < kData + kParity; i++) {
            char* buffer = CPieceMgr::instance()->get(m_size);
            memset(buffer, i + 1, m_size);
            pieces.push_back({buffer, i < kData ? pieceValid : pieceLost});
        }
        CErasureCode::setup();
        code.init(kData, kParity, m_size, defaultAlgorithm);
        code.encode(pieces.data(), pieces.data() + kData);
    }
    ~Strip() {
        for (char* buffer : m_absent) CPieceMgr::instance()->put(buffer, m_size);
        for (const tagPieceInfo_t& piece : pieces)
            if (piece.buffer) CPieceMgr::instance()->put(piece.buffer, m_size);
        m_state.SetBytesProcessed(m_state.iterations() * kData * m_size);
    }

    // As a read does it: as many parity pieces as data pieces are lost.
    void lose(int count) {
        for (int i = 0; i < count; i++) {
            pieces[i].state = pieceLost;
            pieces[kData + i].state = pieceValid;
        }
        for (int i = kData + count; i < kData + kParity; i++) {
            m_absent.push_back(pieces[i].buffer);
            pieces[i] = {nullptr, pieceAbsent};
        }
    }

    std::vector<tagPieceInfo_t> pieces;
    CErasureCode code;

  private:
    benchmark::State& m_state;
    const long m_size;
    std::vector<char*> m_absent;
};

// The reference for the others.
void copyData(benchmark::State& state) {
    Strip strip(state), target(state);
    for (auto _ : state)
        for (int i = 0; i < kData; i++) {
            memcpy(target.pieces[i].buffer, strip.pieces[i].buffer, state.range(0));
            benchmark::ClobberMemory();
        }
}
BENCHMARK(copyData)->Arg(65536)->Arg(1 << 20);

void encode(benchmark::State& state) {
    Strip strip(state);
    for (auto _ : state) strip.code.encode(strip.pieces.data(), strip.pieces.data() + kData);
}
BENCHMARK(encode)->Arg(65536)->Arg(1 << 20);

void rebuild(benchmark::State& state) {
    Strip strip(state);
    strip.lose(static_cast<int>(state.range(1)));
    for (auto _ : state)
        if (!strip.code.decode(strip.pieces.data(), strip.pieces.data() + kData))
            state.SkipWithError("not rebuilt");
}
BENCHMARK(rebuild)->ArgNames({"", "lost"})->ArgsProduct({{65536, 1 << 20}, {1, 2}});

}  // namespace
