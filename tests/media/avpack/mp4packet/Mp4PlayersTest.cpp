#include <gtest/gtest.h>

#include <filesystem>

#include "media/avpack/api/TimedInput.h"
#include "media/avpack/include/AvpackComponents.h"
#include "media/common/StreamClocks.h"
#include "platform/component/ComponentTypes.h"
#include "tests/media/avpack/mp4packet/Mp4File.h"
#include "tests/support/FullDisk.h"
#include "tests/support/MakeComponent.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/MediaFile.h"
#include "tests/support/media/Packager.h"
#include "tests/support/media/SourceStream.h"

namespace Norvale::Avpack {
namespace {

const SourceStream& h264() {
    static const SourceStream stream = makeVideo({.codec = "h264", .count = 25});
    return stream;
}

// A file's first frame must be a picture.
std::vector<SGFrameInfo> pictureFirst(const SourceStream& video, const SourceStream& audio) {
    std::vector<SGFrameInfo> frames = interleave({&video, &audio});
    auto picture = std::find_if(frames.begin(), frames.end(), [](const SGFrameInfo& frame) {
        return frame.frame_type == SG_FRAME_TYPE_VIDEO;
    });
    std::rotate(frames.begin(), picture, picture + 1);
    return frames;
}

TEST(Mp4Players, ReadEveryKindOfFile) {
    TempFolder folder;
    const SourceStream mpeg4 = makeVideo({.codec = "mpeg4", .count = 25}),
                       jpeg = makeVideo({.codec = "mjpeg", .rate = 10, .count = 10}),
                       aac = makeAudio({.codec = "aac", .channels = 2, .seconds = 1});
    // In these files ffmpeg takes any MPEG audio for layer 3, whose decoder rounds otherwise.
    SourceStream mp2 = makeAudio({.codec = "mp2", .sampleRate = 32000, .seconds = 1});
    mp2.codec = "mp3";
    mp2.decoded = {decodedSound(folder.write("raw", {mp2.bytes.begin(), mp2.bytes.end()}),
                                "-v error -c:a mp2float")};
    struct {
        unsigned type;
        const SourceStream &video, &audio;
        uint32_t reserved;
    } files[] = {
        {SG_STREAM_TYPE_MP4, h264(), aac, 0},      {SG_STREAM_TYPE_MOV, mpeg4, aac, 20000},
        {SG_STREAM_TYPE_MP4_NOSEEK, jpeg, aac, 0}, {SG_STREAM_TYPE_MP4_64, mpeg4, mp2, 20000},
        {SG_STREAM_TYPE_MOV_64, h264(), aac, 0},
    };
    for (const auto& [type, video, audio, reserved] : files) {
        SCOPED_TRACE("type " + std::to_string(type));
        const std::vector<SGFrameInfo> frames = pictureFirst(video, audio);
        Packager mp4(type);
        SGHeaderInfo header{};
        header.pre_header_len = reserved;
        const std::string file = mp4.write(frames, &header);
        EXPECT_EQ(file.find("moov") < file.find("mdat"), reserved != 0);
        expectHolds(folder.write("a.mp4", file), {&video, &audio});
        EXPECT_EQ(withoutTimes(mp4.write(frames, &header)), withoutTimes(file))
            << "the second file of a writer";
    }
}

// Each frame is a sample of its own, as if it had come alone.
TEST(Mp4Players, HearSoundThatCameInPieces) {
    for (const char* codec : {"aac", "mp2"}) {
        const SourceStream sound = makeAudio({.codec = codec, .channels = 2});
        const auto write = [](const SourceStream& stream) {
            std::vector<SGFrameInfo> frames = stream.frames;
            frames.insert(frames.begin(), h264().frames[0]);
            return withoutTimes(Packager(SG_STREAM_TYPE_MP4).write(frames));
        };
        const std::string file = write(sound);
        for (const size_t size : {700, 3000})
            EXPECT_EQ(write(inPieces(makeAudio({.codec = codec, .channels = 2}), size)), file)
                << codec << " in pieces of " << size;
    }
}

TEST(Mp4Players, HearSoundBehindWhatIsLeftOfAFrame) {
    TempFolder folder;
    const AudioOptions kinds[] = {{.codec = "aac", .channels = 2},
                                  {.codec = "mp2", .channels = 2},
                                  {.codec = "mp3", .sampleRate = 16000}};  // as pieces tell it
    for (const AudioOptions& kind : kinds) {
        SourceStream sound = makeAudio(kind);
        const size_t count = sound.frames.size();
        const SourceStream pieces = inPieces(std::move(sound), 3000);
        std::vector<SGFrameInfo> frames = pieces.frames;
        for (SGFrameInfo& frame : frames)  // sources call layer III so
            if (frame.frame_encode == SG_ENCODE_AUDIO_MP3) frame.frame_encode = SG_ENCODE_AUDIO_MP2;
        frames.insert(frames.begin(), {h264().frames[0], frames[0]});
        frames[1].frame_pointer += 20;
        frames[1].frame_size = 50;
        const std::string path = folder.write("a", Packager(SG_STREAM_TYPE_MP4).write(frames));
        EXPECT_EQ(probe(path, "packet=size", "-select_streams a").size(), count) << kind.codec;
    }
}

TEST(Mp4Players, ReadPicturesInTheOrderOfTheStream) {
    const SourceStream video = makeVideo({.bFrames = 2});
    TempFolder folder;
    const std::string path =
        folder.write("a.mp4", Packager(SG_STREAM_TYPE_MP4).write(video.frames));
    EXPECT_EQ(decodedPictures(path, "-r 25"), video.decoded);
}

// 13 hours are as many ticks as 32 bits can tell.
TEST(Mp4Players, HearTheSoundOfFilesOfAnyLength) {
    constexpr int64_t kSecond = Media::kTicksPerSecond, kMostIn32Bits = UINT32_MAX / kSecond;
    constexpr int kPieces = 10;
    const SourceStream aac = makeAudio({});
    TempFolder folder;
    for (const unsigned type : {SG_STREAM_TYPE_MP4, SG_STREAM_TYPE_MOV})
        for (const bool isLong : {false, true}) {
            SCOPED_TRACE("type " + std::to_string(type) + (isLong ? ", long" : ""));
            const int64_t seconds = kMostIn32Bits + (isLong ? 10 : -10);
            Packager mp4(type);
            SG_CreateHeader(mp4.handle, nullptr);
            for (int i = 0; i <= kPieces; ++i) {
                const int64_t time = seconds * kSecond * i * i / (kPieces * kPieces);
                EXPECT_EQ(SG_InputTimedFrame(mp4.handle, &h264().frames[i], time), 0);
                EXPECT_EQ(SG_InputTimedFrame(mp4.handle, &aac.frames[i], time + kSecond), 0);
            }
            SG_CreateTailer(mp4.handle, nullptr);
            for (const char* code : {"mvhd", "tkhd", "elst"})
                EXPECT_EQ(boxOf(mp4.output, code).at(8), isLong ? 1 : 0) << code;
            double last[2] = {};
            for (const ProbeRow& packet : probe(folder.write("a.mp4", mp4.output),
                                                "packet=stream_index,pts_time:format=duration")) {
                if (packet.section == "format")
                    EXPECT_NEAR(std::stod(packet["duration"]), seconds + 1, 0.1);
                else
                    last[std::stoi(packet["stream_index"])] = std::stod(packet["pts_time"]);
            }
            EXPECT_NEAR(last[0], seconds, 0.1);
            EXPECT_NEAR(last[1], seconds + 1, 0.1);
        }
}

TEST(Mp4Players, SeePicturesInTheirPlaceBehindAGapOfAnyLength) {
    TempFolder folder;
    Packager mp4(SG_STREAM_TYPE_MP4);
    SG_CreateHeader(mp4.handle, nullptr);
    for (int64_t i = 0; i < 10; ++i) {
        const int64_t seconds = i < 5 ? i : i + 50000;
        EXPECT_EQ(SG_InputTimedFrame(mp4.handle, &h264().frames[static_cast<size_t>(i)],
                                     seconds * Media::kTicksPerSecond),
                  0);
    }
    SG_CreateTailer(mp4.handle, nullptr);
    const auto packets = probe(folder.write("a.mp4", mp4.output), "packet=pts_time");
    ASSERT_EQ(packets.size(), 10u);
    EXPECT_NEAR(std::stod(packets.back()["pts_time"]), 50009, 0.1);
}

// What a recorder does with a file that broke off: it appends the index that it kept, and lets mdat
// reach up to it.
std::string repaired(std::string file, const std::string& index, unsigned type) {
    constexpr size_t kMdat = 40;
    auto* mdat = reinterpret_cast<uint8_t*>(&file.at(kMdat));
    const size_t size = file.size() - kMdat;
    if (type == SG_STREAM_TYPE_MP4) Media::writeBe32(mdat, static_cast<uint32_t>(size));
    if (type == SG_STREAM_TYPE_MP4_64) Media::writeBe64(mdat + 8, size);
    return file + index;
}

std::vector<std::string> firstPictures(const SourceStream& video, size_t count) {
    return {video.decoded.begin(), video.decoded.begin() + static_cast<ptrdiff_t>(count)};
}

TEST(Mp4Players, ReadAFileThatBrokeOff) {
    TempFolder folder;
    const SourceStream& video = h264();
    for (unsigned type : {SG_STREAM_TYPE_MP4, SG_STREAM_TYPE_MP4_64, SG_STREAM_TYPE_MP4_NOSEEK}) {
        SCOPED_TRACE("type " + std::to_string(type));
        Packager mp4(type);
        SG_CreateHeader(mp4.handle, nullptr);
        for (size_t i = 0; i < 20; ++i) SG_InputFrame(mp4.handle, &video.frames[i]);
        SGOutputData index{};
        ASSERT_GT(SG_GetBackup(mp4.handle, &index), 0);
        ASSERT_EQ(index.offset_pos64, mp4.output.size());
        const std::string moov(reinterpret_cast<char*>(index.data_pointer), index.data_size);
        EXPECT_EQ(decodedPictures(folder.write("a.mp4", repaired(mp4.output, moov, type))),
                  firstPictures(video, 20));
    }
}

bool inputPicture(Component::TComPtr<IFilePackage>& writer, const SGFrameInfo& frame) {
    return writer->inputFrame(frame.frame_pointer, frame.frame_size,
                              {{"frametype", Component::frameTypeVideo},
                               {"framesubtype", frame.frame_sub_type + 1},
                               {"encodetype", Component::encodeTypeH264},
                               {"width", frame.width},
                               {"height", frame.heigth},
                               {"rate", frame.frame_rate}});
}

TEST(Mp4Players, ReadAFileThatFilledTheDisk) {
    TempFolder folder;
    const SourceStream& video = h264();
    initAvpackComponentLibrary();
    auto writer = makeComponent<IFilePackage>("FilePackage", "3gp");
    auto input = [&](const SGFrameInfo& frame) { return inputPicture(writer, frame); };
    size_t count = 0;
    std::string index;
    AttrMap place;
    {
        FullDisk disk(video.bytes.size() / 2);
        ASSERT_TRUE(writer->open(folder.path("a.3gp").c_str()));
        for (; input(video.frames.at(count)); ++count) {
            Memory::TSharedPtr<IAvpackData> data;
            ASSERT_TRUE(writer->getbackup(data, place));
            index.assign(data->getBuffer(), data->getLen());
        }
        Memory::TSharedPtr<IAvpackData> data;
        AttrMap placeNow;
        ASSERT_TRUE(writer->getbackup(data, placeNow));
        EXPECT_EQ(std::string(data->getBuffer(), data->getLen()), index)
            << "names a picture that isn't there";
        EXPECT_EQ(placeNow, place);
        EXPECT_FALSE(writer->close());
    }
    ASSERT_GT(count, 0u);
    const std::string file = folder.read("a.3gp").substr(0, static_cast<size_t>(place["seekpos"]));
    EXPECT_EQ(decodedPictures(folder.write("b.3gp", repaired(file, index, SG_STREAM_TYPE_MP4))),
              firstPictures(video, count));

    ASSERT_TRUE(writer->open(folder.path("a.3gp").c_str()));
    for (const SGFrameInfo& frame : video.frames) EXPECT_TRUE(input(frame));
    EXPECT_TRUE(writer->close());
    expectHolds(folder.path("a.3gp"), {&video});
}

TEST(Mp4Players, ReadAFileWhoseIndexNobodyKept) {
    TempFolder folder;
    const SourceStream& video = h264();
    initAvpackComponentLibrary();
    for (const char* format : {"mp4", "mov64", "mp4noseek"}) {
        SCOPED_TRACE(format);
        auto writer = makeComponent<IFilePackage>("FilePackage", format);
        ASSERT_TRUE(writer->open(folder.path("a").c_str()));
        for (size_t i = 0; i < video.frames.size() / 2; ++i) inputPicture(writer, video.frames[i]);
        const auto withoutIndex = std::filesystem::file_size(folder.path("a"));
        writer->close();
        size_t count = 0;
        {
            FullDisk disk(withoutIndex);
            ASSERT_TRUE(writer->open(folder.path("a").c_str()));
            while (inputPicture(writer, video.frames.at(count))) ++count;
            EXPECT_FALSE(writer->close());
        }
        const std::vector<std::string> pictures = decodedPictures(folder.path("a"));
        EXPECT_GT(pictures.size(), count / 2);
        EXPECT_EQ(pictures, firstPictures(video, std::min(pictures.size(), count)));
    }
}

}  // namespace
}  // namespace Norvale::Avpack
