#include <gmock/gmock.h>

#include "media/avpack/core/Frame.h"
#include "media/common/Annexb.h"
#include "tests/media/avremux/Judge.h"
#include "tests/media/avsplit/AnyCut.h"
#include "tests/support/Ffmpeg.h"
#include "tests/support/media/MediaFile.h"

namespace {

using namespace Norvale;
using Avpack::bytesOf;

TEST(Targets, holdThePicturesAndTheSound) {
    const SourceStream sound = makeTone({"pcm_alaw", 8000});
    expectAll(kFiles, navOf({&video(), &sound}), sound);
}

TEST(Targets, holdSoundOfEveryKind) {
    auto expect = [](std::span<const Expected> targets, const AudioOptions& options) {
        const SourceStream sound = makeTone(options);
        expectAll(targets, navOf({&video(), &sound}), sound);
    };
    expect(std::span(kFiles).first(3), {"pcm_mulaw", 8000});
    expect(std::span(kFiles).first(3), {"pcm_s16le", 44100, 2});
    expect(std::span(kFiles).first(2), {"mp2", 16000});                    // as it comes
    constexpr Expected kMp2[] = {{SC_MP4, "mp3", 0}, {SC_MOV, "mp3", 0}};  // as ffmpeg calls both
    expect(kMp2, {"mp2", 16000});
    expect(kMp2, {"mp2", 44100, 2});
    constexpr Expected kAac[] = {{SC_MP4, "aac", 0}};
    expect(kAac, {"aac", 44100, 2});
}

// When a beep begins, in ms. Silence stands for gaps.
std::vector<double> beepsOf(const std::string& path) {
    constexpr size_t kPerMs = 8;
    TempFolder folder;
    ffmpeg("-v error -i " + path +
           " -af aresample=async=1:min_hard_comp=0.01:first_pts=0 -ar 8000 -f s8 " +
           folder.path("sound"));
    std::vector<double> beeps;
    size_t loud = 0, at = 0;
    for (const char sample : folder.read("sound")) {
        ++at;
        if (std::abs(sample) < 20) continue;
        if (beeps.empty() || at > loud + 100 * kPerMs) beeps.push_back(double(at) / kPerMs);
        loud = at;
    }
    return beeps;
}

// Each second of the sound ends with a beep.
TEST(Targets, holdSoundWhereItWas) {
    const std::string gap = "select='not(between(t,2,4.999))'", toFlv = "-c:a pcm_alaw -f flv ";
    const std::vector<double> each = {900, 1900, 2900, 3900, 4900, 5900, 6900, 7900};
    const struct {
        std::string what, pictures, sound, format;
        std::vector<double> beeps;
        SC_TYPE type = SC_MP4;
    } cases[] = {
        {"a gap", gap, "a" + gap, toFlv, {900, 1900, 5900, 6900, 7900}},
        {"pieces of 0.2 s", "null", "aselect='gt(mod(t,1),0.79)'", toFlv, each},
        {"groups of blocks that are told at nearly one time", "null", "anull",
         "-bsf:a setts=ts='floor(N/5)*200+mod(N\\,5)' " + toFlv, each},
        {"pictures that begin later",
         "select='gte(t,2.2)'",
         "anull",
         "-c:a mp2 -ar 16000 -f mpegts ",
         {700, 1700, 2700, 3700, 4700, 5700}},
        {"long pauses, before which an encoder has half a frame",
         "null",
         "aselect='gt(mod(t,2),1.87)'",
         toFlv,
         {40, 2040, 4040, 6040},  // from the first sound on
         SC_TS},
    };
    const std::string beeping =
        "aevalsrc='0.8*sin(6283*t)*lt(mod(t+0.1,1),0.0999)':s=8000:d=8:n=320";
    TempFolder folder;
    const std::string source = folder.path("source"), path = folder.path("out");
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        ffmpeg("-copyts -f lavfi -i \"testsrc2=s=64x64:d=8," + c.pictures + "\" -f lavfi -i \"" +
               beeping + "," + c.sound + "\" -fps_mode passthrough -c:v libx264 -bf 0 " + c.format +
               source);
        convertToFile(c.type, folder.read("source"), path);
        EXPECT_THAT(beepsOf(path), testing::Pointwise(testing::DoubleNear(20), c.beeps));
    }
}

std::string asText(const std::vector<uint8_t>& bytes) {
    return {bytes.begin(), bytes.end()};
}

// Converts to each target and expects the pictures there.
void expectPictures(const std::vector<SC_TYPE>& targets, const std::string& source,
                    const SourceStream& pictures, const std::string& format = {}) {
    TempFolder folder;
    std::vector<FileToRead> files;
    for (SC_TYPE type : targets) {
        files.push_back({folder.path(std::to_string(type)), true, false, format});
        convertToFile(type, source, files.back().path);
    }
    const std::vector<FileFound> found = readFiles(files);
    for (size_t i = 0; i < targets.size(); ++i)
        EXPECT_EQ(found[i].pictures, pictures.decoded) << "type " << targets[i];
}

// The last picture of a raw stream is complete only when the stream has ended.
TEST(Targets, holdRawStreamsToTheirEnd) {
    expectPictures({SC_PS, SC_MP4, SC_FLV, SC_AVI_FILE}, asText(video().bytes), video());
    const SourceStream h265 = makeVideo({.codec = "hevc"});
    TempFolder folder;
    convertToFile(SC_NAV_FILE, asText(h265.bytes), folder.path("a"));
    // ffmpeg doesn't know this container.
    const std::string file = folder.read("a");
    const std::vector<uint8_t> nav(file.begin(), file.end());
    std::vector<uint8_t> pictures;
    for (const OwnedFrame& frame : parseInBlocks(SP_STREAM_TYPE_NVSTD, nav, {10000}))
        pictures.insert(pictures.end(), frame.stream.begin(), frame.stream.end());
    EXPECT_EQ(decodedPictures(folder.write("b", asText(pictures)), "-f hevc"), h265.decoded);
}

// The source's first key picture was lost, and its parameter sets come only once.
TEST(Targets, beginWithParameterSets) {
    SourceStream pictures = makeVideo({.count = 20, .keyInterval = 10});
    std::string source;
    for (const auto& frame : pictures.frames)
        for (const Media::NalUnit& unit : Media::NalUnits(bytesOf(frame))) {
            const bool isSet = unit.h264Type() == 7 || unit.h264Type() == 8;
            if (isSet != (&frame == pictures.frames.data())) continue;
            source.append({0, 0, 1}).append(unit.bytes.begin(), unit.bytes.end());
        }
    pictures.decoded.erase(pictures.decoded.begin(), pictures.decoded.begin() + 10);
    expectPictures({SC_PS, SC_MP4, SC_AVI_FILE}, source, pictures);
}

TEST(Targets, holdPicturesOfMoreThanAMegabyte) {
    const SourceStream large = makeVideo(
        {.width = 1280, .height = 720, .count = 3, .encoder = "-qp 0 -vf noise=alls=100:allf=t"});
    ASSERT_GT(large.frames[0].frame_size, 1u << 20);
    expectPictures({SC_PS, SC_GDPS, SC_GAYSPS}, navOf({&large}), large, "mpeg");
    expectPictures({SC_MP4}, navOf({&large}), large);
}

}  // namespace
