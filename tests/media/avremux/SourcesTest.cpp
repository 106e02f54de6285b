#include <filesystem>
#include <map>

#include "media/avremux/core/Payload.h"
#include "media/common/Bytes.h"
#include "tests/media/avremux/Judge.h"
#include "tests/support/Bytes.h"
#include "tests/support/Ffmpeg.h"
#include "tests/support/media/MediaFile.h"

namespace {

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

// The chunks of an AVI file, with the sound of the first second in front of the pictures.
std::string withSoundAhead(const std::string& avi) {
    size_t at = avi.find("movi") + 4;
    std::string ahead = avi.substr(0, at), others;
    for (size_t size; at + 8 <= avi.size(); at += size) {
        const auto* length = reinterpret_cast<const uint8_t*>(&avi[at + 4]);
        size = 8 + ((Norvale::Media::readLe32(length) + 1) & ~1u);
        const bool isSound = avi.compare(at + 2, 2, "wb") == 0;
        (isSound && others.size() < avi.size() / 3 ? ahead : others) += avi.substr(at, size);
    }
    return ahead + others;
}

TEST(Sources, ofEveryKindAreRead) {
    constexpr Expected kAac[] = {{SC_MP4, "aac", 0}};
    constexpr Expected kMp2[] = {{SC_TS, "mp2", 0}, {SC_PS, "mp2", 0}};
    const SourceStream aac = makeTone({"aac", 44100, 2}), mp2 = makeTone({"mp2", 48000}),
                       alaw = makeTone({"pcm_alaw", 8000}), alaw16 = makeTone({"pcm_alaw", 16000});
    expectAll(kAac, wrap(aac, "mpegts", "aac"), aac);
    expectAll(kMp2, wrap(mp2, "mpegts", "mp3"), mp2);
    expectAll(kAac, wrap(aac, "flv", "aac"), aac);
    const SourceStream pcm = makeTone({"pcm_s16le", 44100});
    expectAll(kAac, wrap(pcm, "flv", "s16le -ar 44100 -ac 1"), pcm);
    TempFolder folder;
    convertToFile(SC_NAV_FILE, wrap(pcm, "flv", "s16le -ar 44100 -ac 1"), folder.path("a"));
    expectAll(kAac, folder.read("a"), pcm);
    for (const char* format : {"flv", "avi"})
        expectAll(std::span(kFiles).first(3), wrap(alaw, format, "alaw -ar 8000 -ac 1"), alaw);
    constexpr Expected kMp3[] = {{SC_TS, "mp3", 0}, {SC_PS, "mp3", 0}, {SC_MP4, "mp3", 0}};
    const SourceStream mp3 = makeTone({"mp3", 44100});
    for (const char* format : {"avi", "flv"}) expectAll(kMp3, wrap(mp3, format, "mp3"), mp3);
    expectAll(kFiles, withSoundAhead(wrap(alaw, "avi", "alaw -ar 8000 -ac 1")), alaw);

    // What one conversion writes, another one reads.
    const std::string path = folder.path("a");
    convertToFile(SC_GAYSPS, navOf({&video(), &alaw16}), path);
    expectAll(std::span(kFiles).first(3), folder.read("a"), alaw);
    const SourceStream mulaw = makeTone({"pcm_mulaw", 8000}), aac16 = makeTone({"aac", 16000}),
                       stereo = makeTone({"pcm_s16le", 44100, 2}),
                       mulaw16 = makeTone({"pcm_mulaw", 16000});
    for (SC_TYPE type : {SC_GDPS, SC_GAYSPS}) {
        for (const SourceStream* sound : {&alaw, &mulaw}) {
            convertToFile(type, navOf({&video(), sound}), path);
            expectAll(std::span(kFiles).first(3), folder.read("a"), *sound);
        }
        for (const SourceStream* sound : {&aac16, &aac}) {
            convertToFile(type, navOf({&video(), sound}), path);
            expectAll(kAac, folder.read("a"), *sound);
        }
        for (const SourceStream* sound : {&stereo, &mulaw16}) {
            convertToFile(type, navOf({&video(), sound}), path);
            expectAll(std::span(kFiles).first(3), folder.read("a"), alaw);
        }
    }
    convertToFile(SC_PS, navOf({&video(), &alaw}), path);
    expectAll(std::span(kFiles).first(2), folder.read("a"), alaw);
}

TEST(Sources, mayCutTheirSoundAnywhere) {
    constexpr Expected kAac[] = {{SC_MP4, "aac", 0}, {SC_MOV, "aac", 0}};
    constexpr Expected kMp2[] = {{SC_MP4, "mp3", 0}, {SC_TS, "mp2", 0}, {SC_PS, "mp2", 0}};
    const SourceStream aac = makeTone({"aac", 44100, 2}), mp2 = makeTone({"mp2", 48000});
    for (const size_t size : {300, 1000}) {
        SCOPED_TRACE("into pieces of " + std::to_string(size));
        const SourceStream aacPieces = inPieces(makeTone({"aac", 44100, 2}), size),
                           mp2Pieces = inPieces(makeTone({"mp2", 48000}), size);
        expectAll(kAac, navOf({&video(), &aacPieces}), aac);
        expectAll(kMp2, navOf({&video(), &mp2Pieces}), mp2);
    }
}

// Each picture is one of the source's, and they stand in its order.
void expectPartOf(const std::vector<std::string>& source,
                  const std::vector<std::string>& pictures) {
    auto place = source.begin();
    for (const std::string& picture : pictures) {
        place = std::find(place, source.end(), picture);
        ASSERT_NE(place, source.end());
        ++place;
    }
}

// Program streams cut the frames of the sound anywhere, and some don't name it.
TEST(Sources, mayBeMpegStreamsOfOthers) {
    constexpr struct {
        const char *format, *codec, *encoder;
        int oneOf;  // so many pictures is no B picture
    } kSources[] = {{"vob", "mpeg2video", "mpeg2video -bf 0", 1},
                    {"mpegts", "mpeg2video", "mpeg2video -bf 2", 3},
                    {"vob", "h264", "libx264 -bf 0", 1}};
    TempFolder folder;
    const std::string path = folder.path("source");
    for (const auto& source : kSources) {
        SCOPED_TRACE(std::string(source.codec) + " in " + source.format);
        const std::string encoders = " -c:a mp2 -c:v " + std::string(source.encoder) + " -f ";
        ffmpeg(
            "-y -v error -f lavfi -i testsrc2=s=320x240:d=3 -f lavfi -i sine=frequency=1000:d=3" +
            encoders + source.format + " " + path + encoders + "nut " + path + ".nut");
        std::vector<FileToRead> files{{path + ".nut"}};
        for (SC_TYPE type : {SC_TS, SC_PS}) {
            files.push_back({folder.path(std::to_string(type))});
            convertToFile(type, folder.read("source"), files.back().path);
        }
        // The same by way of the platform's own container, which doesn't name every codec.
        convertToFile(SC_NAV_FILE, folder.read("source"), path);
        files.push_back({folder.path("copy")});
        convertToFile(SC_TS, folder.read("source"), files.back().path);
        const std::vector<FileFound> found = readFiles(files);
        for (size_t i = 1; i < files.size(); ++i) {
            SCOPED_TRACE(files[i].path);
            const std::vector<std::string>& pictures = found[i].pictures;
            EXPECT_NEAR(double(pictures.size()), kPictures / source.oneOf, source.oneOf - 1);
            expectPartOf(found[0].pictures, pictures);
            EXPECT_NE(found[i].find(source.codec), nullptr);
            ASSERT_NE(found[i].find("mp2"), nullptr);
            EXPECT_NEAR(found[i].find("mp2")->seconds, kSeconds, 0.15);
            expectTone(found[i].sound);
        }
    }
}

TEST(Sources, mayBeginInTheMiddle) {
    TempFolder folder;
    const std::string path = folder.path("source"), copy = folder.path("copy");
    ffmpeg(
        "-v error -f lavfi -i testsrc2=s=320x240:d=8 -f lavfi -i sine=frequency=1000:d=8 "
        "-c:v libx264 -g 25 -bf 0 -c:a mp2 -ar 16000 -b:a 64k -f vob " +
        path);
    const std::string source = folder.read("source");
    constexpr size_t kPack = 2048;
    convertToFile(SC_TS, source.substr(source.size() / kPack / 4 * kPack), copy);
    const FileFound found = readFiles({{copy}})[0];
    ASSERT_NE(found.find("mp2"), nullptr);
    EXPECT_GT(found.find("mp2")->seconds, 4.5);
}

// Sound without a name is MPEG audio if its frames follow one another, or come one by one.
TEST(Sources, mayHaveHeadsOfMpegAudioByChance) {
    std::vector<uint8_t> sound(576, 0xD5);
    std::ranges::copy(bytes("FFFD A4 C0"), sound.begin());
    SP_FRAME_INFO frame{};
    frame.frameType = SP_FRAME_TYPE_AUDIO;
    frame.frameEncodeType = -1;
    frame.streamPointer = sound.data();
    frame.streamLen = 320;
    Norvale::Avremux::Payload payload;
    for (int i = 0; i < 100; ++i) payload.describe(frame);
    frame.streamLen = 576;  // as the head tells
    payload.describe(frame);
    EXPECT_EQ(frame.frameEncodeType, -1);
    Norvale::Avremux::Payload().describe(frame);
    EXPECT_EQ(frame.frameEncodeType, SP_ENCODE_AUDIO_MP2);
}

// What comes in front of pictures that never come isn't kept until the end.
TEST(Sources, mayBeAviFilesOfSoundAlone) {
    const SourceStream pcm = makeTone({"pcm_s16le", 8000});
    std::string avi = wrap(pcm, "avi", "s16le -ar 8000 -ac 1");
    avi.resize(avi.find("movi") + 4);
    for (int i = 0; i < 16; ++i) avi += "01wb" + bytes("00 00 08 00") + std::string(1 << 19, 0);
    TempFolder folder;
    SCHANDLE handle;
    ASSERT_EQ(SC_OpenFile(SC_WAV_FILE, folder.path("a").c_str(), 1, &handle), 0);
    EXPECT_EQ(feed(handle, avi), 0);
    EXPECT_GT(std::filesystem::file_size(folder.path("a")), avi.size() / 2);
    EXPECT_EQ(SC_Close(handle), 0);
}

struct Shown {
    std::vector<std::string> pictures;    // their hashes
    std::map<std::string, double> times;  // when each is shown
    double lastSound = 0;
};
// Expects that times of decoding rise, and that no picture is shown before it is decoded.
Shown shownBy(const std::string& path) {
    Shown shown{decodedPictures(path), {}};
    double decoded = -1;
    size_t count = 0;
    for (const ProbeRow& row :
         probe(path,
               "packet=codec_type,pts_time,dts_time:frame=media_type,best_effort_timestamp_time")) {
        if (row["media_type"] == "video") {
            const std::string time = row["best_effort_timestamp_time"];
            if (count < shown.pictures.size())
                shown.times[shown.pictures[count]] = time == "N/A" ? -1 : std::stod(time);
            ++count;
        } else if (row["codec_type"] == "audio") {
            shown.lastSound = std::stod(row["pts_time"]);
        } else if (row["codec_type"] == "video") {
            const double time = std::stod(row["dts_time"]);
            EXPECT_GT(time, decoded);
            if (row["pts_time"] != "N/A") {
                EXPECT_GE(std::stod(row["pts_time"]), time);
            }
            decoded = time;
        }
    }
    EXPECT_EQ(count, shown.pictures.size());
    return shown;
}

// Without the B pictures that others refer to, these would be damaged. Each is shown when it was in
// the source.
TEST(Sources, mayReferToBPictures) {
    const struct {
        std::string codecs;
        std::vector<SC_TYPE> targets;
    } sources[] = {
        {"aac -c:v libx264", {SC_MP4, SC_MOV}},
        {"mp2 -c:v libx264", {SC_FLV, SC_TS, SC_PS, SC_GAYSPS, SC_ASF_FILE, SC_AVI_FILE}},
        {"mp2 -c:v libx265 -x265-params log-level=0", {SC_TS, SC_PS, SC_GAYSPS, SC_AVI_FILE}},
    };
    TempFolder folder;
    const std::string source = folder.path("source"), copy = folder.path("copy");
    for (const auto& [codecs, targets] : sources) {
        ffmpeg("-y -v error -f lavfi -i testsrc2=s=320x240:d=3 -f lavfi -i sine=d=3 -c:a " +
               codecs + " -f mpegts " + source);
        const Shown expected = shownBy(source);
        convertToFile(SC_NAV_FILE, folder.read("source"), folder.path("nav"));
        for (const std::string from : {"source", "nav"}) {
            for (SC_TYPE target : targets) {
                SCOPED_TRACE(codecs + ", " + from + " to type " + std::to_string(target));
                convertToFile(target, folder.read(from), copy);
                const Shown shown = shownBy(copy);
                expectPartOf(expected.pictures, shown.pictures);
                EXPECT_NEAR(double(shown.pictures.size()), kPictures / 2, 6);
                if (target == SC_ASF_FILE || target == SC_AVI_FILE) continue;  // know only decoding
                const double shift =
                    expected.times.at(expected.pictures[0]) - shown.times.at(expected.pictures[0]);
                for (const auto& [picture, time] : shown.times)
                    EXPECT_NEAR(time + shift, expected.times.at(picture), 0.00101);
                if (shown.lastSound > 0) {
                    EXPECT_NEAR(shown.lastSound + shift, expected.lastSound, 0.05);
                }
            }
        }
    }
}

// Whether their containers tell the times of all pictures or of some, and of what kind they are.
TEST(Sources, showPicturesWhenTheirContainersSay) {
    const struct {
        std::string codec, format;
        size_t pictures;  // at least; plain B pictures are left out where their kind is told
        double tolerance = 0.0021;  // for times in whole milliseconds
        bool byNav = false;         // which doesn't tell when they are decoded
    } sources[] = {
        {"libx264", "flv", kPictures},
        {"libx264", "flv", kPictures, 0.0021, true},
        {"libx264 -b-pyramid none -bf 2", "mpegts", 20},
        {"libx264 -bf 2 -b_strategy 0", "mpegts", 20},
        {"libx264", "vob", 30},
        {"libx264 -bf 0", "vob", kPictures},
        {"libx264 -crf 51 -vf 'setpts=PTS+floor(N/25)*3/TB' -force_key_frames 4,8", "vob",
         24},                                    // recordings of events
        {"mpeg2video -bf 2", "vob", 24, 0.041},  // headers don't tell the order
    };
    TempFolder folder;
    const std::string stream = folder.path("stream"), copy = folder.path("copy");
    for (const auto& [codec, format, pictures, tolerance, byNav] : sources) {
        ffmpeg("-v error -f lavfi -i testsrc2=s=160x120:d=3 -f lavfi -i sine=d=3 -c:a mp2 -c:v " +
               codec + " -f mpegts " + stream);
        ffmpeg("-v fatal -i " + stream + " -c copy -f " + format +
               (format == "flv" ? " -c:a pcm_s16le " : " ") + folder.path("source"));
        const Shown expected = shownBy(stream);
        std::string source = folder.read("source");
        if (byNav) {
            convertToFile(SC_NAV_FILE, source, copy);
            source = folder.read("copy");
        }
        for (SC_TYPE target : {SC_MP4, SC_FLV, SC_TS, SC_PS}) {
            if (codec.starts_with("mpeg2") && target != SC_TS && target != SC_PS) continue;
            SCOPED_TRACE(codec + " in " + format + " to type " + std::to_string(target));
            convertToFile(target, source, copy);
            const Shown shown = shownBy(copy);
            expectPartOf(expected.pictures, shown.pictures);
            EXPECT_GE(shown.pictures.size(), pictures);
            const double shift =
                expected.times.at(expected.pictures[0]) - shown.times.at(expected.pictures[0]);
            for (const auto& [picture, time] : shown.times)
                EXPECT_NEAR(time + shift, expected.times.at(picture), tolerance);
            if (shown.lastSound > 0) {
                EXPECT_NEAR(shown.lastSound + shift, expected.lastSound, 0.1);
            }
        }
    }
}

// 8-bit samples count from 128.
TEST(Sources, mayHaveSoundOfEightBits) {
    TempFolder folder;
    const std::string path = folder.path("a.wav");
    ffmpeg("-f lavfi -i sine=frequency=1000:sample_rate=16000:duration=3 -c:a pcm_u8 " + path);
    convertToFile(SC_NAV_FILE, folder.read("a.wav"), folder.path("a.nav"));
    convertToFile(SC_WAV_FILE, folder.read("a.nav"), path);
    expectTone(readFiles({{path, false}}).at(0).sound);
}

}  // namespace
