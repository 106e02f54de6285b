// The writers on ten minutes of 1080p, each into a file, beside ffmpeg copying the same frames into
// the same container; and the frame container alone with frames of two sizes.
#include <benchmark/benchmark.h>
#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <vector>

#include "media/avpack/Formats.h"
#include "media/avpack/rtppacket/RtpPacket.h"
#include "media/common/Annexb.h"

namespace {

using namespace Norvale;
using namespace Norvale::Avpack;

// A minute of pictures so many times over: else the start of ffmpeg is all that is measured.
constexpr int kMinutes = 10;

const std::filesystem::path kFolder = std::filesystem::temp_directory_path();

// About 8 Mbit/s, made at the first run; the same frames as an MP4 file for ffmpeg.
const std::string& sourcePath() {
    static const std::string path = [] {
        std::string file = kFolder / "avpack_bench.h264", made = file + ".new";
        std::string encode =
            "ffmpeg -v error -y -f lavfi -i testsrc2=size=1920x1080:rate=25:duration=60 "
            "-c:v libx264 -preset ultrafast -x264-params aud=1 -b:v 8M -g 50 -pix_fmt yuv420p "
            "-f h264 " +
            made;
        std::string wrap = "ffmpeg -v error -y -i " + file + " -c copy " + file + ".mp4";
        if (!std::filesystem::exists(file)) {
            if (std::system(encode.c_str()) != 0) std::abort();
            std::filesystem::rename(made, file);
            if (std::system(wrap.c_str()) != 0) std::abort();
        }
        return file;
    }();
    return path;
}

struct Source {
    std::vector<uint8_t> bytes;
    std::vector<SGFrameInfo> frames;
};

// Each picture begins with a delimiter.
const Source& source() {
    static const Source source = [] {
        std::ifstream file(sourcePath(), std::ios::binary);
        Source s{{std::istreambuf_iterator<char>(file), {}}, {}};
        for (const Media::NalUnit& unit : Media::NalUnits(s.bytes)) {
            if (unit.h264Type() == 9) {
                SGFrameInfo frame{};
                frame.struct_size = sizeof frame;
                frame.frame_pointer = &s.bytes[unit.offset];
                frame.frame_type = SG_FRAME_TYPE_VIDEO;
                frame.frame_sub_type = SG_FRAME_SUB_TYPE_P;
                frame.frame_encode = SG_ENCODE_VIDEO_HI_H264;
                frame.width = 1920, frame.heigth = 1080, frame.frame_rate = 25;
                s.frames.push_back(frame);
            }
            SGFrameInfo& frame = s.frames.back();
            if (unit.h264Type() == 5) frame.frame_sub_type = SG_FRAME_SUB_TYPE_I;
            frame.frame_size =
                static_cast<uint32_t>(unit.bytes.data() + unit.bytes.size() - frame.frame_pointer);
        }
        return s;
    }();
    return source;
}

void writePiece(SGOutputData* piece, void* file) {
    const int out = *static_cast<int*>(file);
    const auto size = static_cast<size_t>(piece->data_size);
    const bool isBehindLast = piece->offset_type == 1 && piece->offset_pos64 == 0;
    const ssize_t written = isBehindLast
                                ? write(out, piece->data_pointer, size)
                                : pwrite(out, piece->data_pointer, size, piece->offset_pos64);
    if (written != piece->data_size) std::abort();
}

void removeUntimed(benchmark::State& state, const std::string& path) {
    state.PauseTiming();
    std::filesystem::remove(path);
    state.ResumeTiming();
}

void writeFile(benchmark::State& state, NameKind kind, const char* name,
               bool isFrameAPiece = false) {
    const Source& input = source();
    const std::string path = kFolder / (std::string("avpack_bench.out.") + name);
    for (auto _ : state) {
        auto writer = makeWriter(kind, name);
        if (!writer) return state.SkipWithError("there is no such writer yet");
        int out = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0600);
        writer->SetDataCallBack(writePiece, &out);
        if (isFrameAPiece) static_cast<CRtpPacket&>(*writer).settings().outputAll = 1;
        SGHeaderInfo header{};
        SGTailerInfo tailer{};
        writer->Init();
        writer->CreateHeader(&header, 0);
        for (int minute = 0; minute < kMinutes; ++minute)
            for (const SGFrameInfo& frame : input.frames) writer->InputData(&frame, 0u);
        writer->CreateTailer(&tailer, 0);
        close(out);
        removeUntimed(state, path);
    }
    state.SetBytesProcessed(state.iterations() * kMinutes *
                            static_cast<int64_t>(input.bytes.size()));
}

