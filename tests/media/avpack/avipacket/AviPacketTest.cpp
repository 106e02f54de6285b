#include "media/avpack/avipacket/AviPacket.h"

#include <random>

#include "media/avpack/api/TimedInput.h"
#include "media/common/Bytes.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/MediaFile.h"
#include "tests/support/media/Packager.h"
#include "tests/support/media/SourceStream.h"

namespace Norvale::Avpack {
namespace {

using Media::riffCode;

TEST(AviPacket, WritesWhatPlayersRead) {
    TempFolder folder;
    Packager avi(SG_STREAM_TYPE_AVI);
    struct {
        const char* video;
        const char* audio;
        int channels;
        uint32_t width;  // of a sample, as the host tells it
    } cases[] = {{"h264", "pcm_s16le", 2, 16},
                 {"mpeg4", "pcm_alaw", 1, 16},
                 {"h264", "pcm_mulaw", 1, 8},
                 {"h264", "pcm_alaw", 2, 16},
                 {"h264", "pcm_alaw", 1, 4}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.video);
        SourceStream video = makeVideo({.codec = test.video, .count = 30});
        SourceStream sound = makeAudio(
            {.codec = test.audio, .sampleRate = 8000, .channels = test.channels, .seconds = 1.2});
        for (SGFrameInfo& frame : sound.frames) frame.bit_per_sample = test.width;
        const auto frames = interleave({&video, &sound});
        const std::string file = avi.write(frames);
        expectHolds(folder.write("a.avi", file), {&video, &sound});
        EXPECT_TRUE(avi.write(frames) == file) << "the second file of a writer";
    }
    SourceStream pictures = makeVideo({.codec = "mjpeg", .count = 30});
    expectHolds(folder.write("a.avi", avi.write(pictures.frames)), {&pictures});
}

// Pictures and sound of a source that tells times, with what is missing, are where they were.
TEST(AviPacket, KeepsTheTimesOfTheSource) {
    constexpr int kSecond = Media::kTicksPerSecond, kFrames = 500;
    const struct {
        const char* what;
        int step, slower, pauseEvery;  // slower from the middle on; pauses of 3.1 s
        double rate;
    } cases[] = {{"clips", 3600, 3600, 50, 25},
                 {"half the rate", 3600, 7200, 0, 25},
                 {"a bit slower", 3600, 3750, 0, 25},
                 {"another rate than told", 5000, 5000, 70, 18}};
    const SourceStream video = makeVideo({.count = 1}), alaw = makeAudio({"pcm_alaw", 8000});
    TempFolder folder;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Packager avi(SG_STREAM_TYPE_AVI);
        SG_CreateHeader(avi.handle, nullptr);
        SGFrameInfo sound = alaw.frames[0];
        std::vector<double> pictures, sounds;
        int64_t time = kSecond;
        for (int i = 0; i < kFrames; ++i, time += i < kFrames / 2 ? c.step : c.slower) {
            if (c.pauseEvery && i % c.pauseEvery == c.pauseEvery - 1) time += kSecond * 31 / 10;
            EXPECT_EQ(SG_InputTimedFrame(avi.handle, &video.frames[0], time), 0);
            pictures.push_back(double(time - kSecond) / kSecond);
            if (i % 20) continue;  // a short sound now and then
            EXPECT_EQ(SG_InputTimedFrame(avi.handle, &sound, time), 0);
            EXPECT_EQ(SG_InputFrame(avi.handle, &sound), 0);  // goes on from there
            sounds.push_back(pictures.back());
        }
        SG_CreateTailer(avi.handle, nullptr);
        size_t seen = 0, heard = 0;
        for (const ProbeRow& packet :
             probe(folder.write("a.avi", avi.output), "packet=stream_index,dts_time,size")) {
            const double at = std::stod(packet["dts_time"]);
            const auto size = static_cast<uint32_t>(std::stoul(packet["size"]));
            const bool isPicture = packet["stream_index"] == "0";
            if (isPicture && size) {
                EXPECT_NEAR(at, pictures.at(seen++), 0.07);
            } else if (!isPicture && size == sound.frame_size && heard++ % 2 == 0) {
                EXPECT_NEAR(at, sounds.at(heard / 2), 0.001);
            }
        }
        EXPECT_EQ(seen, pictures.size());
        EXPECT_EQ(heard, 2 * sounds.size());
        const auto header = recordAt<Media::Avi_StreamHeader>(avi.output, 12 + 12 + 64 + 12 + 8);
        EXPECT_NEAR(double(header.dwRate) / header.dwScale, c.rate, 0.2);
    }
}

