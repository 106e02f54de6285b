// Every target from every kind of source, as others read the result.
#include <cstring>
#include <map>
#include <span>
#include <sstream>

#include "tests/media/avremux/Convert.h"
#include "tests/support/Ffmpeg.h"
#include "tests/support/media/MediaFile.h"

namespace {

constexpr int kPictures = 75;
constexpr double kSeconds = 3;
constexpr int kTone = 1000;

struct Expected {
    SC_TYPE type;
    const char* container;  // as ffmpeg names it
    const char* sound;      // empty: the source's
    int rate;               // 0: the source's
    bool hasPictures = true;
};

constexpr Expected kFiles[] = {
    {SC_TS, "mpegts", "mp2", 16000},
    {SC_PS, "mpeg", "mp2", 16000},
    {SC_MP4, "mp4", "aac", 0},
    {SC_FLV, "flv", "pcm_s16le", 11025},
    {SC_ASF_FILE, "asf", "pcm_s16le", 16000},
    {SC_MP4_NOSEEK, "mp4", "aac", 0},
    {SC_AVI_FILE, "avi", "", 0},
    {SC_MOV, "mov", "aac", 0},
    {SC_MP464, "mp4", "aac", 0},
    {SC_MOV64, "mov", "aac", 0},
    {SC_WAV_FILE, "wav", "pcm_s16le", 8000, false},
};

const SourceStream& video() {
    static const SourceStream stream = makeVideo({.count = kPictures, .keyInterval = 25});
    return stream;
}

// Frequency and length are measured by the tone's periods, each of which goes from far below zero
// to far above.
void expectTone(const std::string& bytes) {
    std::vector<int16_t> pcm(bytes.size() / 2);
    std::memcpy(pcm.data(), bytes.data(), 2 * pcm.size());
    const int high = *std::ranges::max_element(pcm) / 2;
    EXPECT_GT(high, 500) << "the sound is silent";
    std::vector<size_t> periods;
    bool isBelow = false;
    for (size_t i = 0; i < pcm.size(); ++i) {
        if (pcm[i] < -high) isBelow = true;
        if (pcm[i] > high && std::exchange(isBelow, false)) periods.push_back(i);
    }
    ASSERT_GT(periods.size(), 2u);
    const double seconds = double(periods.back() - periods[0]) / 48000;
    EXPECT_NEAR(double(periods.size() - 1) / seconds, kTone, 0.01 * kTone);
    // Encoders keep a rest that doesn't fill a frame, and some begin with silence.
    EXPECT_NEAR(double(pcm.size()) / 48000, kSeconds, 0.15);
    EXPECT_NEAR(seconds, kSeconds, 0.3);
}

void expectStreams(const std::string& path, const Expected& expected, const SourceStream& sound) {
    std::map<std::string, ProbeRow> found;
    for (const ProbeRow& row :
         probe(path, "stream=codec_name,sample_rate,nb_read_packets -count_packets"))
        if (!row["codec_name"].empty()) found[row["codec_name"]] = row;
    const std::string codec = *expected.sound ? expected.sound : sound.codec;
    EXPECT_EQ(found.size(), expected.hasPictures ? 2u : 1u);
    ASSERT_TRUE(found.contains(codec)) << codec;
    const int rate = expected.rate ? expected.rate : int(sound.frames[0].sample_rate);
    EXPECT_EQ(found[codec]["sample_rate"], std::to_string(rate));

    TempFolder folder;
    std::string command = "-guess_layout_max 0 -i " + path +
                          " -map 0:a:0 -ac 1 -ar 48000 -f s16le " + folder.path("pcm");
    if (expected.hasPictures)
        command += " -map 0:v:0 -fps_mode passthrough -f framemd5 " + folder.path("pictures");
    ffmpeg(command);
    expectTone(folder.read("pcm"));
    if (!expected.hasPictures) return;
    EXPECT_EQ(found["h264"]["nb_read_packets"], std::to_string(kPictures));
    std::vector<std::string> pictures;
    std::istringstream lines(folder.read("pictures"));
    for (std::string line; std::getline(lines, line);)
        if (line[0] != '#') pictures.push_back(line.substr(line.rfind(' ') + 1));
    EXPECT_EQ(pictures, video().decoded);
}

SourceStream makeTone(AudioOptions options) {
    options.seconds = kSeconds;
    options.frequency = kTone;
    return makeAudio(options);
}

void expectAll(std::span<const Expected> targets, const SourceStream& sound) {
    TempFolder folder;
    const std::string source = navOf({&video(), &sound});
    for (const Expected& expected : targets) {
        SCOPED_TRACE(sound.codec + " to " + expected.container + ", type " +
                     std::to_string(expected.type));
        const std::string path = folder.path(std::string("a.") + expected.container);
        convertToFile(expected.type, source, path);
        expectStreams(path, expected, sound);
    }
}

TEST(Targets, holdThePicturesAndTheSound) {
    expectAll(kFiles, makeTone({"pcm_alaw", 8000}));
}

TEST(Targets, holdSoundOfEveryKind) {
    for (const AudioOptions& options : {AudioOptions{"pcm_mulaw", 8000}, {"pcm_s16le", 44100, 2}})
        expectAll(std::span(kFiles).first(3), makeTone(options));
    expectAll(std::span(kFiles).first(2), makeTone({"mp2", 16000}));  // as it comes
    constexpr Expected kAac[] = {{SC_MP4, "mp4", "aac", 0}};
    expectAll(kAac, makeTone({"aac", 44100, 2}));
}

std::string asText(const std::vector<uint8_t>& bytes) {
    return {bytes.begin(), bytes.end()};
}

// The last picture of a raw stream is complete only when the stream has ended.
TEST(Targets, holdRawStreamsToTheirEnd) {
    TempFolder folder;
    const std::string path = folder.path("a");
    for (SC_TYPE type : {SC_PS, SC_MP4, SC_FLV, SC_AVI_FILE, SC_NAV_FILE}) {
        SCOPED_TRACE(type);
        convertToFile(type, asText(video().bytes), path);
        EXPECT_EQ(decodedPictures(path), video().decoded);
    }
    const SourceStream h265 = makeVideo({.codec = "hevc"});
    convertToFile(SC_NAV_FILE, asText(h265.bytes), path);
    EXPECT_EQ(decodedPictures(path), h265.decoded);
}

TEST(Targets, holdPicturesOfMoreThanAMegabyte) {
    const SourceStream large = makeVideo(
        {.width = 1920, .height = 1080, .count = 3, .encoder = "-qp 0 -vf noise=alls=100:allf=t"});
    ASSERT_GT(large.frames[0].frame_size, 1u << 20);
    TempFolder folder;
    const std::string path = folder.path("a");
    for (SC_TYPE type : {SC_TS, SC_PS, SC_GAYSPS, SC_MP4}) {
        SCOPED_TRACE(type);
        convertToFile(type, navOf({&large}), path);
        EXPECT_EQ(decodedPictures(path, "-v error"), large.decoded);
    }
}

}  // namespace
