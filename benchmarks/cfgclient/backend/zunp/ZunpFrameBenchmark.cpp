// The frame codec beside zlib alone, on the pieces in which files travel.

#include <benchmark/benchmark.h>

#include <random>
#include <string>
#include <vector>

#include "cfgclient/backend/zunp/ZunpFrameReader.h"
#include "cfgclient/backend/zunp/ZunpFrameWriter.h"

using namespace opt_net;

namespace {

constexpr size_t kPiece = 32768;

std::string piece(bool random) {
    std::mt19937 generator(1);
    std::string bytes;
    while (bytes.size() < kPiece) {
        if (random)
            bytes += static_cast<char>(generator());
        else
            bytes += "\t<ServerId>" + std::to_string(generator() % 10000) + "</ServerId>\n";
    }
    bytes.resize(kPiece);
    return bytes;
}

// A message without end, begun and ready for its pieces.
ZunpFixedPart endlessMessage() {
    return ZunpFixedPart::request(ZUNP_CMD_SEND_FILE)
        .putFileSize(kPushSizeOffset, uint64_t{1} << 60);
}

void useZlib(z_stream& zlib, const void* in, size_t inSize, void* out, size_t outSize) {
    zlib.next_in = static_cast<Bytef*>(const_cast<void*>(in));
    zlib.avail_in = static_cast<uInt>(inSize);
    zlib.next_out = static_cast<Bytef*>(out);
    zlib.avail_out = static_cast<uInt>(outSize);
}

void writeFrames(benchmark::State& state) {
    const std::string data = piece(state.range(0));
    ZunpFrameWriter writer;
    auto begin = endlessMessage();
    writer.WriteChunk(begin.data(), static_cast<size_t>(begin.size()));
    for (auto _ : state) benchmark::DoNotOptimize(writer.WriteChunk(data.data(), data.size()));
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * kPiece));
}

void deflateAlone(benchmark::State& state) {
    const std::string data = piece(state.range(0));
    std::vector<char> out(compressBound(kPiece));
    z_stream zlib{};
    deflateInit(&zlib, Z_DEFAULT_COMPRESSION);
    for (auto _ : state) {
        deflateReset(&zlib);
        useZlib(zlib, data.data(), data.size(), out.data(), out.size());
        benchmark::DoNotOptimize(deflate(&zlib, Z_FINISH));
    }
    deflateEnd(&zlib);
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * kPiece));
}

void readFrames(benchmark::State& state) {
    const std::string data = piece(state.range(0));
    ZunpFrameWriter writer;
    ZunpFrameReader reader;
    auto feed = [&](const std::string& frame) {
        int consumed;
        reader.FeedBytes(frame.data(), static_cast<int>(frame.size()), &consumed);
        reader.ConsumeMessage(reader.messageSize());
    };
    auto begin = endlessMessage();
    writer.WriteChunk(begin.data(), static_cast<size_t>(begin.size()));
    feed(std::string(writer.frame()));
    writer.WriteChunk(data.data(), data.size());
    const std::string frame(writer.frame());
    for (auto _ : state) feed(frame);
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * kPiece));
}

void inflateAlone(benchmark::State& state) {
    const std::string data = piece(state.range(0));
    std::vector<char> packed(compressBound(kPiece)), out(kPiece);
    uLongf size = packed.size();
    compress(reinterpret_cast<Bytef*>(packed.data()), &size,
             reinterpret_cast<const Bytef*>(data.data()), kPiece);
    z_stream zlib{};
    inflateInit(&zlib);
    for (auto _ : state) {
        inflateReset(&zlib);
        useZlib(zlib, packed.data(), size, out.data(), out.size());
        benchmark::DoNotOptimize(inflate(&zlib, Z_FINISH));
    }
    inflateEnd(&zlib);
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * kPiece));
}

// Argument: text (0) or random bytes (1).
BENCHMARK(writeFrames)->Arg(0)->Arg(1);
BENCHMARK(deflateAlone)->Arg(0)->Arg(1);
BENCHMARK(readFrames)->Arg(0)->Arg(1);
BENCHMARK(inflateAlone)->Arg(0)->Arg(1);

}  // namespace
