// Every target from every kind of source, as others read the result.
#include <span>

#include "tests/media/avremux/Convert.h"
#include "tests/media/avremux/ReadFiles.h"
#include "tests/support/Ffmpeg.h"
#include "tests/support/media/MediaFile.h"

namespace {

constexpr int kPictures = 75;
constexpr double kSeconds = 3;
constexpr int kTone = 1000;

struct Expected {
    SC_TYPE type;
    const char* sound;  // as ffmpeg names it; empty: the source's
    int rate;           // 0: the source's
    bool hasPictures = true;
};

constexpr Expected kFiles[] = {
    {SC_TS, "mp2", 16000},
    {SC_PS, "mp2", 16000},
    {SC_MP4, "aac", 0},
    {SC_FLV, "pcm_s16le", 11025},
    {SC_ASF_FILE, "pcm_s16le", 16000},
    {SC_MP4_NOSEEK, "aac", 0},
    {SC_AVI_FILE, "", 0},
    {SC_MOV, "aac", 0},
    {SC_MP464, "aac", 0},
    {SC_MOV64, "aac", 0},
    {SC_WAV_FILE, "pcm_s16le", 8000, false},
};

const SourceStream& video() {
    static const SourceStream stream = makeVideo({.count = kPictures, .keyInterval = 25});
    return stream;
}

SourceStream makeTone(AudioOptions options) {
    options.seconds = kSeconds;
    options.frequency = kTone;
    return makeAudio(options);
}

// Frequency and length are measured by the tone's periods, each of which goes from far below zero
// to far above.
void expectTone(const std::vector<int16_t>& pcm) {
    ASSERT_FALSE(pcm.empty());
    const int high = *std::ranges::max_element(pcm) / 2;
    EXPECT_GT(high, 500) << "the sound is silent";
    std::vector<size_t> periods;
    bool isBelow = false;
    for (size_t i = 0; i < pcm.size(); ++i) {
        if (pcm[i] < -high) isBelow = true;
        if (pcm[i] > high && std::exchange(isBelow, false)) periods.push_back(i);
    }
    ASSERT_GT(periods.size(), 2u);
    const double seconds = double(periods.back() - periods[0]) / kSoundRate;
    EXPECT_NEAR(double(periods.size() - 1) / seconds, kTone, 0.01 * kTone);
    // Encoders keep a rest that doesn't fill a frame, and some begin with silence.
    EXPECT_NEAR(double(pcm.size()) / kSoundRate, kSeconds, 0.15);
    EXPECT_NEAR(seconds, kSeconds, 0.3);
}

void expectAll(std::span<const Expected> targets, const std::string& source,
               const SourceStream& sound) {
    TempFolder folder;
    std::vector<FileToRead> files;
    for (const Expected& expected : targets) {
        files.push_back({folder.path(std::to_string(expected.type)), expected.hasPictures});
        convertToFile(expected.type, source, files.back().path);
    }
    const std::vector<FileFound> found = readFiles(files);
    for (size_t i = 0; i < targets.size(); ++i) {
        const Expected& expected = targets[i];
        SCOPED_TRACE(sound.codec + " to type " + std::to_string(expected.type));
        EXPECT_EQ(found[i].streams.size(), expected.hasPictures ? 2u : 1u);
        const std::string codec = *expected.sound ? expected.sound : sound.codec;
        const StreamFound* const audio = found[i].find(codec);
        ASSERT_NE(audio, nullptr) << codec;
        EXPECT_EQ(audio->sampleRate,
                  expected.rate ? expected.rate : int(sound.frames[0].sample_rate));
        expectTone(found[i].sound);
        if (!expected.hasPictures) continue;
        const StreamFound* const pictures = found[i].find("h264");
        ASSERT_NE(pictures, nullptr);
        EXPECT_EQ(pictures->packets, kPictures);
        EXPECT_NEAR(pictures->seconds, kSeconds, 0.05);
        EXPECT_EQ(found[i].pictures, video().decoded);
    }
}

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

// The streams in a container of somebody else's.
std::string wrap(const SourceStream& sound, const std::string& format,
                 const std::string& soundFormat) {
    TempFolder folder;
    const std::string pictures = folder.write("v", {video().bytes.begin(), video().bytes.end()}),
                      samples = folder.write("a", {sound.bytes.begin(), sound.bytes.end()});
    ffmpeg("-v error -framerate 25 -i " + pictures + " -f " + soundFormat + " -i " + samples +
           " -map 0 -map 1 -c copy -f " + format + " " + folder.path("out"));
    return folder.read("out");
}

TEST(Targets, takeEveryKindOfSource) {
    constexpr Expected kAac[] = {{SC_MP4, "aac", 0}};
    constexpr Expected kMp2[] = {{SC_TS, "mp2", 0}, {SC_PS, "mp2", 0}};
    const SourceStream aac = makeTone({"aac", 44100, 2}), mp2 = makeTone({"mp2", 48000}),
                       alaw = makeTone({"pcm_alaw", 8000}), alaw16 = makeTone({"pcm_alaw", 16000});
    expectAll(kAac, wrap(aac, "mpegts", "aac"), aac);
    expectAll(kMp2, wrap(mp2, "mpegts", "mp3"), mp2);
    expectAll(kAac, wrap(aac, "flv", "aac"), aac);
    const SourceStream pcm = makeTone({"pcm_s16le", 44100});
    expectAll(kAac, wrap(pcm, "flv", "s16le -ar 44100 -ac 1"), pcm);
    for (const char* format : {"flv", "avi"})
        expectAll(std::span(kFiles).first(3), wrap(alaw, format, "alaw -ar 8000 -ac 1"), alaw);

    // What one conversion writes, another one reads.
    TempFolder folder;
    const std::string path = folder.path("a");
    for (const SourceStream* sound : {&alaw, &alaw16}) {
        convertToFile(SC_GAYSPS, navOf({&video(), sound}), path);
        expectAll(std::span(kFiles).first(3), folder.read("a"), alaw);
    }
    convertToFile(SC_GDPS, navOf({&video(), &alaw}), path);
    expectAll(std::span(kFiles).first(3), folder.read("a"), alaw);
    convertToFile(SC_PS, navOf({&video(), &alaw}), path);
    expectAll(std::span(kFiles).first(2), folder.read("a"), alaw);
}

// 8-bit samples count from 128.
TEST(Targets, takeSoundOfEightBits) {
    TempFolder folder;
    const std::string path = folder.path("a.wav");
    ffmpeg("-f lavfi -i sine=frequency=1000:sample_rate=16000:duration=3 -c:a pcm_u8 " + path);
    convertToFile(SC_NAV_FILE, folder.read("a.wav"), folder.path("a.nav"));
    convertToFile(SC_WAV_FILE, folder.read("a.nav"), path);
    expectTone(readFiles({{path, false}}).at(0).sound);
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
    EXPECT_EQ(decodedPictures(folder.path("a")), h265.decoded);
}

TEST(Targets, holdPicturesOfMoreThanAMegabyte) {
    const SourceStream large = makeVideo(
        {.width = 1280, .height = 720, .count = 3, .encoder = "-qp 0 -vf noise=alls=100:allf=t"});
    ASSERT_GT(large.frames[0].frame_size, 1u << 20);
    expectPictures({SC_PS, SC_GDPS, SC_GAYSPS}, navOf({&large}), large, "mpeg");
    expectPictures({SC_MP4}, navOf({&large}), large);
}

}  // namespace
