// Pictures: a stream fed in blocks of several sizes, which should make little difference; and whole
// files, beside ffmpeg copying the same frames. Sound: seconds encoded anew in a second.
#include <benchmark/benchmark.h>

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <vector>

#include "media/avremux/audio/AACEncode.h"
#include "media/avremux/audio/AudioToG711A.h"
#include "media/avremux/audio/AudioToMpeg2.h"
#include "media/avremux/include/avremux.h"
#include "tests/support/TempFolder.h"

namespace {

using namespace Norvale::Avpack;
using namespace Norvale::Avremux;

// The large files, gone at the end.
const TempFolder& folder() {
    static const TempFolder made;
    return made;
}

// A minute of 1080p at 8 Mbit/s, which stays for the next run.
std::string rawSource() {
    const std::string path = std::filesystem::temp_directory_path() / "avremux_bench.h264",
                      made = path + ".new";
    const std::string encode =
        "ffmpeg -v error -y -f lavfi -i testsrc2=size=1920x1080:rate=25:duration=60 -c:v libx264 "
        "-preset ultrafast -x264-params aud=1 -bf 0 -b:v 8M -g 50 -pix_fmt yuv420p -f h264 " +
        made;
    if (!std::filesystem::exists(path)) {
        if (std::system(encode.c_str()) != 0) std::abort();
        std::filesystem::rename(made, path);
    }
    return path;
}

void convert(SC_TYPE target, const std::string& source, const std::string& path, size_t blockSize) {
    std::ifstream file(source, std::ios::binary);
    std::vector<char> block(blockSize);
    SCHANDLE handle;
    if (SC_OpenFile(target, path.c_str(), 1, &handle) != 0) std::abort();
    while (file.read(block.data(), static_cast<std::streamsize>(block.size())), file.gcount() > 0)
        SC_InputData(handle, reinterpret_cast<unsigned char*>(block.data()),
                     static_cast<int>(file.gcount()));
    SC_EndInput(handle);
    SC_Close(handle);
}

void run(const std::string& command) {
    if (std::system(command.c_str()) != 0) std::abort();
}

// The minute in the platform's container; ten of them in others, so that ffmpeg's start doesn't
// count for much.
std::string source(const std::string& format) {
    const std::string path = folder().path(format);
    if (std::filesystem::exists(path)) return path;
    if (format == "nav") {
        convert(SC_NAV_FILE, rawSource(), path, 1 << 20);
    } else if (format == "mpegts") {
        const std::string minute = folder().path("minute.mp4");
        run("ffmpeg -v error -y -i " + rawSource() + " -c copy " + minute);
        run("ffmpeg -v error -y -stream_loop 9 -i " + minute + " -c copy -f mpegts " + path);
    } else {
        run("ffmpeg -v error -y -i " + source("mpegts") + " -c copy -f " + format + " " + path);
    }
    return path;
}

void feed(benchmark::State& state) {
    static const std::vector<uint8_t> stream = [] {
        std::ifstream file(source("nav"), std::ios::binary);
        return std::vector<uint8_t>{std::istreambuf_iterator<char>(file), {}};
    }();
    const auto blockSize = static_cast<size_t>(state.range(0));
    size_t written = 0;
    auto count = [](unsigned char*, int length, void* user) {
        *static_cast<size_t*>(user) += static_cast<size_t>(length);
    };
    for (auto _ : state) {
        SCHANDLE handle;
        SC_Open(SC_TS, count, &written, &handle);
        for (size_t at = 0; at < stream.size(); at += blockSize)
            SC_InputData(handle, const_cast<uint8_t*>(&stream[at]),
                         static_cast<int>(std::min(blockSize, stream.size() - at)));
        SC_Close(handle);
    }
    if (written < stream.size()) state.SkipWithError("frames are missing");
    state.SetBytesProcessed(state.iterations() * static_cast<int64_t>(stream.size()));
}
BENCHMARK(feed)
    ->Name("nav to ts, by block size")
    ->Arg(1 << 10)
    ->Arg(10 << 10)
    ->Arg(1 << 20)
    ->Unit(benchmark::kMillisecond);

void toMp4(benchmark::State& state, const char* format, bool withFfmpeg) {
    const std::string from = source(format), to = folder().path("out.mp4");
    const auto size = std::filesystem::file_size(from);
    const std::string copy = "ffmpeg -v fatal -y -i " + from + " -c copy " + to;
    for (auto _ : state) {
        if (!withFfmpeg)
            convert(SC_MP4, from, to, 10240);
        else if (std::system(copy.c_str()) != 0)
            return state.SkipWithError("ffmpeg failed");
        state.PauseTiming();
        const bool isWhole = std::filesystem::file_size(to) > size / 10 * 9;
        std::filesystem::remove(to);
        if (!isWhole) return state.SkipWithError("frames are missing");
        state.ResumeTiming();
    }
    state.SetBytesProcessed(state.iterations() * static_cast<int64_t>(size));
}
#define TO_MP4(format)                                       \
    BENCHMARK_CAPTURE(toMp4, format, #format, false)         \
        ->UseRealTime()                                      \
        ->Unit(benchmark::kMillisecond);                     \
    BENCHMARK_CAPTURE(toMp4, format##_ffmpeg, #format, true) \
        ->UseRealTime()                                      \
        ->Unit(benchmark::kMillisecond)
TO_MP4(mpegts);
TO_MP4(vob);

// Blocks of 40 ms with a tone.
struct Sound {
    SGFrameInfo info{};
    std::vector<uint8_t> block;
};
Sound soundOf(uint32_t encodeType, int rate) {
    Sound sound;
    sound.info.frame_encode = encodeType;
    sound.info.sample_rate = static_cast<uint32_t>(rate);
    sound.info.channels = 1;
    std::vector<int16_t> pcm;
    for (int i = 0; i < rate / 25; ++i)
        pcm.push_back(static_cast<int16_t>(10000 * std::sin(6283.0 * i / rate)));
    sound.block.resize(pcm.size());
    if (encodeType == SG_ENCODE_AUDIO_PCM16) {
        const auto* bytes = reinterpret_cast<const uint8_t*>(pcm.data());
        sound.block.assign(bytes, bytes + 2 * pcm.size());
    } else {
        Norvale::Codec::g711a_Encode(pcm, sound.block.data());
    }
    sound.info.frame_pointer = sound.block.data();
    sound.info.frame_size = static_cast<uint32_t>(sound.block.size());
    return sound;
}

struct ToMp2 : CAudioToMpeg2 {
    size_t operator()(const Sound& s) { return Convert(s.info).size(); }
};
struct ToG711A : CAudioToG711A {
    size_t operator()(const Sound& s) { return Convert(s.info).size(); }
};
struct ToPcm : CPcmResample {
    size_t operator()(const Sound& s) { return Encode(s.info, {16000, 1}).size(); }
};
struct ToAac : CAACEncode {
    size_t operator()(const Sound& s) {
        size_t size = put(s.info);
        while (const size_t frame = next().size()) size += frame;
        return size;
    }
};

template <class Encoder, uint32_t encodeType, int rate>
void encode(benchmark::State& state) {
    const Sound sound = soundOf(encodeType, rate);
    Encoder encoder;
    size_t size = 0;
    for (auto _ : state) size += encoder(sound);
    if (!size && state.iterations() > 10) state.SkipWithError("no sound comes out");
    state.counters["seconds/s"] =
        benchmark::Counter(double(state.iterations()) / 25, benchmark::Counter::kIsRate);
}
BENCHMARK(encode<ToMp2, SG_ENCODE_AUDIO_G711A, 8000>)->Name("g711a 8000 to mp2");
BENCHMARK(encode<ToMp2, SG_ENCODE_AUDIO_G711U, 8000>)->Name("g711u 8000 to mp2");
BENCHMARK(encode<ToMp2, SG_ENCODE_AUDIO_PCM16, 44100>)->Name("pcm 44100 to mp2");
BENCHMARK(encode<ToAac, SG_ENCODE_AUDIO_G711A, 8000>)->Name("g711a 8000 to aac");
BENCHMARK(encode<ToAac, SG_ENCODE_AUDIO_PCM16, 44100>)->Name("pcm 44100 to aac");
BENCHMARK(encode<ToPcm, SG_ENCODE_AUDIO_G711A, 8000>)->Name("g711a 8000 to pcm 16000");
BENCHMARK(encode<ToPcm, SG_ENCODE_AUDIO_PCM16, 44100>)->Name("pcm 44100 to pcm 16000");
BENCHMARK(encode<ToG711A, SG_ENCODE_AUDIO_G711A, 16000>)->Name("g711a 16000 to g711a 8000");

}  // namespace
