#include "tests/media/avremux/Judge.h"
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
    expect(std::span(kFiles).first(2), {"mp2", 16000});  // as it comes
    constexpr Expected kAac[] = {{SC_MP4, "aac", 0}};
    expect(kAac, {"aac", 44100, 2});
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
    EXPECT_EQ(decodedPictures(folder.path("a"), "-f hevc"), h265.decoded);
}

TEST(Targets, holdPicturesOfMoreThanAMegabyte) {
    const SourceStream large = makeVideo(
        {.width = 1280, .height = 720, .count = 3, .encoder = "-qp 0 -vf noise=alls=100:allf=t"});
    ASSERT_GT(large.frames[0].frame_size, 1u << 20);
    expectPictures({SC_PS, SC_GDPS, SC_GAYSPS}, navOf({&large}), large, "mpeg");
    expectPictures({SC_MP4}, navOf({&large}), large);
}

}  // namespace
