#include "tests/media/avremux/Judge.h"
#include "tests/media/avsplit/AnyCut.h"
#include "tests/support/Ffmpeg.h"
#include "tests/support/media/MediaFile.h"

namespace {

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
std::vector<size_t> beepsOf(const std::string& path) {
    constexpr size_t kPerMs = 8;
    TempFolder folder;
    ffmpeg("-v error -i " + path + " -af aresample=async=1:min_hard_comp=0.01 -ar 8000 -f s8 " +
           folder.path("sound"));
    std::vector<size_t> beeps;
    size_t loud = 0, at = 0;
    for (const char sample : folder.read("sound")) {
        ++at;
        if (std::abs(sample) < 20) continue;
        if (beeps.empty() || at > loud + 100 * kPerMs) beeps.push_back(at / kPerMs);
        loud = at;
    }
    return beeps;
}

TEST(Targets, holdSoundWhereItWas) {
    TempFolder folder;
    const std::string source = folder.path("source"), path = folder.path("out");
    const std::string pause = "select='not(between(t,2,4.999))'";
    ffmpeg("-v error -f lavfi -i \"testsrc2=s=64x64:d=8," + pause +
           "\" -f lavfi -i \"aevalsrc='0.8*sin(6283*t)*lt(mod(t+0.1,1),0.1)':s=8000:d=8:n=320,a" +
           pause + "\" -fps_mode passthrough -c:v libx264 -bf 0 -c:a pcm_alaw -f flv " + source);
    convertToFile(SC_MP4, folder.read("source"), path);
    const std::vector<size_t> expected = {900, 1900, 5900, 6900, 7900}, beeps = beepsOf(path);
    ASSERT_EQ(beeps.size(), expected.size());
    for (size_t i = 0; i < beeps.size(); ++i)
        EXPECT_NEAR(double(beeps[i]), double(expected[i]), 10);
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

TEST(Targets, holdPicturesOfMoreThanAMegabyte) {
    const SourceStream large = makeVideo(
        {.width = 1280, .height = 720, .count = 3, .encoder = "-qp 0 -vf noise=alls=100:allf=t"});
    ASSERT_GT(large.frames[0].frame_size, 1u << 20);
    expectPictures({SC_PS, SC_GDPS, SC_GAYSPS}, navOf({&large}), large, "mpeg");
    expectPictures({SC_MP4}, navOf({&large}), large);
}

}  // namespace
