#include <gtest/gtest.h>

#include "media/common/Bytes.h"
#include "tests/media/avsplit/files/IndexedFrames.h"
#include "tests/support/Ffmpeg.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/MediaFile.h"
#include "tests/support/media/Packager.h"
#include "tests/support/media/Samples.h"

namespace {

using namespace Norvale;

TEST(MP4File, hasTheFramesThatFfmpegHasWritten) {
    for (const char* name : {"h264_aac.mp4", "mpeg4_pcm.mov"}) {
        SCOPED_TRACE(name);
        IndexedFrames file(SP_STREAM_TYPE_MP4, samplePath(name));
        EXPECT_EQ(file.result, SP_SUCCESS);
        const std::vector<OwnedFrame> frames = file.readAll();
        expectPictures(frames, withoutBFrames(videoOf(samplePath(name))), Stamp::kAny);
        expectSound(frames, soundOf(samplePath(name)), Stamp::kAny);
    }
}

// Every packet that ffprobe finds, in the order of the file.
TEST(MP4File, agreesWithFfprobeAboutTheIndex) {
    const std::string files[] = {
        "-movflags +faststart a.mp4",
        "-c:v mpeg4 -video_track_timescale 2000000000 -bsf:v setts=ts=TS*2 a.mp4",  // 64-bit times
        "-map 0:a -map 0:v -map 0:v a.mov",
        "-map 0:v -frames:v 1 a.3gp",
        "-map 0:v -c:v mjpeg a.mov",
        "-map 0:v -c:v libx264 -pix_fmt yuv444p -g 10 a.mp4",  // headers that can't be read
        "-map 0:a -af volume=0 -c:a aac a.mp4",                // frames of one size
        "-c:a pcm_alaw a.mov",
        "-movflags +frag_keyframe a.mp4",  // the first fragment has its frames in the index
    };
    for (const std::string& text : files) {
        SCOPED_TRACE(text);
        const size_t name = text.rfind(' ') + 1;
        TempFolder folder;
        const std::string path = folder.path(text.substr(name));
        ffmpeg("-v error -i " + quoted(samplePath("h264_aac.mp4")) + " -c copy " +
               text.substr(0, name) + path);
        std::multimap<int64_t, ProbeRow> packets;  // by position
        for (const ProbeRow& row : probe(path, "packet=codec_type,pos,size,flags,duration_time"))
            packets.emplace(std::stoll(row["pos"]), row);

        const bool isFragmented = text.find("frag") != std::string::npos;
        IndexedFrames file(SP_STREAM_TYPE_MP4, path);
        EXPECT_EQ(file.result, isFragmented ? SP_ERROR_FILE_READ : SP_SUCCESS);
        EXPECT_GT(file.frames.size(), 0u);
        auto packet = packets.begin();
        for (size_t i = 0; i < file.frames.size(); ++i, ++packet) {
            ASSERT_TRUE(packet != packets.end());
            const SP_FRAME_INFO& frame = file.frames[i].info;
            const ProbeRow& row = packet->second;
            const bool isVideo = row["codec_type"] == "video";
            EXPECT_EQ(file.index[i].frameOffset, packet->first);
            EXPECT_EQ(frame.frameType, isVideo ? SP_FRAME_TYPE_VIDEO : SP_FRAME_TYPE_AUDIO);
            const bool isKey = isVideo && row["flags"][0] == 'K';
            EXPECT_EQ(frame.frameSubType, isVideo && !isKey);
            if (isVideo && !isKey && frame.frameEncodeType != SP_ENCODE_VIDEO_HI_H264) {
                EXPECT_NEAR(frame.frameRate, 1 / std::stod(row["duration_time"]), 0.51);
            }
            int size = std::stoi(row["size"]);
            // ffprobe cuts chunks of uncompressed sound.
            while (!frame.frameEncodeType && size < frame.frameLen &&
                   std::next(packet) != packets.end())
                size += std::stoi((++packet)->second["size"]);
            if (frame.frameEncodeType == SP_ENCODE_AUDIO_AAC) size += 7;
            if (isKey && frame.frameEncodeType != SP_ENCODE_VIDEO_JPEG)
                EXPECT_GT(frame.frameLen, size);
            else
                EXPECT_EQ(frame.frameLen, size);
            if (HasFailure()) return;
        }
        EXPECT_EQ(packet == packets.end(), !isFragmented);
    }
}

// ffmpeg tells of two channels in every entry, which has no room for such a rate either.
TEST(MP4File, knowsAacByItsConfiguration) {
    TempFolder folder;
    const std::string path = folder.path("a.mp4");
    ffmpeg("-i " + quoted(samplePath("h264_aac.mp4")) + " -map 0:a -ar 96000 -c:a aac " + path);
    const IndexedFrames file(SP_STREAM_TYPE_MP4, path);
    ASSERT_FALSE(file.frames.empty());
    EXPECT_EQ(file.frames[0].info.samplesPerSec, 96000);
    EXPECT_EQ(file.frames[0].info.channels, 1);
}

// Our packager puts pictures and sound into every kind of these files.
TEST(MP4File, givesBackWhatThePackagerWasGiven) {
    using namespace Norvale::Avpack;
    const SourceStream h264 = withoutBFrames(makeVideo({.bFrames = 2})),
                       aac = makeAudio({.channels = 2}),
                       mp2 = makeAudio({.codec = "mp2", .sampleRate = 32000});
    SourceStream jpeg = makeVideo({.codec = "mjpeg", .rate = 10, .count = 10});
    for (SGFrameInfo& frame : jpeg.frames) frame.frame_sub_type = SG_FRAME_SUB_TYPE_I;
    const struct {
        unsigned type;
        const SourceStream &video, &audio;
        uint32_t reserved;
    } files[] = {
        {SG_STREAM_TYPE_MP4, h264, aac, 0},
        {SG_STREAM_TYPE_MP4_64, h264, mp2, 20000},
        {SG_STREAM_TYPE_MOV_64, jpeg, aac, 0},
        {SG_STREAM_TYPE_MP4_NOSEEK, h264, mp2, 0},
    };
    for (const auto& [type, video, audio, reserved] : files) {
        SCOPED_TRACE("type " + std::to_string(type));
        std::vector<SGFrameInfo> frames = video.frames;  // the first must be a picture
        frames.insert(frames.end(), audio.frames.begin(), audio.frames.end());
        SGHeaderInfo header{};
        header.pre_header_len = reserved;
        TempFolder folder;
        const std::string path = folder.write("a.mp4", Packager(type).write(frames, &header));
        IndexedFrames file(SP_STREAM_TYPE_MP4, path);
        EXPECT_EQ(file.result, SP_SUCCESS);
        const std::vector<OwnedFrame> found = file.readAll();
        expectPictures(found, video, Stamp::kAny);
        expectSound(found, audio, Stamp::kAny);
        EXPECT_EQ(found.back().info.frameEncodeType,
                  static_cast<int>(audio.frames[0].frame_encode));
    }
}

TEST(MP4File, readsARecordingThatBrokeOff) {
    using namespace Norvale::Avpack;
    SourceStream video = makeVideo({.count = 25});
    Packager mp4(SG_STREAM_TYPE_MP4);
    SG_CreateHeader(mp4.handle, nullptr);
    for (size_t i = 0; i < 20; ++i) SG_InputFrame(mp4.handle, &video.frames[i]);
    SGOutputData index{};
    ASSERT_GT(SG_GetBackup(mp4.handle, &index), 0);
    // Whoever repairs it appends the index; here mdat still has no size that reaches up to it.
    mp4.output.append(reinterpret_cast<char*>(index.data_pointer),
                      static_cast<size_t>(index.data_size));
    TempFolder folder;
    IndexedFrames file(SP_STREAM_TYPE_MP4, folder.write("a.mp4", mp4.output));
    EXPECT_EQ(file.result, SP_SUCCESS);
    expectPictures(file.readAll(), beginningOf(std::move(video), 20), Stamp::kAny);
}

// A sample with some bytes changed.
class ChangedFile {
  public:
    explicit ChangedFile(const char* name) {
        const std::vector<uint8_t> file = sample(name);
        bytes.assign(file.begin(), file.end());
    }
    // Overwrites what stands behind a text, some bytes away.
    ChangedFile& put(const std::string& text, int distance, const std::string& what) {
        bytes.replace(bytes.find(text) + text.size() + static_cast<size_t>(distance), what.size(),
                      what);
        return *this;
    }
    IndexedFrames parse() const {
        TempFolder folder;
        IndexedFrames file(SP_STREAM_TYPE_MP4, folder.write("a.mp4", bytes));
        return file;
    }
    std::string bytes;
};

int keyFrames(const IndexedFrames& file) {
    int count = 0;
    for (const OwnedFrame& frame : file.frames)
        count += frame.info.frameType == SP_FRAME_TYPE_VIDEO && frame.info.frameSubType == 0;
    return count;
}

TEST(MP4File, putsInFrontOfKeyFramesWhatTheyLack) {
    const IndexedFrames whole = ChangedFile("h264_aac.mp4").parse();
    size_t key = 0;
    while (whole.frames[key].info.frameType != SP_FRAME_TYPE_VIDEO) ++key;
    const auto length = [&](const std::string& firstUnit) {
        ChangedFile file("h264_aac.mp4");
        file.bytes.replace(static_cast<size_t>(whole.index[key].frameOffset) + 4, 1, firstUnit);
        return file.parse().frames[key].info.frameLen;
    };
    const std::vector<uint8_t>& frame = whole.frames[key].frame;
    const std::string text(frame.begin(), frame.end()), code("\0\0\0\1", 4);
    ASSERT_EQ(text.substr(0, 5), code + "\x67");
    const size_t pps = text.find(code + "\x68"), picture = text.find(code, pps + 4);
    EXPECT_EQ(length("\x06"), static_cast<int>(frame.size()));
    EXPECT_EQ(length("\x68"), static_cast<int>(frame.size() - (picture - pps)));
    EXPECT_EQ(length("\x67"), static_cast<int>(frame.size() - picture));
}

TEST(MP4File, takesTheFilesWordForKeyFrames) {
    const ChangedFile given("mpeg4_pcm.mov");
    EXPECT_EQ(keyFrames(given.parse()), 5);
    // An empty list of them tells of none; without a list all are.
    EXPECT_EQ(keyFrames(ChangedFile(given).put("stss", 4, std::string(4, 0)).parse()), 0);
    EXPECT_EQ(keyFrames(ChangedFile(given).put("stss", -4, "free").parse()), 50);
}

TEST(MP4File, endsWithWhatItIsWhenDamaged) {
    for (const char* name : {"h264_aac.mp4", "mpeg4_pcm.mov"})
        EXPECT_EQ(damageFound(SP_STREAM_TYPE_MP4, sample(name)), "") << name;

    ChangedFile cut("mpeg4_pcm.mov");  // the index stands in front
    cut.bytes.resize(cut.bytes.size() / 2);
    const IndexedFrames half = cut.parse();
    EXPECT_EQ(half.result, SP_ERROR_FILE_READ);
    EXPECT_GT(half.frames.size(), 10u);

    cut = ChangedFile("h264_aac.mp4");  // it stood behind
    cut.bytes.resize(cut.bytes.size() / 2);
    EXPECT_EQ(cut.parse().result, SP_ERROR_BAD_FORMATTED);
}

}  // namespace
