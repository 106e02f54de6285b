#include <gtest/gtest.h>

#include "media/avpack/api/TimedInput.h"
#include "tests/media/avpack/mp4packet/Mp4File.h"
#include "tests/support/media/Packager.h"

namespace Norvale::Avpack {
namespace {

std::string box(const std::string& code, const std::string& content) {
    uint8_t size[4];
    Media::writeBe32(size, static_cast<uint32_t>(content.size() + 8));
    return std::string(reinterpret_cast<char*>(size), 4) + code + content;
}

const std::string kVisual =
    bytes(
        "00 00 00 00 00 00 00 01  00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00"
        "02 80 01 E0  00 48 00 00 00 48 00 00  00 00 00 00  00 01") +
    std::string(32, 0) + bytes("00 18 FF FF");

TEST(Mp4Boxes, DescribesPictures) {
    const std::string config = bytes("00 00 01 B0 05  00 00 01 20") + std::string(191, 'c');
    const std::string esds =
        bytes(
            "00 00 00 00  03 80 80 81 68  00 01 10  04 80 80 81 5A  20 11 00 00 00"
            "00 00 00 00 00 00 00 00  05 80 80 81 48") +
        config + bytes("06 80 80 80 01 02");
    const struct {
        uint32_t encode;
        std::string frame, entry;
    } cases[] = {
        {SG_ENCODE_VIDEO_HI_H264, kH264,
         box("avc1", kVisual + box("avcC", bytes("01 64 00 1F FF E1 00 05 67 64 00 1F AA"
                                                 "01 00 02 68 EE")))},
        {SG_ENCODE_VIDEO_NV_H264, bytes("00 00 01 65 11"),
         box("avc1", kVisual + box("avcC", bytes("01 4D 40 1E FF E0 00 00 00 00 00")))},
        {SG_ENCODE_VIDEO_MPEG4, config + bytes("00 00 01 B6 11"),
         box("mp4v", kVisual + box("esds", esds))},
        {SG_ENCODE_VIDEO_JPEG, "picture", box("jpeg", kVisual)},
    };
    Packager mp4(SG_STREAM_TYPE_MP4);
    for (const auto& [encode, frame, entry] : cases) {
        const Picture picture(encode, frame);
        EXPECT_EQ(boxOf(mp4.write(std::vector<SGFrameInfo>{picture}), "stsd"),
                  box("stsd", bytes("00 00 00 00  00 00 00 01") + entry))
            << "encoding " << encode;
    }
}

TEST(Mp4Boxes, DescribesSound) {
    auto esds = [](const std::string& decoder) {
        return box("esds",
                   bytes("00 00 00 00  03 80 80 80") + decoder + bytes("06 80 80 80 01 02"));
    };
    const std::string none = bytes("00 00 00 00 00 00 00 00 00 00 00"),
                      head = bytes(
                          "00 00 00 00 00 00 00 01  00 00 00 00 00 00 00 00  00 02 00 10"
                          "00 00 00 00");
    auto aac = [&](const char* config) {
        return esds(bytes("22 00 02 10  04 80 80 80 14  40 15") + none + bytes("05 80 80 80 02") +
                    bytes(config));
    };
    const struct {
        unsigned type;
        uint32_t encode, rate;
        std::string entry;
    } cases[] = {
        {SG_STREAM_TYPE_MP4, SG_ENCODE_AUDIO_AAC, 44100,
         head + bytes("AC 44 00 00") + aac("12 10")},
        {SG_STREAM_TYPE_MP4_64, SG_ENCODE_AUDIO_AAC, 96000,
         head + bytes("77 00 00 00") + aac("10 10")},
        {SG_STREAM_TYPE_MP4, SG_ENCODE_AUDIO_AAC, 22000,
         head + bytes("55 F0 00 00") + esds(bytes("1B 00 02 10  04 80 80 80 0D  40 15") + none)},
        {SG_STREAM_TYPE_MP4_NOSEEK, SG_ENCODE_AUDIO_MP2, 32000,
         head + bytes("7D 00 00 00") + esds(bytes("1B 00 02 10  04 80 80 80 0D  69 15") + none)},
        {SG_STREAM_TYPE_MOV, SG_ENCODE_AUDIO_AAC, 8000,
         bytes("00 00 00 00 00 00 00 01  00 01 00 00 00 00 00 00  00 02 00 10  FF FE 00 00"
               "1F 40 00 00  00 00 04 00  00 00 00 00  00 00 00 00  00 00 00 02") +
             box("wave", box("frma", "mp4a") + box("mp4a", std::string(4, 0)) + aac("15 90"))},
    };
    for (const auto& [type, encode, rate, entry] : cases) {
        const Picture picture(SG_ENCODE_VIDEO_JPEG, "picture");
        const Sound sound(encode, "sound", rate);
        const std::string file = Packager(type).write(std::vector<SGFrameInfo>{picture, sound});
        EXPECT_EQ(boxOf(file, "stsd", 1),
                  box("stsd", bytes("00 00 00 00  00 00 00 01") + box("mp4a", entry)))
            << "type " << type << ", encoding " << encode << ", rate " << rate;
    }
}

TEST(Mp4Boxes, DescribesItsTracks) {
    const Picture key(SG_ENCODE_VIDEO_JPEG, "key"), other(SG_ENCODE_VIDEO_JPEG, "other", 1);
    const Sound sound(SG_ENCODE_AUDIO_AAC, "sound");
    const Frame data(SG_FRAME_TYPE_EXT, 5, 0, "data");
    const std::string file =
        withoutTimes(Packager(SG_STREAM_TYPE_MP4)
                         .write(std::vector<SGFrameInfo>{sound, data, other, key, data, sound,
                                                         other, sound, key}));
    const std::string matrix = bytes(
        "00 01 00 00 00 00 00 00 00 00 00 00  00 00 00 00 00 01 00 00 00 00 00 00"
        "00 00 00 00 00 00 00 00 40 00 00 00");
    const std::string times = "--------", zeros(24, 0);
    const std::string dinf = box(
        "dinf", box("dref", bytes("00 00 00 00 00 00 00 01") + box("url ", bytes("00 00 00 01"))));
    // Three pictures of 3600 ticks; two blocks of 1024 samples
    const struct {
        const char* code;
        int nth;
        std::string content;
    } boxes[] = {
        {"ftyp", 0, "isom" + bytes("00 00 02 00") + "isomiso2avc1mp41"},
        {"free", 0, ""},
        {"mdat", 0, "keydatasoundothersoundkey"},
        {"mvhd", 0,
         bytes("00 00 00 00") + times +
             bytes("00 01 5F 90  00 00 2A 30  00 01 00 00  01 00"
                   "00 00 00 00 00 00 00 00 00 00") +
             matrix + zeros + bytes("00 00 00 04")},
        {"tkhd", 0,
         bytes("00 00 00 0F") + times + bytes("00 00 00 01 00 00 00 00  00 00 2A 30") +
             zeros.substr(0, 16) + matrix + bytes("02 80 00 00  01 E0 00 00")},
        {"tkhd", 1,
         bytes("00 00 00 0F") + times + bytes("00 00 00 02 00 00 00 00  00 00 10 53") +
             zeros.substr(0, 12) + bytes("01 00 00 00") + matrix + zeros.substr(0, 8)},
        {"tkhd", 2,
         bytes("00 00 00 00") + times + bytes("00 00 00 03 00 00 00 00  00 00 00 00") +
             zeros.substr(0, 16) + matrix + zeros.substr(0, 8)},
        {"mdhd", 0, bytes("00 00 00 00") + times + bytes("00 01 5F 90  00 00 2A 30  55 C4 00 00")},
        {"mdhd", 1, bytes("00 00 00 00") + times + bytes("00 00 AC 44  00 00 08 00  55 C4 00 00")},
        {"mdhd", 2, bytes("00 00 00 00") + times + bytes("00 00 00 00  00 00 00 00  55 C4 00 00")},
        {"hdlr", 0, zeros.substr(0, 8) + "vide" + zeros.substr(0, 12) + "VideoHandler" + '\0'},
        {"hdlr", 1, zeros.substr(0, 8) + "soun" + zeros.substr(0, 12) + "SoundHandler" + '\0'},
        {"hdlr", 2, zeros.substr(0, 8) + "NVAV" + zeros.substr(0, 12) + "NVAVExtHandler" + '\0'},
        {"vmhd", 0, bytes("00 00 00 01 00 00 00 00 00 00 00 00")},
        {"smhd", 0, zeros.substr(0, 8)},
        {"stts", 0, bytes("00 00 00 00 00 00 00 01  00 00 00 03 00 00 0E 10")},
        {"stts", 1, bytes("00 00 00 00 00 00 00 01  00 00 00 02 00 00 04 00")},
        {"stss", 0, bytes("00 00 00 00 00 00 00 02  00 00 00 01 00 00 00 03")},
        {"stss", 1, ""},
        {"stsc", 0, bytes("00 00 00 00 00 00 00 01  00 00 00 01 00 00 00 01 00 00 00 01")},
        {"stsz", 0,
         bytes("00 00 00 00 00 00 00 00 00 00 00 03  00 00 00 03 00 00 00 05 00 00 00 03")},
        {"stco", 0, bytes("00 00 00 00 00 00 00 03  00 00 00 30 00 00 00 3C 00 00 00 46")},
    };
    for (const auto& [code, nth, content] : boxes)
        EXPECT_EQ(boxOf(file, code, nth), content.empty() && nth ? "" : box(code, content))
            << code << " " << nth;
    // The track of private data has no header of its medium.
    const std::string entry = kVisual.substr(0, 24) + std::string(4, 0) + kVisual.substr(28, 49);
    EXPECT_EQ(boxOf(file, "minf", 2),
              box("minf", dinf + box("stbl", box("stsd", bytes("00 00 00 00 00 00 00 01") +
                                                             box("NVAV", entry)) +
                                                 boxOf(file, "stts", 2) + boxOf(file, "stsc", 2) +
                                                 boxOf(file, "stsz", 2) + boxOf(file, "stco", 2))));
}

// A rate that doesn't divide the usual ticks has a scale of its own.
TEST(Mp4Boxes, CountsPicturesWithoutARest) {
    const std::pair<uint32_t, const char*> cases[] = {{7, "00 01 5F 8F  00 00 32 39"},
                                                      {23, "00 01 19 40  00 00 0B BB"},
                                                      {29, "00 01 5F 90  00 00 0B BB"}};
    for (const auto& [rate, times] : cases) {
        Picture key(SG_ENCODE_VIDEO_JPEG, "key");
        key.frame_rate = rate;
        const std::string file = Packager(SG_STREAM_TYPE_MP4).write(std::vector<SGFrameInfo>{key});
        EXPECT_EQ(boxOf(file, "mdhd").substr(20, 8), bytes(times)) << rate;
    }
}

TEST(Mp4Boxes, KeepTheTimesOfTheSource) {
    Packager mp4(SG_STREAM_TYPE_MP4);
    const Picture picture(SG_ENCODE_VIDEO_JPEG, "picture");
    const Sound sound(SG_ENCODE_AUDIO_AAC, "sound", 45000);
    SG_CreateHeader(mp4.handle, nullptr);
    for (int64_t time : {9000, 12600, 16200, 27000, 30600})
        EXPECT_EQ(SG_InputTimedFrame(mp4.handle, &picture, time), 0);
    // The second block jitters, and behind the third one half a second is missing.
    for (int64_t time : {27000, 29500, 31096, 78144})
        EXPECT_EQ(SG_InputTimedFrame(mp4.handle, &sound, time), 0);
    SG_CreateTailer(mp4.handle, nullptr);
    EXPECT_EQ(boxOf(mp4.output, "stts", 0),
              box("stts", bytes("00 00 00 00 00 00 00 03  00 00 00 02 00 00 0E 10"
                                "00 00 00 01 00 00 2A 30  00 00 00 02 00 00 0E 10")));
    EXPECT_EQ(boxOf(mp4.output, "stts", 1),
              box("stts", bytes("00 00 00 00 00 00 00 03  00 00 00 02 00 00 04 00"
                                "00 00 00 01 00 00 5B E4  00 00 00 01 00 00 04 00")));
    EXPECT_EQ(boxOf(mp4.output, "edts"),
              box("edts", box("elst", bytes("00 00 00 00 00 00 00 02"
                                            "00 00 46 50 FF FF FF FF 00 01 00 00"
                                            "00 00 CF C7 00 00 00 00 00 01 00 00"))));
}

TEST(Mp4Boxes, BeginSoundWhenTheSourceDoes) {
    const Picture picture(SG_ENCODE_VIDEO_JPEG, "picture");
    const Sound sound(SG_ENCODE_AUDIO_AAC, "sound", 45000);
    for (const auto& [late, begin] :
         {std::pair(0, ""), {900, "00 00 03 84"}, {4500, "00 00 11 94"}}) {
        Packager mp4(SG_STREAM_TYPE_MP4);
        SG_CreateHeader(mp4.handle, nullptr);
        EXPECT_EQ(SG_InputTimedFrame(mp4.handle, &picture, 9000), 0);
        EXPECT_EQ(SG_InputTimedFrame(mp4.handle, &sound, 9000 + late), 0);
        SG_CreateTailer(mp4.handle, nullptr);
        const std::string edits = boxOf(mp4.output, "elst");
        EXPECT_EQ(edits.empty() ? edits : edits.substr(16, 4), bytes(begin)) << late;
    }
}

TEST(Mp4Boxes, TakesOffWhatTheDescriptionHolds) {
    const std::string config = bytes("00 00 01 B0 05 00 00 01 20 AA"),
                      timeCode = bytes("00 00 01 B3 11 22"), picture = bytes("00 00 01 B6 33 44"),
                      plain = bytes("FF F1 50 80 01 7F FC");  // an ADTS header of 11 bytes in all
    const struct {
        const char* what;
        uint32_t encode;
        std::string frame, sample;
    } cases[] = {
        {"ADTS header", SG_ENCODE_AUDIO_AAC, plain + "soundrest", "soun"},
        {"ADTS beyond the frame", SG_ENCODE_AUDIO_AAC, plain + "abc", "abc"},
        {"ADTS too short", SG_ENCODE_AUDIO_AAC, bytes("FF F1 50 80 00 1F FC 'abc'"), "abc"},
        {"ADTS alone", SG_ENCODE_AUDIO_AAC, plain, plain},
        {"another ADTS", SG_ENCODE_AUDIO_AAC, bytes("FF F9 50 80 01 7F FC 'abcd'"),
         bytes("FF F9 50 80 01 7F FC 'abcd'")},
        {"MP2", SG_ENCODE_AUDIO_MP2, plain + "abcd", plain + "abcd"},
        {"configuration", SG_ENCODE_VIDEO_MPEG4, config + picture, picture},
        {"long start code", SG_ENCODE_VIDEO_MPEG4, '\0' + config + timeCode + picture, picture},
        {"time code", SG_ENCODE_VIDEO_MPEG4, timeCode + picture, timeCode + picture},
        {"no picture", SG_ENCODE_VIDEO_MPEG4, config, config},
    };
    for (const auto& [what, encode, bytes, sample] : cases) {
        SCOPED_TRACE(what);
        const Picture first(SG_ENCODE_VIDEO_MPEG4, config + picture);
        const bool isVideo = encode == SG_ENCODE_VIDEO_MPEG4;
        const Frame frame(isVideo ? SG_FRAME_TYPE_VIDEO : SG_FRAME_TYPE_AUDIO, 0, encode, bytes);
        const std::string file =
            Packager(SG_STREAM_TYPE_MP4).write(std::vector<SGFrameInfo>{first, frame});
        EXPECT_EQ(boxOf(file, "mdat").substr(8), picture + sample);
        EXPECT_NE(boxOf(file, "esds").find(config), std::string::npos) << "lost";
    }
}

}  // namespace
}  // namespace Norvale::Avpack
