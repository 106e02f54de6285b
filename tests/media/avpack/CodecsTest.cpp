#include <gtest/gtest.h>

#include <set>

#include "media/common/AvcConfig.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/HandmadeFrame.h"
#include "tests/support/media/MediaFile.h"
#include "tests/support/media/Packager.h"
#include "tests/support/media/SourceStream.h"

namespace Norvale::Avpack {
namespace {

// Gives the frame to the writer; true when it has become output.
bool isWritten(Packager& file, const SGFrameInfo& frame, int result) {
    const size_t before = file.output.size();
    EXPECT_EQ(SG_InputFrame(file.handle, &frame), result);
    return file.output.size() > before;
}

TEST(Codecs, AreWrittenOrRefused) {
    constexpr uint32_t kEncodings[] = {0, 1, 2, 3, 4, 8, 9, 11, 12, 35, 41, 129};
    const struct {
        unsigned type;
        std::set<uint32_t> carried;
    } containers[] = {{SG_STREAM_TYPE_MP4, {1, 2, 3, 4}},
                      {SG_STREAM_TYPE_MOV_64, {1, 2, 3, 4}},
                      {SG_STREAM_TYPE_FLV, {2, 4}},
                      {SG_STREAM_TYPE_STREAM_FLV, {2, 4}},
                      {SG_STREAM_TYPE_ASF, {1, 2, 3, 4, 8, 129}},
                      {SG_STREAM_TYPE_AVI, {0, 1, 2, 3, 4, 8, 12, 129}},
                      {SG_STREAM_TYPE_MKV, {1, 2, 4, 8, 129}},
                      {SG_STREAM_TYPE_PS, {0, 1, 2, 4, 8, 9, 11, 12, 129}},
                      {SG_STREAM_TYPE_GAYSPS, {0, 1, 2, 4, 8, 9, 11, 12, 129}}};
    for (const auto& [type, carried] : containers) {
        for (uint32_t encode : kEncodings) {
            SCOPED_TRACE("encoding " + std::to_string(encode) + " to " + std::to_string(type));
            const Picture picture(encode, kH264), good(SG_ENCODE_VIDEO_HI_H264, kH264);
            Packager file(type);
            const bool isCarried = carried.contains(encode);
            const int result = isCarried ? SG_ERR_NOERR : SG_ERR_ENCODE_UNSUPPORT;
            SG_CreateHeader(file.handle, nullptr);
            EXPECT_EQ(isWritten(file, picture, result), isCarried);
            if (!isCarried) {
                EXPECT_TRUE(isWritten(file, good, SG_ERR_NOERR));
                EXPECT_FALSE(isWritten(file, picture, SG_ERR_NOERR)) << "a stray one";
            }
            SG_CreateHeader(file.handle, nullptr);  // another output begins anew
            EXPECT_EQ(SG_InputFrame(file.handle, &picture), result);
        }
    }
}

TEST(Codecs, AreNotSoughtWithoutBytes) {
    Picture none(SG_ENCODE_VIDEO_UNKNOWN, kH264);
    none.frame_pointer = nullptr;
    EXPECT_EQ(SG_InputFrame(Packager(SG_STREAM_TYPE_PS).handle, &none), SG_ERR_PARAM_ERR);
}

// The packet with the parameter sets of the first key picture may be lost.
TEST(Codecs, AreDescribedByLaterKeyPicturesToo) {
    TempFolder folder;
    const SourceStream video = makeVideo({.count = 36});
    std::vector<SGFrameInfo> frames = video.frames;
    const std::string slice = bytes("00 00 01 65");
    uint8_t* const end = frames[0].frame_pointer + frames[0].frame_size;
    frames[0].frame_pointer = std::search(frames[0].frame_pointer, end, slice.begin(), slice.end());
    frames[0].frame_size = static_cast<uint32_t>(end - frames[0].frame_pointer);
    for (unsigned type : {SG_STREAM_TYPE_MP4, SG_STREAM_TYPE_MKV})
        EXPECT_EQ(decodedPictures(folder.write("a", Packager(type).write(frames))), video.decoded);
    // In FLV they stand in front of the picture that has them.
    const std::vector<uint8_t> config =
        Media::makeAvcConfig(std::span(frames[12].frame_pointer, frames[12].frame_size));
    const std::string flv = Packager(SG_STREAM_TYPE_FLV).write(frames);
    EXPECT_NE(flv.find(std::string(config.begin(), config.end())), std::string::npos);
}

// The first key picture came without them, a later one has more than the front of the file holds.
TEST(Codecs, MayBeDescribedInThePicturesAlone) {
    const std::string slice = bytes("00 00 00 01 65 88 84 00 33"), filler(200, '\x55');
    const std::string sps = bytes("00 00 00 01 67 4D 40 1F 95 A0 1E 01 6E 40") + filler;
    const std::string pps = bytes("00 00 00 01 68 EE 3C 80") + filler;
    const Picture first(SG_ENCODE_VIDEO_NV_H264, slice);
    const Picture large(SG_ENCODE_VIDEO_NV_H264, sps + pps + slice);
    const std::string file =
        Packager(SG_STREAM_TYPE_MKV).write(std::vector<SGFrameInfo>{first, large});
    EXPECT_NE(file.find(filler), std::string::npos);
}

// Some hosts give each unit as a frame of its own.
TEST(Codecs, StayDescribedWhereALaterKeyPictureTellsLess) {
    const std::string sps = bytes("67 4D 40 1F 95 A0 1E 01 6E 40");
    const Picture first(SG_ENCODE_VIDEO_NV_H264, bytes("00 00 00 01") + sps);
    const Picture second(SG_ENCODE_VIDEO_NV_H264, bytes("00 00 00 01 65 88 84 00 33"));
    const std::string file =
        Packager(SG_STREAM_TYPE_MP4).write(std::vector<SGFrameInfo>{first, second});
    EXPECT_NE(file.find(sps, file.find("avcC")), std::string::npos);
}

TEST(Codecs, HaveSeveralNumbersForH264) {
    TempFolder folder;
    SourceStream video = makeVideo({.count = 10});
    for (uint32_t encode : {SG_ENCODE_VIDEO_STD_H264, SG_ENCODE_VIDEO_HIK_H264}) {
        for (SGFrameInfo& frame : video.frames) frame.frame_encode = encode;
        for (unsigned type : {SG_STREAM_TYPE_AVI, SG_STREAM_TYPE_ASF, SG_STREAM_TYPE_MKV})
            expectHolds(folder.write("a", Packager(type).write(video.frames)), {&video}, 0.002,
                        type != SG_STREAM_TYPE_MKV);
    }
}

// Sources call it layer II, whose frames have twice the samples at that rate.
TEST(Codecs, HaveLayer3AtItsSpeed) {
    TempFolder folder;
    SourceStream sound = makeAudio({.codec = "mp3", .sampleRate = 16000, .seconds = 2});
    for (SGFrameInfo& frame : sound.frames) frame.frame_encode = SG_ENCODE_AUDIO_MP2;
    const SourceStream video = makeVideo({.count = 1});
    sound.frames.insert(sound.frames.begin(), video.frames[0]);
    for (unsigned type : {SG_STREAM_TYPE_MP4, SG_STREAM_TYPE_NVPS}) {
        const std::string path = folder.write("a", Packager(type).write(sound.frames));
        const auto packets = probe(path, "packet=pts_time", "-v error -select_streams a");
        EXPECT_NEAR(std::stod(packets.back()["pts_time"]) - std::stod(packets[0]["pts_time"]), 2.0,
                    0.15)
            << type;
    }
}

}  // namespace
}  // namespace Norvale::Avpack
