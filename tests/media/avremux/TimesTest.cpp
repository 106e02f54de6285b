#include <cmath>
#include <cstdio>
#include <sstream>

#include "media/avremux/core/Lookahead.h"
#include "media/avremux/core/MissingTimes.h"
#include "tests/media/avremux/Convert.h"
#include "tests/media/avsplit/AnyCut.h"
#include "tests/support/Ffmpeg.h"

// Recordings of an hour, in which pictures and sound must stay together whatever their format.
namespace {

using namespace Norvale;
using namespace Norvale::Avpack;

constexpr int kHour = 3600;

struct Pictures {
    const char* name;
    double rate;
    double jitter = 0;        // of the time stamps, in ms
    size_t missingEvery = 0;  // one of so many pictures was lost
    int bFrames = 0;
};

constexpr Pictures kSources[] = {
    {"12.5", 12.5},
    {"15 with jitter", 15, 10},
    {"25 with every fifth missing", 25, 0, 5},
    {"29.97 with B pictures", 30000 / 1001., 0, 0, 2},
    {"30 with jitter and B pictures", 30, 1, 0, 1},
    {"59.94 with every 50th missing", 60000 / 1001., 0, 50},
};

// The sound that a target takes as it comes, or can read cheaply.
struct Target {
    SC_TYPE type;
    const char* sound;
    bool isStream = false;
};
constexpr Target kTargets[] = {
    {SC_TS, "mp2", true},      {SC_PS, "mp2", true},      {SC_GDPS, "mp2", true},
    {SC_GAYSPS, "mp2", true},  {SC_MP4, "aac"},           {SC_FLV_STREAM, "pcm_alaw", true},
    {SC_ASF_FILE, "pcm_alaw"}, {SC_AVI_FILE, "pcm_alaw"},
};

// The place in the order of display. B pictures come behind the one that they are shown before.
size_t displayIndex(const SourceStream& video, size_t i) {
    const auto isB = [&](size_t at) {
        return at < video.frames.size() && video.frames[at].frame_sub_type == SG_FRAME_SUB_TYPE_B;
    };
    if (isB(i)) return i - 1;
    while (isB(i + 1)) ++i;
    return i;
}

std::string record(const Pictures& pictures, const SourceStream& video, const SourceStream& sound) {
    std::string recording;
    const SGCreateParam param{sizeof param, &recording, nullptr, nullptr,
                              [](SGOutputData* piece, void* user) {
                                  collect(piece->data_pointer, piece->data_size, user);
                              }};
    void* const writer = SG_CreateHandle(SG_STREAM_TYPE_NAV, &param);
    auto put = [&](SGFrameInfo frame, double seconds, double jitter) {
        frame.frame_time = static_cast<uint32_t>(1000 + seconds * 1000 + jitter);
        frame.frame_rate = static_cast<uint32_t>(pictures.rate);
        EXPECT_EQ(SG_InputFrame(writer, &frame), 0);
    };
    size_t heard = 0;
    for (size_t i = 0; double(i) / pictures.rate < kHour; ++i) {
        for (; double(heard) * sound.frameSeconds <= double(i) / pictures.rate; ++heard)
            put(sound.frames[heard % sound.frames.size()], double(heard) * sound.frameSeconds, 0);
        if (pictures.missingEvery && i % pictures.missingEvery == 3) continue;
        const size_t inLoop = i % video.frames.size();
        const double place = double(i - inLoop + displayIndex(video, inLoop));
        put(video.frames[inLoop], place / pictures.rate, pictures.jitter * std::sin(double(i * i)));
    }
    SG_DestroyHandle(writer);
    return recording;
}

struct Ends {
    double seen = 0, heard = 0;  // in seconds from the first picture on
};
Ends endsOf(const std::string& path) {
    const std::string command =
        "ffprobe -v error -read_intervals %+#9,3595% -show_entries "
        "packet=codec_type,dts_time,duration_time -of csv=p=0 " +
        path;
    FILE* const packets = popen(command.c_str(), "r");
    char line[200];
    double begin = -1;
    Ends ends;
    while (fgets(line, sizeof line, packets)) {
        double time = 0, duration = 0;
        const bool isPicture = line[0] == 'v';
        if (sscanf(line, "%*[a-z],%lf,%lf", &time, &duration) < 1) continue;
        if (isPicture && begin < 0) begin = time;
        double& end = isPicture ? ends.seen : ends.heard;
        end = std::max(end, time + duration);
    }
    EXPECT_EQ(pclose(packets), 0);
    return {ends.seen - begin, ends.heard - begin};
}

TEST(Times, keepPicturesAndSoundTogether) {
    TempFolder folder;
    const std::string path = folder.path("out");
    const SourceStream sounds[] = {makeAudio({"mp2", 16000}), makeAudio({"aac", 16000}),
                                   makeAudio({"pcm_alaw", 4000})};
    for (const Pictures& source : kSources) {
        const SourceStream video = makeVideo({.width = 64,
                                              .height = 64,
                                              .count = 60,
                                              .keyInterval = 60,
                                              .bFrames = source.bFrames,
                                              .encoder = "-crf 51"});
        for (const SourceStream& sound : sounds) {
            const std::string recording = record(source, video, sound);
            for (const Target& target : kTargets) {
                if (target.sound != sound.codec) continue;
                SCOPED_TRACE(std::string(source.name) + " to type " + std::to_string(target.type));
                if (target.isStream)
                    folder.write("out", convertStream(target.type, recording, 1 << 16));
                else
                    convertToFile(target.type, recording, path);
                const Ends ends = endsOf(path);
                EXPECT_NEAR(ends.seen, kHour, 0.1);
                EXPECT_NEAR(ends.heard, ends.seen, 0.1);
            }
        }
    }
}

// Some recorders tell of B pictures when they were sent.
TEST(Times, stayAsTheyAreInTheSameContainer) {
    const SourceStream video = makeVideo({.width = 64, .height = 64, .bFrames = 2});
    std::vector<SGFrameInfo> frames = video.frames;
    for (size_t i = 0; i < frames.size(); ++i)
        frames[i].frame_time = static_cast<uint32_t>(1000 + 40 * i);
    const std::string copy =
        convertStream(SC_NAV_STREAM, Packager(SG_STREAM_TYPE_NAV).write(frames));
    const std::vector<uint8_t> bytes(copy.begin(), copy.end());
    const std::vector<OwnedFrame> found = parseInBlocks(SP_STREAM_TYPE_NVSTD, bytes, {10000});
    ASSERT_EQ(found.size(), frames.size());
    for (size_t i = 0; i < found.size(); ++i)
        EXPECT_EQ(found[i].info.timeStamp, frames[i].frame_time) << i;
}

// The first whole frame begins in a piece that was sent before the pictures.
TEST(Times, ofSoundInPiecesBeginWithThePictures) {
    const SourceStream video = makeVideo({.width = 64, .height = 64});
    const SourceStream sound = makeAudio({"mp2", 16000});
    const size_t size = sound.frames[0].frame_size * 2 / 5;
    const double duration = 1000 * sound.frameSeconds * 2 / 5;
    std::vector<SGFrameInfo> frames;
    for (size_t i = 0, piece = 0; i < video.frames.size(); ++i) {
        frames.push_back(video.frames[i]);
        frames.back().frame_time = static_cast<uint32_t>(1000 + 40 * i);
        for (; double(piece) * duration <= 40 * double(i); ++piece) {
            SGFrameInfo part = sound.frames[0];
            part.frame_pointer += piece * size;
            part.frame_size = static_cast<uint32_t>(size);
            part.frame_time = static_cast<uint32_t>(960 + double(piece) * duration);
            frames.push_back(part);
        }
    }
    const std::string recording = Packager(SG_STREAM_TYPE_NAV).write(frames);
    TempFolder folder;
    for (SC_TYPE type : {SC_TS, SC_PS}) {
        const Ends ends = endsOf(folder.write("out", convertStream(type, recording)));
        EXPECT_NEAR(ends.heard, ends.seen, 0.2);
    }
}

// Frames of a source, each as its kind and when it is shown, such as "I1000 P1040 B1020 S1000" with
// S for sound and R for B pictures that others refer to. Behind a slash may stand when it is
// decoded, behind a # the picture's place in the order of display. Gives when they are shown or
// heard, in ms, and "-" where that stays open.
std::string timesOf(const std::string& frames) {
    Avremux::SourceClock clock;
    std::istringstream words(frames);
    std::string times;
    Avremux::Lookahead lookahead(clock, [&](SP_FRAME_INFO& frame, const Avsplit::Told& told) {
        const Avremux::FrameTime time = frame.frameType == SP_FRAME_TYPE_AUDIO
                                            ? clock.sound(told)
                                            : clock.picture(frame, told, Media::PictureRate(25));
        times += (times.empty() ? "" : " ") +
                 (time.ticks ? std::to_string((*time.ticks + time.delay) / 90) : "-");
    });
    Avremux::MissingTimes missing(
        [&](SP_FRAME_INFO& frame, const Avsplit::Told& told) { lookahead.put(frame, told); });
    for (std::string word; words >> word;) {
        SP_FRAME_INFO frame{};
        Avsplit::Told told;
        if (const size_t mark = word.find('#'); mark != std::string::npos) {
            told.displayPlace = std::stoll(word.substr(mark + 1));
            told.sharesPacket = true;
            word.resize(mark);
        }
        if (word.size() > 1 && word[1] != '/') told.shown = std::stoll(word.substr(1)) * 90;
        if (const size_t slash = word.find('/'); slash != std::string::npos)
            told.decoded = std::stoll(word.substr(slash + 1)) * 90;
        frame.frameType = word[0] == 'S' ? SP_FRAME_TYPE_AUDIO : SP_FRAME_TYPE_VIDEO;
        uint8_t picture[] = {0, 0, 1, static_cast<uint8_t>(word[0] == 'B' ? 0x01 : 0x41), 0x9A};
        frame.frameEncodeType = SP_ENCODE_VIDEO_NV_H264;
        frame.frameRate = 25;
        frame.streamPointer = picture;
        frame.streamLen = sizeof picture;
        frame.frameSubType =
            static_cast<int>(std::min<size_t>(std::string("IPB").find(word[0]), 2));
        missing.put(frame, told);
    }
    missing.release();
    lookahead.release();
    return times;
}

TEST(Times, arePutInOrder) {
    const struct {
        const char *what, *frames, *times;
    } cases[] = {
        {"an hour between two events",
         "I1000 P1040 S1040 P3601000 S1080 S3601010 P3601040 S3601050",
         "40 80 80 120 120 130 160 170"},
        {"the same, the sound first", "I1000 P1040 S1040 S3601010 P3601000 P3601040 S3601050",
         "40 80 80 120 120 160 160"},
        {"a clock that was set back", "I9000000 P9000040 S9000040 P1000 S1010 P1040 S1050",
         "40 80 80 120 130 160 170"},
        {"the same by two seconds", "I9000 P9040 S9040 P7080 S9080 P7120 S7120 P7160",
         "40 80 80 120 120 160 160 200"},
        {"the same, the sound first", "I9000 P9040 S9040 S7080 P9080 S7120 P7120 P7160",
         "40 80 80 120 120 160 160 200"},
        {"the same, the sound late and in long pieces",
         "I7000 S7600 S8000 P9000 P9040 P7080 S8400 S8800 P8040 P8080 S7200 P9120 S9120",
         "40 640 1040 2040 2080 2100 1440 1840 2120 2140 240 2180 2160"},
        {"sound without pictures", "I1000 S1000 S3000 S5000 S7000 P7000 P7040",
         "40 40 2040 4040 6040 6040 6080"},
        {"a clock that stands still, and jitters", "I1000 P1040 P1040 P1120 P1110 P1200",
         "40 80 120 160 180 220"},
        {"times of decoding", "I1080/1000 P1200/1040 R1120/1080 B1120/1120 B1160 P1240/1200",
         "120 240 160 120 120 280"},
        // Those that are left out repeat when the last one was decoded.
        {"B pictures that others refer to", "I1000 P1160 R1080 B1040 B1120 P1320 R1240 B1200 B1280",
         "40 200 120 40 40 360 280 200 200"},
        {"no times", "I P B B P S", "40 80 80 80 200 -"},
        {"pictures without a time, at another rate than told", "I1000 P1120 P P1360 P P1600 P1720",
         "40 160 280 400 520 640 760"},
        {"several pictures in a packet", "I1000#0 P#2 S1010 P#4 P1240#6 P#8 P#10",
         "40 120 50 200 280 360 440"},
        {"the same around a gap, behind which a key picture stands",
         "I1000#0 P1040#2 P#4 I#6 P#8 P4000#10", "40 80 120 2960 3000 3040"},
        {"the same where the rate changes", "I1000#0 P1040#2 P#4 I#6 P#8 P1420#10 P1570#12",
         "40 80 120 160 310 460 610"},
        {"the same around a gap without a key picture",
         "I1000#0 P1040#2 P#4 P#6 P1160#8 P#10 P4000#12 P#14 P4080#16",
         "40 80 120 160 200 240 3040 3080 3120"},
        {"the same where the rate changes much without a key picture",
         "I1000#0 P1040#2 P#4 P1120#6 P#8 P1520#10 P#12 P1920#14", "40 80 120 160 200 560 760 960"},
        {"times of decoding from a later picture on",
         "I1000 P1040 P1080/1040 P1120/1080 P1160/1120", "40 80 120 160 200"},
        {"pictures in front of a gap without a time", "I1000 P P P P6100 P6140",
         "40 80 120 160 5140 5180"},
        {"times of decoding alone", "I/0 P/40 R/80 B/120 B/160 P/200 R/240",
         "120 280 200 120 120 440 360"},
    };
    for (const auto& c : cases) EXPECT_EQ(timesOf(c.frames), c.times) << c.what;
}

// A live source that has told one time must not come in bursts.
TEST(Times, arentWaitedForInVain) {
    size_t passed = 0;
    Avremux::MissingTimes missing([&](SP_FRAME_INFO&, const Avsplit::Told&) { ++passed; });
    SP_FRAME_INFO frame{};
    frame.frameType = SP_FRAME_TYPE_VIDEO;
    frame.frameSubType = SP_FRAME_SUB_TYPE_VIDEO_P_FRAME;
    Avsplit::Told told;
    told.shown = 0;
    for (size_t i = 1; i <= 1000; ++i) {
        missing.put(frame, told);
        told.shown.reset();
        told.sharesPacket = true;
        if (i > 500) {
            EXPECT_EQ(passed, i);
        }
    }
}

}  // namespace
