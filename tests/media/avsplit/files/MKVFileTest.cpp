#include <gtest/gtest.h>

#include "media/avsplit/files/MkvParts.h"
#include "tests/media/avsplit/files/IndexedFrames.h"
#include "tests/support/Bytes.h"
#include "tests/support/Ffmpeg.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/MediaFile.h"
#include "tests/support/media/Packager.h"
#include "tests/support/media/Samples.h"

namespace {

using namespace Norvale;

std::string textOf(const std::vector<uint8_t>& bytes) {
    return {bytes.begin(), bytes.end()};
}

IndexedFrames parse(const std::string& bytes) {
    TempFolder folder;
    return IndexedFrames(SP_STREAM_TYPE_MKV, folder.write("a.mkv", bytes));
}

constexpr const char* kFiles[] = {"h264_aac.mkv", "mpeg4_alaw.mkv"};

TEST(MKVFile, hasTheFramesThatFfmpegHasWritten) {
    for (const char* name : kFiles) {
        SCOPED_TRACE(name);
        IndexedFrames file(SP_STREAM_TYPE_MKV, samplePath(name));
        EXPECT_EQ(file.result, SP_SUCCESS);
        const std::vector<OwnedFrame> frames = file.readAll();
        expectPictures(frames, withoutBFrames(videoOf(samplePath(name))), Stamp::kAny);
        expectSound(frames, soundOf(samplePath(name)), Stamp::kAny);
    }
}

// Every packet that ffprobe finds.
TEST(MKVFile, agreesWithFfprobeAboutTheIndex) {
    const struct {
        const char* options;
        int sound;
    } files[] = {
        {"-map 0:a -map 0:v -map 0:v", SP_ENCODE_AUDIO_AAC},
        {"-map 0:a -c:a libmp3lame", SP_ENCODE_AUDIO_MP3},
        {"-map 0:a -c:a pcm_s16le", SP_ENCODE_AUDIO_PCM},
        {"-c:a pcm_mulaw -cluster_time_limit 200", SP_ENCODE_AUDIO_G711U},
        {"-c:v libx264 -g 10 -bf 2 -x264opts open-gop=1:slices=2", SP_ENCODE_AUDIO_AAC},
    };
    for (const auto& [options, sound] : files) {
        SCOPED_TRACE(options);
        TempFolder folder;
        const std::string path = folder.path("a.mkv"), copy = " -c copy ";
        ffmpeg("-v error -i " + quoted(samplePath("h264_aac.mkv")) + copy + options + " " + path);
        std::vector<ProbeRow> packets = probe(path, "packet=codec_type,size,flags");
        IndexedFrames file(SP_STREAM_TYPE_MKV, path);
        EXPECT_EQ(file.result, SP_SUCCESS);
        ASSERT_EQ(file.frames.size(), packets.size());
        file.readAll();
        for (size_t i = 0; i < packets.size() && !HasFailure(); ++i) {
            const SP_FRAME_INFO& frame = file.frames[i].info;
            const bool isVideo = packets[i]["codec_type"] == "video";
            EXPECT_EQ(frame.frameType, isVideo ? SP_FRAME_TYPE_VIDEO : SP_FRAME_TYPE_AUDIO);
            const bool isKey = packets[i]["flags"][0] == 'K';
            EXPECT_EQ(frame.frameSubType, isVideo && !isKey);
            int size = std::stoi(packets[i]["size"]);
            EXPECT_EQ(frame.frameEncodeType, isVideo ? int{SP_ENCODE_VIDEO_NV_H264} : sound);
            if (frame.frameEncodeType == SP_ENCODE_AUDIO_AAC) size += 7;
            if (isVideo && isKey)
                EXPECT_GT(frame.frameLen, size);
            else
                EXPECT_EQ(frame.frameLen, size);
        }
    }
}

TEST(MKVFile, givesBackWhatThePackagerWasGiven) {
    for (const char* codec : {"h264", "mpeg4"}) {
        SCOPED_TRACE(codec);
        const SourceStream video = withoutBFrames(makeVideo({.codec = codec, .bFrames = 2}));
        IndexedFrames file = parse(Packager(Avpack::SG_STREAM_TYPE_MKV).write(video.frames));
        EXPECT_EQ(file.result, SP_SUCCESS);
        expectPictures(file.readAll(), video, Stamp::kAny);
    }
}

TEST(MKVFile, readsARecordingThatBrokeOff) {
    SourceStream video = makeVideo({});
    Packager mkv(Avpack::SG_STREAM_TYPE_MKV);
    Avpack::SG_CreateHeader(mkv.handle, nullptr);
    for (size_t i = 0; i < 31; ++i) Avpack::SG_InputFrame(mkv.handle, &video.frames[i]);
    EXPECT_EQ(parse(mkv.output).result, SP_SUCCESS);
    IndexedFrames file = parse(mkv.output.substr(0, mkv.output.size() - 10));
    EXPECT_EQ(file.result, SP_ERROR_BAD_FORMATTED);
    expectPictures(file.readAll(), beginningOf(std::move(video), 30), Stamp::kAny);
}

// As live streams have them.
TEST(MKVFile, readsClustersOfUnknownSize) {
    std::string file = textOf(sample("h264_aac.mkv"));
    const IndexedFrames sized = parse(file);
    const std::string kCluster = "\x1F\x43\xB6\x75";
    for (size_t at = 0; (at = file.find(kCluster, at)) != std::string::npos;) {
        at += kCluster.size();
        const int length = std::countl_zero(static_cast<uint8_t>(file[at])) + 1;
        file[at] = static_cast<char>((0x200 >> length) - 1);
        for (int i = 1; i < length; ++i) file[at + static_cast<size_t>(i)] = '\xFF';
    }
    const IndexedFrames unsized = parse(file);
    EXPECT_EQ(unsized.result, SP_SUCCESS);
    EXPECT_TRUE(unsized.frames == sized.frames);
}

TEST(MKVFile, readsLacedBlocks) {
    using namespace Avsplit::Mkv;
    struct {
        const char* front;
        uint64_t size;
        size_t headSize;
        std::vector<uint64_t> sizes;
    } cases[] = {
        {"81 00 00 00", 104, 4, {100}},
        {"81 00 00 02 02 64 C8", 1007, 7, {100, 200, 700}},
        {"81 00 00 02 01 FF FF 05", 608, 8, {515, 85}},
        {"81 00 00 04 03", 405, 5, {100, 100, 100, 100}},
        {"81 00 00 06 02 41 2C 5F 9B", 1009, 9, {300, 200, 500}},
        {"81 00 00 06 01 C8", 5, 0, {}},
        {"81 00 00 02 01 FF", 1000, 0, {}},
        {"81 00 00 06 02 81 80", 1000, 0, {}},  // a size below 0
        {"00 00 00 00", 1000, 0, {}},
    };
    for (const auto& c : cases) {
        const std::string front = bytes(c.front);
        Block block;
        const bool isRead = readBlock(
            {reinterpret_cast<const uint8_t*>(front.data()), front.size()}, c.size, block);
        EXPECT_EQ(isRead, !c.sizes.empty()) << c.front;
        if (!isRead) continue;
        EXPECT_EQ(block.track, 1u);
        EXPECT_EQ(block.headSize, c.headSize) << c.front;
        EXPECT_EQ(block.sizes, c.sizes) << c.front;
    }
}

TEST(MKVFile, endsWithWhatItIsWhenDamaged) {
    for (const char* name : kFiles)
        EXPECT_EQ(damageFound(SP_STREAM_TYPE_MKV, sample(name)), "") << name;
    EXPECT_EQ(parse("no such file").result, SP_ERROR_FILE_SIZE_ZERO);

    // A block that can't be read costs its cluster.
    std::string file = textOf(sample("h264_aac.mkv"));
    const IndexedFrames whole = parse(file);
    size_t sound = 0;
    while (whole.frames[sound].info.frameType != SP_FRAME_TYPE_AUDIO) ++sound;
    const int64_t next = whole.index[sound].frameOffset + whole.frames[sound].info.frameLen - 7;
    file[static_cast<size_t>(next)] = 0;
    const IndexedFrames damaged = parse(file);
    EXPECT_EQ(damaged.result, SP_SUCCESS);
    EXPECT_LT(damaged.frames.size(), whole.frames.size());
    EXPECT_GT(damaged.frames.size(), whole.frames.size() / 2);
}

}  // namespace
