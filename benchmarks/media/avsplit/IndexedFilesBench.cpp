// Files of 2 GB through the C interface: the time and memory that their index takes, beside ffprobe
// listing the packets; and frames read back in a random order.
#include <benchmark/benchmark.h>

#include <atomic>
#include <cstdlib>
#include <fstream>
#include <map>
#include <random>
#include <string>

#include "media/avsplit/include/avsplit.h"
#include "tests/support/TempFolder.h"

namespace {

void run(const std::string& command) {
    if (std::system(command.c_str()) != 0) std::abort();
}

// 35 times the same minute of 1080p at 8 Mbit/s with sound. The files are gone when the program
// ends.
const std::string& pathOf(const std::string& format) {
    static const TempFolder folder;
    static std::map<std::string, std::string> paths;
    std::string& path = paths[format];
    if (!path.empty()) return path;
    const std::string minute = folder.path("minute.mkv"), quiet = "ffmpeg -v error -y ";
    if (paths.size() == 1)
        run(quiet +
            "-f lavfi -i testsrc2=size=1920x1080:rate=25:duration=60 -f lavfi -i sine=duration=60 "
            "-c:v libx264 -preset ultrafast -b:v 8M -g 50 -pix_fmt yuv420p -c:a aac " +
            minute);
    path = folder.path("two_gb." + format);
    run(quiet + "-stream_loop 34 -i " + minute + " -c copy " + path);
    return path;
}

// The most memory that this process had at once since the last reset, in MB.
void resetPeak() {
    std::ofstream("/proc/self/clear_refs") << 5;
}
double peak() {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);)
        if (line.starts_with("VmHWM:")) return std::strtod(line.c_str() + 6, nullptr) / 1024;
    return 0;
}

struct Index {
    std::atomic<bool> isOver = false;
    int answer;  // to each frame; below 0, the parser leaves out their bytes
    void* parser;

    Index(const std::string& path, int answer) : answer(answer) {
        auto callback = [](void*, SP_FRAME_INFO* frame, SP_INDEX_INFO*, int, void* user) {
            auto& self = *static_cast<Index*>(user);
            if (frame) return self.answer;
            self.isOver = true;
            self.isOver.notify_all();
            return 0;
        };
        parser = SP_CreateFileParser(path.c_str(), callback, this);
        isOver.wait(false);
    }
    ~Index() { SP_Destroy(parser); }
};

void indexFile(benchmark::State& state, const char* format, int answer) {
    const std::string& path = pathOf(format);
    resetPeak();
    int frames = 0;
    for (auto _ : state) {
        Index index(path, answer);
        SP_GetIndexCount(index.parser, SP_INDEX_BIT_FLAG_ALL, &frames);
    }
    state.counters["frames"] = frames;
    state.counters["peak_MB"] = peak();
}

void ffprobePackets(benchmark::State& state, const char* format) {
    const std::string command = "ffprobe -v error -show_packets " + pathOf(format) + " >/dev/null";
    for (auto _ : state) run(command);
}

void readBack(benchmark::State& state, const char* format) {
    Index index(pathOf(format), -1);
    int count = 0;
    SP_GetIndexCount(index.parser, SP_INDEX_BIT_FLAG_ALL, &count);
    std::mt19937 random(1);
    for (auto _ : state) {
        SP_INDEX_INFO place;
        SP_FRAME_INFO frame;
        SP_GetOneIndex(index.parser, static_cast<int>(random() % static_cast<unsigned>(count)),
                       &place, nullptr);
        if (SP_GetFrameByIndex(index.parser, &place, &frame) != SP_SUCCESS) std::abort();
    }
    state.SetItemsProcessed(state.iterations());
}

BENCHMARK_CAPTURE(indexFile, mp4_with_bytes, "mp4", 0)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(indexFile, mp4, "mp4", -1)
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ffprobePackets, mp4, "mp4")
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(indexFile, mkv, "mkv", 0)
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ffprobePackets, mkv, "mkv")
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(indexFile, asf, "asf", 0)
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ffprobePackets, asf, "asf")
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(indexFile, flv, "flv", 0)
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ffprobePackets, flv, "flv")
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(readBack, mp4, "mp4")->UseRealTime();
BENCHMARK_CAPTURE(readBack, mkv, "mkv")->UseRealTime();
BENCHMARK_CAPTURE(readBack, flv, "flv")->UseRealTime();
BENCHMARK_CAPTURE(readBack, asf, "asf")->UseRealTime();

}  // namespace