// Where a camera or network was held up, frames come late and then catch up: nothing is missing.
TEST(AviPacket, FillsNothingWhereTheSourceWasHeldUp) {
    constexpr int64_t kSecond = Media::kTicksPerSecond;
    const SourceStream video = makeVideo({.count = 1}), sound = makeAudio({"pcm_alaw", 8000});
    // Every 20 seconds frames are held up, and then come so far `apart`.
    auto write = [&](int64_t step, int64_t heldUp, int64_t apart) {
        Packager avi(SG_STREAM_TYPE_AVI);
        SG_CreateHeader(avi.handle, nullptr);
        int64_t pictureTime = -kSecond, soundTime = -kSecond;
        auto come = [&](const SGFrameInfo& frame, int64_t time, int64_t& last) {
            const int64_t sinceHold = time % (20 * kSecond);
            const bool isHeldUp = sinceHold >= 10 * kSecond && sinceHold < 10 * kSecond + heldUp;
            if (isHeldUp) time += 10 * kSecond + heldUp - sinceHold;
            last = std::max(time, last + apart);
            EXPECT_EQ(SG_InputTimedFrame(avi.handle, &frame, last), 0);
        };
        for (int64_t time = 0; time < 60 * kSecond; time += step) {
            come(video.frames[0], time, pictureTime);
            for (int64_t piece = time; piece < time + step; piece += kSecond / 25)
                come(sound.frames[0], piece, soundTime);
        }
        SG_CreateTailer(avi.handle, nullptr);
        return avi.output;
    };
    for (const int64_t step : {kSecond / 25, 2 * kSecond / 25}) {
        const std::string steady = write(step, 0, 1);
        EXPECT_TRUE(write(step, kSecond / 2, 90) == steady) << step;
        EXPECT_TRUE(write(step, kSecond / 2, 1800) == steady) << step;
        EXPECT_TRUE(write(step, 3 * kSecond, 900) == steady) << step;
    }
}

// The pictures before a pause may come much less often than those behind it.
TEST(AviPacket, FillsLittleWhereASourceBeginsSlowly) {
    constexpr int64_t kTenth = Media::kTicksPerSecond / 10;
    const struct {
        const char* what;
        std::vector<int64_t> before;  // in tenths of a second
        int64_t resumed;              // likewise; from then on 25 pictures a second
    } cases[] = {{"one picture, a short pause", {10}, 13},
                 {"one picture, a long pause", {10}, 50},
                 {"one a second", {10, 20, 30}, 60},
                 {"a time before the first picture", {10, 15, 5}, 32}};
    const SourceStream video = makeVideo({.width = 64, .height = 64, .count = 1}),
                       sound = makeAudio({"pcm_alaw", 8000});
    TempFolder folder;
    for (const auto& c : cases)
        for (const bool hasSound : {false, true}) {
            SCOPED_TRACE(testing::Message() << c.what << ", sound: " << hasSound);
            std::vector<int64_t> times;
            for (const int64_t time : c.before) times.push_back(time * kTenth);
            for (int i = 0; i < 100; ++i) times.push_back(c.resumed * kTenth + i * kTenth * 2 / 5);
            Packager avi(SG_STREAM_TYPE_AVI);
            avi.room = 1 << 20;
            SG_CreateHeader(avi.handle, nullptr);
            for (const int64_t time : times) {
                ASSERT_EQ(SG_InputTimedFrame(avi.handle, &video.frames[0], time), 0);
                if (hasSound) {
                    ASSERT_EQ(SG_InputTimedFrame(avi.handle, &sound.frames[0], time), 0);
                }
            }
            ASSERT_EQ(SG_CreateTailer(avi.handle, nullptr), 0);
            EXPECT_LT(avi.output.size(), 450000u);  // more than half are frames
            size_t pictures = 0;
            for (const ProbeRow& packet :
                 probe(folder.write("a.avi", avi.output), "packet=stream_index,size"))
                pictures += packet["stream_index"] == "0" && packet["size"] != "0";
            EXPECT_EQ(pictures, times.size());
        }
}