void ffmpegCopy(benchmark::State& state, const char* format) {
    const std::string path = kFolder / (std::string("avpack_bench.ffmpeg.") + format);
    const std::string command = "ffmpeg -v fatal -y -stream_loop " + std::to_string(kMinutes - 1) +
                                " -i " + sourcePath() + ".mp4 -c copy -f " + format + " " + path;
    for (auto _ : state) {
        if (std::system(command.c_str()) != 0) state.SkipWithError("ffmpeg failed");
        removeUntimed(state, path);
    }
    state.SetBytesProcessed(state.iterations() * kMinutes *
                            static_cast<int64_t>(std::filesystem::file_size(sourcePath())));
}

#define WRITER(kind, name) \
    BENCHMARK_CAPTURE(writeFile, name, kind, #name)->UseRealTime()->Unit(benchmark::kMillisecond)
#define FFMPEG(format) \
    BENCHMARK_CAPTURE(ffmpegCopy, format, #format)->UseRealTime()->Unit(benchmark::kMillisecond)

WRITER(NameKind::File, mp4);
FFMPEG(mp4);
WRITER(NameKind::File, mkv);
FFMPEG(matroska);
WRITER(NameKind::File, avi);
FFMPEG(avi);
WRITER(NameKind::File, asf);
FFMPEG(asf);
WRITER(NameKind::File, flv);
FFMPEG(flv);
WRITER(NameKind::Stream, ts);
FFMPEG(mpegts);
WRITER(NameKind::Stream, ps);
FFMPEG(vob);
WRITER(NameKind::File, nav);
// Each packet is a piece of its own, unless the user asks for whole frames: then only the system
// calls become fewer.
WRITER(NameKind::Stream, rtp);
BENCHMARK_CAPTURE(writeFile, rtp_by_frame, NameKind::Stream, "rtp", true)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

// The writers alone, whose pieces nobody takes, beside a plain copy of the same frames.
void packMinute(benchmark::State& state, const char* name) {
    const Source& input = source();
    auto writer = makeWriter(NameKind::Stream, name);
    for (auto _ : state)
        for (const SGFrameInfo& frame : input.frames) writer->InputData(&frame, 0u);
    state.SetBytesProcessed(state.iterations() * static_cast<int64_t>(input.bytes.size()));
}
BENCHMARK_CAPTURE(packMinute, rtp, "rtp")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(packMinute, ts, "ts")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(packMinute, ps, "ps")->Unit(benchmark::kMillisecond);

void copyMinute(benchmark::State& state) {
    const Source& input = source();
    std::vector<uint8_t> copy(4 << 20);
    for (auto _ : state)
        for (const SGFrameInfo& frame : input.frames) {
            std::memcpy(copy.data(), frame.frame_pointer,
                        std::min<size_t>(frame.frame_size, copy.size()));
            benchmark::ClobberMemory();
        }
    state.SetBytesProcessed(state.iterations() * static_cast<int64_t>(input.bytes.size()));
}
BENCHMARK(copyMinute)->Unit(benchmark::kMillisecond);

SGFrameInfo frameOf(std::vector<uint8_t>& payload) {
    SGFrameInfo frame = source().frames[0];
    frame.frame_encode = SG_ENCODE_VIDEO_JPEG;
    frame.frame_sub_type = SG_FRAME_SUB_TYPE_JPEG_FRAME;
    frame.frame_pointer = payload.data();
    frame.frame_size = static_cast<uint32_t>(payload.size());
    return frame;
}

void inputFrames(benchmark::State& state, unsigned type) {
    std::vector<uint8_t> payload(static_cast<size_t>(state.range(0)), 0x5A);
    const SGFrameInfo frame = frameOf(payload);
    void* writer = SG_CreateHandle(type, nullptr);
    SG_CreateHeader(writer, nullptr);
    for (auto _ : state) SG_InputFrame(writer, &frame);
    SG_DestroyHandle(writer);
    state.SetItemsProcessed(state.iterations());
    state.SetBytesProcessed(state.iterations() * state.range(0));
}
BENCHMARK_CAPTURE(inputFrames, nav, SG_STREAM_TYPE_NAV)->Arg(4 << 10)->Arg(200 << 10);
BENCHMARK_CAPTURE(inputFrames, mp4, SG_STREAM_TYPE_MP4_64)->Arg(4 << 10)->Arg(200 << 10);

// A recorder that saves the index with every 25th frame.
void millionSamplesWithSnapshots(benchmark::State& state) {
    std::vector<uint8_t> payload(100);
    const SGFrameInfo frame = frameOf(payload);
    for (auto _ : state) {
        void* mp4 = SG_CreateHandle(SG_STREAM_TYPE_MP4, nullptr);
        SG_CreateHeader(mp4, nullptr);
        SGOutputData index{};
        for (int i = 1; i <= 1000000; ++i) {
            SG_InputFrame(mp4, &frame);
            if (i % 25 == 0) SG_GetBackup(mp4, &index);
        }
        SG_CreateTailer(mp4, nullptr);
        SG_DestroyHandle(mp4);
    }
    state.SetItemsProcessed(state.iterations() * 1000000);
}
BENCHMARK(millionSamplesWithSnapshots)->Unit(benchmark::kMillisecond);

}  // namespace
