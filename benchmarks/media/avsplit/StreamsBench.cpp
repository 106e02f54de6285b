// Streams through the C interface, in blocks of several sizes, beside ffmpeg's own splitting of the
// same file.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <vector>

#include "media/avsplit/include/avsplit.h"

namespace {

struct Format {
    const char* name;
    int streamType;
    const char* muxer;  // ffmpeg's
};
constexpr Format kFormats[] = {
    {"h264", SP_STREAM_TYPE_RAW_H264, "h264"},
    {"ts", SP_STREAM_TYPE_TS, "mpegts"},
    {"ps", SP_STREAM_TYPE_PS, "vob"},
    {"flv", SP_STREAM_TYPE_FLV, "flv"},
};

// A minute of 1080p at about 8 Mbit/s, made at the first run.
std::string streamPath(const Format& format) {
    const auto file = std::filesystem::temp_directory_path() / "avsplit_bench." += format.name;
    const std::string made = file.string() + ".new";
    const std::string command =
        "ffmpeg -v error -y -f lavfi -i testsrc2=size=1920x1080:rate=25:duration=60 "
        "-c:v libx264 -preset ultrafast -b:v 8M -g 50 -pix_fmt yuv420p -f " +
        std::string(format.muxer) + " " + made;
    if (!std::filesystem::exists(file)) {
        if (std::system(command.c_str()) != 0) std::abort();
        std::filesystem::rename(made, file);
    }
    return file.string();
}

void parseData(benchmark::State& state, const Format& format) {
    std::ifstream file(streamPath(format), std::ios::binary);
    std::vector<char> bytes{std::istreambuf_iterator<char>(file), {}};
    auto* stream = reinterpret_cast<unsigned char*>(bytes.data());
    const long size = static_cast<long>(bytes.size()), block = state.range(0);
    long frames = 0;
    for (auto _ : state) {
        void* parser = SP_CreateAvsplitEx(format.streamType, 1 << 20);
        SP_FRAME_INFO frame;
        auto take = [&] {
            while (SP_GetOneFrame(parser, &frame) == SP_SUCCESS) ++frames;
        };
        for (long at = 0; at < size; at += block) {
            SP_ParseData(parser, stream + at, static_cast<int>(std::min(block, size - at)));
            take();
        }
        SP_FlushBuffer(parser);
        take();
        SP_Destroy(parser);
    }
    state.SetBytesProcessed(state.iterations() * size);
    state.counters["frames"] = static_cast<double>(frames / state.iterations());
}

void ffmpegCopy(benchmark::State& state, const Format& format) {
    const std::string path = streamPath(format);
    const std::string command = "ffmpeg -v error -i " + path + " -c copy -f null -";
    for (auto _ : state)
        if (std::system(command.c_str()) != 0) state.SkipWithError("ffmpeg failed");
    state.SetBytesProcessed(state.iterations() *
                            static_cast<long>(std::filesystem::file_size(path)));
}

const bool kRegistered = [] {
    for (const Format& format : kFormats) {
        const std::string name = format.name;
        benchmark::RegisterBenchmark((name + "/parseData").c_str(), parseData, format)
            ->Arg(1400)
            ->Arg(10 << 10)
            ->Arg(1 << 20)
            ->Unit(benchmark::kMillisecond);
        benchmark::RegisterBenchmark((name + "/ffmpegCopy").c_str(), ffmpegCopy, format)
            ->UseRealTime()
            ->Unit(benchmark::kMillisecond);
    }
    return true;
}();

}  // namespace