// Groups are told when they begin. Of the first one the file has only the end, as pictures began
// then.
TEST(AviPacket, KeepsGroupsOfSoundInTheirPlace) {
    constexpr int64_t kPiece = Media::kTicksPerSecond / 25, kGroup = 10;
    const SourceStream video = makeVideo({.count = 1}), sound = makeAudio({"pcm_alaw", 8000});
    Packager avi(SG_STREAM_TYPE_AVI);
    SG_CreateHeader(avi.handle, nullptr);
    for (int64_t i = 0; i < 10 * kGroup; ++i) {
        SG_InputTimedFrame(avi.handle, &video.frames[0], i * kPiece);
        if (i == 0) SG_InputTimedFrame(avi.handle, &sound.frames[0], 0);
        for (int64_t piece = 0; i && i % kGroup == 0 && piece < kGroup; ++piece)
            SG_InputTimedFrame(avi.handle, &sound.frames[0], i * kPiece + 9 * piece);
    }
    SG_CreateTailer(avi.handle, nullptr);
    TempFolder folder;
    std::vector<double> heard;
    for (const ProbeRow& packet :
         probe(folder.write("a.avi", avi.output), "packet=stream_index,dts_time,size"))
        if (packet["stream_index"] == "1" &&
            std::stoul(packet["size"]) == sound.frames[0].frame_size)
            heard.push_back(std::stod(packet["dts_time"]));
    ASSERT_EQ(heard.size(), 1 + 9 * kGroup);
    EXPECT_NEAR(heard[1], 0.4, 0.001);
    EXPECT_NEAR(heard.back(), 3.96, 0.001);
}

// A gap is only known to be one by what follows, which may be much, or come slowly.
TEST(AviPacket, GoesOnSoonBehindAGap) {
    constexpr int64_t kSecond = Media::kTicksPerSecond;
    std::vector<uint8_t> bytes(1 << 20);
    const struct {
        uint32_t size;
        int64_t step;
        int most;  // pictures that wait
    } cases[] = {{100, kSecond / 25, 60}, {1 << 20, 90, 16}};
    for (const auto& c : cases) {
        SGFrameInfo picture = frameOf(bytes, SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_I);
        picture.frame_size = c.size;
        Packager avi(SG_STREAM_TYPE_AVI);
        SG_CreateHeader(avi.handle, nullptr);
        int64_t time = 0;
        for (int i = 0; i < 10; ++i, time += kSecond / 25)
            SG_InputTimedFrame(avi.handle, &picture, time);
        const size_t before = avi.output.size();
        time += kSecond / 2;
        for (int i = 0; i <= c.most + 1; ++i, time += c.step)
            SG_InputTimedFrame(avi.handle, &picture, time);
        EXPECT_GT(avi.output.size(), before + c.size) << c.size;
    }
}

// B pictures are decoded close behind others; that is no rate of thousands a second.
TEST(PictureGrid, TakesPicturesThatComeAtOnce) {
    for (const int64_t first : {1, 3600, 7199}) {
        PictureGrid grid;
        uint32_t chunks = 0;
        int64_t time = 0;
        for (int i = 0; i < 1000; ++i) {
            chunks += grid.add(time, chunks) + 1;
            time += i % 2 ? 7200 - first : first;
        }
        EXPECT_LE(chunks, 1010u) << first;
        EXPECT_NEAR(chunks / grid.rate().perSecond(), 40, 0.2) << first;
    }
}

TEST(PictureGrid, FillsNothingForPicturesThatJitter) {
    constexpr int kStep = 3600, kMost = kStep / 2;
    for (unsigned seed = 1; seed <= 12; ++seed) {
        PictureGrid grid;
        std::minstd_rand random(seed);
        uint32_t chunks = 0;
        for (int i = 0; i < 1000; ++i) {
            const int jitter = i < 2 ? 0 : static_cast<int>(random() % (2 * kMost)) - kMost;
            chunks += grid.add(i * kStep + jitter, chunks) + 1;
        }
        EXPECT_EQ(chunks, 1000u) << seed;
        EXPECT_NEAR(grid.rate().perSecond(), 25, 0.02) << seed;
    }
}

