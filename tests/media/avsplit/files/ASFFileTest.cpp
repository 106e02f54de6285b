#include <gtest/gtest.h>

#include "tests/media/avsplit/files/IndexedFrames.h"
#include "tests/media/avsplit/streams/ContainerPackets.h"
#include "tests/media/avsplit/vendors/HikRecordings.h"
#include "tests/support/Ffmpeg.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/MediaFile.h"
#include "tests/support/media/Packager.h"
#include "tests/support/media/Samples.h"

namespace {

using namespace Norvale;
using namespace Norvale::Avpack;

IndexedFrames parse(const std::string& bytes) {
    TempFolder folder;
    return IndexedFrames(SP_STREAM_TYPE_ASF, folder.write("a.asf", bytes));
}

std::vector<std::string> decoded(const std::vector<OwnedFrame>& frames) {
    std::string raw;
    for (const OwnedFrame& frame : frames)
        if (frame.info.frameType == SP_FRAME_TYPE_VIDEO)
            raw.append(frame.stream.begin(), frame.stream.end());
    TempFolder folder;
    return decodedPictures(folder.write("raw", raw));
}

TEST(ASFFile, hasTheFramesThatFfmpegHasWritten) {
    for (const char* name : {"h264_aac.asf", "mpeg4_mp3.asf", "wmv2_wma.wmv"}) {
        SCOPED_TRACE(name);
        IndexedFrames file(SP_STREAM_TYPE_ASF, samplePath(name));
        EXPECT_EQ(file.result, SP_SUCCESS);
        std::vector<OwnedFrame> frames = file.readAll();
        constexpr int kPreroll = 3100;  // the times in the file begin there
        for (OwnedFrame& frame : frames) frame.info.timeStamp -= kPreroll;
        const bool isWmv = std::string(name).ends_with("wmv");
        expectPackets(frames, SP_FRAME_TYPE_VIDEO, samplePath(name),
                      isWmv ? Compare::kTimesAndBytes : Compare::kTimes);
        expectPackets(frames, SP_FRAME_TYPE_AUDIO, samplePath(name), Compare::kTimesAndBytes);
        if (!isWmv) {
            EXPECT_EQ(decoded(frames), decodedPictures(samplePath(name)));
        }
    }
}

// As they come from Matroska files, with lengths instead of start codes.
TEST(ASFFile, givesPicturesTheirStartCodes) {
    const std::string source = samplePath("h264_aac.mkv");
    TempFolder folder;
    ffmpeg("-v error -i " + quoted(source) + " -c copy " + folder.path("a.asf"));
    IndexedFrames file(SP_STREAM_TYPE_ASF, folder.path("a.asf"));
    const std::vector<OwnedFrame> frames = file.readAll();
    EXPECT_EQ(decoded(frames), decodedPictures(source));
    expectPackets(frames, SP_FRAME_TYPE_AUDIO, source, Compare::kBytes);
}

// MPEG-4 has its headers in the file's, H.264 in the key frames.
TEST(ASFFile, givesBackWhatThePackagerWasGiven) {
    const SourceStream sound = makeAudio({.codec = "pcm_s16le", .sampleRate = 16000});
    for (const char* codec : {"h264", "mpeg4"}) {
        SCOPED_TRACE(codec);
        const SourceStream video = makeVideo({.codec = codec});
        IndexedFrames file =
            parse(Packager(SG_STREAM_TYPE_ASF).write(interleave({&video, &sound})));
        EXPECT_EQ(file.result, SP_SUCCESS);
        const std::vector<OwnedFrame> frames = file.readAll();
        if (video.codec == "h264") expectPictures(frames, video, Stamp::kOwn);
        EXPECT_EQ(decoded(frames), video.decoded);
        expectSound(frames, sound, Stamp::kAny);
    }
}

// The header that stands then knows neither the size nor the number of packets.
TEST(ASFFile, readsARecordingThatBrokeOff) {
    SourceStream video = makeVideo({});
    Packager asf(SG_STREAM_TYPE_ASF);
    SG_CreateHeader(asf.handle, nullptr);
    for (size_t i = 0; i < 31; ++i) SG_InputFrame(asf.handle, &video.frames[i]);
    EXPECT_EQ(parse(asf.output).frames.size(), 31u);
    IndexedFrames file = parse(asf.output.substr(0, asf.output.size() - 3000));
    EXPECT_EQ(file.result, SP_SUCCESS);
    expectPictures(file.readAll(), beginningOf(std::move(video), 30), Stamp::kAny);
}

// Each stream has frames of its own numbers.
TEST(ASFFile, tellsFramesOfFurtherStreamsAsUnknown) {
    const std::string source = samplePath("wmv2_wma.wmv");
    TempFolder folder;
    const std::string path = folder.path("a.wmv");
    ffmpeg("-v error -i " + quoted(source) + " -map 0:a -map 0:v -map 0:a -c copy " + path);
    IndexedFrames file(SP_STREAM_TYPE_ASF, path);
    const std::vector<OwnedFrame> frames = file.readAll();
    expectPackets(frames, SP_FRAME_TYPE_VIDEO, source, Compare::kBytes);
    expectPackets(frames, SP_FRAME_TYPE_AUDIO, source, Compare::kBytes);
    const auto countOf = [&](int type) {
        return std::ranges::count(frames, type, [](const auto& f) { return f.info.frameType; });
    };
    EXPECT_EQ(countOf(SP_FRAME_TYPE_UNKNOWN), countOf(SP_FRAME_TYPE_AUDIO));
}

// Pictures of any bytes; the first is to be a key frame.
IndexedFrames parsePictures(const std::string& codec, const std::vector<std::string>& pictures,
                            const std::string& kinds) {
    std::vector<std::vector<uint8_t>> bytes;
    for (const std::string& picture : pictures) bytes.emplace_back(picture.begin(), picture.end());
    std::vector<SGFrameInfo> frames;
    for (size_t i = 0; i < kinds.size(); ++i)
        frames.push_back(frameOf(bytes[i], SG_FRAME_TYPE_VIDEO,
                                 kinds[i] == 'I' ? SG_FRAME_SUB_TYPE_I : SG_FRAME_SUB_TYPE_P));
    std::string file = Packager(SG_STREAM_TYPE_ASF).write(frames);
    return parse(file.replace(file.find("H264"), 4, codec));
}

TEST(ASFFile, putsParameterSetsOfTheirOwnInFrontOfKeyFrames) {
    const std::string sets = h264Pictures(""), key = kKey.substr(sets.size());
    const std::vector<OwnedFrame> frames =
        parsePictures("x264", {sets, key, bytes("000001 41 9A"), bytes("00000001 41 9A"), key},
                      "IIPPI")
            .readAll();
    const std::string expected[] = {sets, kKey, bytes("000001 61 9A"), bytes("00000001 41 9A"),
                                    kKey};
    ASSERT_EQ(frames.size(), std::size(expected));
    for (size_t i = 0; i < frames.size(); ++i)
        EXPECT_TRUE(std::ranges::equal(frames[i].stream, spanOf(expected[i]))) << i;
}

TEST(ASFFile, readsFramesOfHikRecorders) {
    const std::string stream = hikPack() + hikPsMap() + hikPes(0xE0, 7000, kKey),
                      other = hikPack() + hikPes(0xE0, 7040, kOther),
                      group = hikGroup(false, 576 << 16 | 704, {hikBlock(0x1003, "picture")});
    EXPECT_EQ(tellAll(parsePictures("HKH4", {stream, other, other}, "IPP").readAll()),
              "I4 1920x1080@25 #1 t7000 key\n"
              "P4 1920x1080@25 #2 t7040 other\n"
              "P4 1920x1080@25 #3 t7040 other\n");
    EXPECT_EQ(tellAll(parsePictures("HKH4", {group, group}, "II").readAll()),
              "I129 704x576@20 #1 t0 27 of 75\n"
              "I129 704x576@20 #2 t40 27 of 75\n");
    EXPECT_TRUE(parsePictures("HKH4", {kKey}, "I").frames.empty());
}

TEST(ASFFile, endsWithWhatItIsWhenDamaged) {
    for (const char* name : {"h264_aac.asf", "wmv2_wma.wmv"})
        EXPECT_EQ(damageFound(SP_STREAM_TYPE_ASF, sample(name)), "") << name;
}

}  // namespace
