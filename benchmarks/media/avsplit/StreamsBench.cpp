// Streams through the C interface, in blocks of several sizes, beside ffmpeg's own splitting of the
// same file.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "media/avsplit/include/avsplit.h"

namespace {

struct Format {
    const char* name;
    int streamType;
    const char* muxer;  // of ffmpeg
    // What ffmpeg can't write is made of the pictures.
    std::string (*wrap)(const SP_FRAME_INFO& picture) = nullptr;
};

// A recorder's format whose frames end where the next one begins.
std::string mdvrxFrame(const SP_FRAME_INFO& picture) {
    const bool isKey = picture.frameSubType == SP_FRAME_SUB_TYPE_VIDEO_I_FRAME;
    std::string frame = isKey ? "00dcH264" : "01dc";
    frame.resize(isKey ? 168 : 64);
    return frame.append(reinterpret_cast<const char*>(picture.framePointer),
                        static_cast<size_t>(picture.frameLen));
}

constexpr Format kFormats[] = {
    {"h264", SP_STREAM_TYPE_RAW_H264, "h264"},
    {"ts", SP_STREAM_TYPE_TS, "mpegts"},
    {"ps", SP_STREAM_TYPE_PS, "vob"},
    {"flv", SP_STREAM_TYPE_FLV, "flv"},
    {"mdvrx", SP_STREAM_TYPE_MDVRX, "h264", mdvrxFrame},
};

// A minute of 1080p at about 8 Mbit/s, made at the first run.
std::string streamPath(const Format& format) {
    const auto file = std::filesystem::temp_directory_path() / "avsplit_bench." += format.muxer;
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

template <class OnFrame>
void parse(int streamType, std::string& stream, size_t block, OnFrame onFrame) {
    void* parser = SP_CreateAvsplitEx(streamType, 1 << 20);
    SP_FRAME_INFO frame;
    auto take = [&] {
        while (SP_GetOneFrame(parser, &frame) == SP_SUCCESS) onFrame(frame);
    };
    for (size_t at = 0; at < stream.size(); at += block) {
        SP_ParseData(parser, reinterpret_cast<unsigned char*>(&stream[at]),
                     static_cast<int>(std::min(block, stream.size() - at)));
        take();
    }
    SP_FlushBuffer(parser);
    take();
    SP_Destroy(parser);
}

std::string readStream(const Format& format) {
    std::ifstream file(streamPath(format), std::ios::binary);
    std::string stream{std::istreambuf_iterator<char>(file), {}};
    if (!format.wrap) return stream;
    std::string wrapped;
    parse(SP_STREAM_TYPE_RAW_H264, stream, stream.size(),
          [&](const SP_FRAME_INFO& picture) { wrapped += format.wrap(picture); });
    return wrapped;
}

void parseData(benchmark::State& state, const Format& format) {
    std::string stream = readStream(format);
    long frames = 0;
    for (auto _ : state)
        parse(format.streamType, stream, static_cast<size_t>(state.range(0)),
              [&](const SP_FRAME_INFO&) { ++frames; });
    state.SetBytesProcessed(state.iterations() * static_cast<long>(stream.size()));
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
        if (format.wrap) continue;
        benchmark::RegisterBenchmark((name + "/ffmpegCopy").c_str(), ffmpegCopy, format)
            ->UseRealTime()
            ->Unit(benchmark::kMillisecond);
    }
    return true;
}();

}  // namespace