// Damaged sources may have any times. A gap behind them isn't filled with millions of chunks.
TEST(PictureGrid, FillsLittleForThousandsOfPicturesAtOnce) {
    PictureGrid grid;
    uint32_t chunks = 0;
    int64_t time = 0;
    for (int i = 0; i < 5000; ++i) chunks += grid.add(time += i < 3 ? 900 : 1, chunks) + 1;
    chunks += grid.add(time + 450000, chunks);
    EXPECT_LE(chunks, 11000u);
}

TEST(AviPacket, BeginsWithAKeyPicture) {
    const std::vector<uint8_t> bytes(1001, 0xAA);
    const SGFrameInfo key = frameOf(bytes, SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_I),
                      picture = frameOf(bytes, SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_P),
                      sound = frameOf(bytes, SG_FRAME_TYPE_AUDIO, 0);
    SGFrameInfo unknown = sound;
    unknown.frame_encode = SG_ENCODE_AUDIO_AAC;

    Packager avi(SG_STREAM_TYPE_AVI);
    EXPECT_EQ(SG_InputFrame(avi.handle, &key), 0) << "no header yet";
    EXPECT_EQ(avi.pieces, 0);
    std::string file = avi.write(std::vector{picture, sound, key, unknown, picture});
    ASSERT_EQ(file.size(), 4128u + 2 * 1010 + 8 + 2 * 16);
    EXPECT_EQ(recordAt<uint32_t>(file, 4), file.size() - 8);
    EXPECT_EQ(recordAt<uint32_t>(file, 4120), 4u + 2 * 1010);
    EXPECT_EQ(file.substr(4128, 8), std::string("00dc\xE9\x03\0\0", 8));
    EXPECT_EQ(file[4128 + 1009], 0);
    const auto filler = recordAt<Media::Avi_Chunk>(file, 4116 - 2864 - 8);
    EXPECT_EQ(filler.id, riffCode("JUNK"));
    EXPECT_EQ(filler.size, 2864u);
    const auto last = recordAt<Media::Avi_Idx1Entry>(file, file.size() - 16);
    EXPECT_EQ(last.offset, 4u + 1010);
    EXPECT_EQ(last.flags, 0u);
    EXPECT_EQ(last.size, 1001u);

    SGFrameInfo faster = sound;
    faster.sample_rate *= 2;
    file = avi.write(std::vector{key, sound, faster});
    EXPECT_TRUE(avi.write(std::vector{key, sound}) == file) << "the header tells of one format";
    SGFrameInfo undescribed = sound;
    undescribed.sample_rate = undescribed.channels = undescribed.bit_per_sample = 0;
    EXPECT_TRUE(avi.write(std::vector{key, sound, undescribed}) ==
                avi.write(std::vector{key, sound, sound}));
    EXPECT_EQ(recordAt<Media::Avi_Chunk>(file, 4116 - 1730 - 8).size, 1730u);
}

TEST(AviPacket, RefusesAFrameThatItsFieldsCannotTell) {
    const std::vector<uint8_t> bytes(10);
    SGFrameInfo frame = frameOf(bytes, SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_I);
    Packager avi(SG_STREAM_TYPE_AVI);
    const std::string file = avi.write(std::vector{frame});
    SG_CreateHeader(avi.handle, nullptr);
    for (uint32_t size : {10u, 0x7FFFFFF8u, 0xFFFFFFFFu}) {
        frame.frame_size = size;
        EXPECT_EQ(SG_InputFrame(avi.handle, &frame), size == 10 ? 0 : SG_ERR_MEMORY_OUT);
    }
    SG_CreateTailer(avi.handle, nullptr);
    EXPECT_TRUE(avi.output == file);
}

TEST(AviHdrlList, NamesTheFirst62Riffs) {
    const std::vector<uint8_t> bytes(1);
    CAviHdrlList list;
    list.InputFrame(frameOf(bytes, SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_I));
    for (uint64_t i = 1; i <= 70; ++i) list.InputEntry(kAviVideo, {i, 1, 1000});
    const auto written = list.Write();
    const uint8_t* index = &written[212 - 12];
    EXPECT_EQ(Media::readLe32(index + 12), 62u);
    EXPECT_EQ(Media::readLe64(index + 32 + 61 * 16), 62u);
    EXPECT_EQ(Media::readLe64(index + 32 + 62 * 16), 0u);
    EXPECT_EQ(Media::readLe32(&written[1244 - 12 + 20]), 70000u);
}

}  // namespace
}  // namespace Norvale::Avpack
