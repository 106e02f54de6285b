#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "tests/media/avpack/mp4packet/Mp4File.h"
#include "tests/support/media/Packager.h"

namespace Norvale::Avpack {
namespace {

TEST(Mp4Packet, GivesItsIndexToAnotherThread) {
    Packager mp4(SG_STREAM_TYPE_MP4);
    SGOutputData index{};
    EXPECT_EQ(SG_GetBackup(mp4.handle, &index), 0);
    SG_CreateHeader(mp4.handle, nullptr);
    EXPECT_EQ(SG_GetBackup(mp4.handle, &index), 116);
    std::atomic<bool> isDone = false;
    std::thread writer([&] {
        const Picture picture(SG_ENCODE_VIDEO_JPEG, "a picture");
        for (int i = 0; i < 50000; ++i) SG_InputFrame(mp4.handle, &picture);
        isDone = true;
    });
    uint32_t count = 0;
    do {
        const int size = SG_GetBackup(mp4.handle, &index);
        const std::string moov(reinterpret_cast<char*>(index.data_pointer), size);
        count = size == 116 ? 0 : fieldAt(boxOf(moov, "stsz"), 16);
        ASSERT_EQ(index.offset_pos64, 48 + 9 * count);
    } while (!isDone || count < 50000);
    writer.join();
}

TEST(Mp4Packet, PutsTheIndexIntoTheReservedRoom) {
    const Picture picture(SG_ENCODE_VIDEO_JPEG, "a picture");
    const std::vector<SGFrameInfo> frames(2, picture);
    for (unsigned type : {SG_STREAM_TYPE_MP4, SG_STREAM_TYPE_MP4_NOSEEK}) {
        Packager mp4(type);
        const size_t size = boxOf(mp4.write(frames), "moov").size();
        SGHeaderInfo header{};
        auto layout = [&](size_t reserved) {
            header.pre_header_len = static_cast<uint32_t>(reserved);
            std::string codes, file = mp4.write(frames, &header);
            size_t at = 0;
            for (; at < file.size(); at += fieldAt(file, at)) codes += file.substr(at + 4, 4) + " ";
            EXPECT_EQ(at, file.size());
            size_t stco = file.find("stco");
            EXPECT_EQ(file.substr(fieldAt(file, stco + 12), 9), "a picture");
            EXPECT_EQ(file.substr(fieldAt(file, stco + 16), 9), "a picture");
            return codes;
        };
        const std::string mdat = type == SG_STREAM_TYPE_MP4 ? "mdat " : "mdat mdat ";
        EXPECT_EQ(layout(0), "ftyp free " + mdat + "moov ");
        EXPECT_EQ(layout(size - 1), "ftyp free " + mdat + "moov ");
        EXPECT_EQ(layout(size), "ftyp free moov " + mdat);
        EXPECT_EQ(layout(size + 1), "ftyp free moov " + mdat);
        EXPECT_EQ(layout(7 << 20), "ftyp free moov " + mdat) << "in several pieces";
    }
}

TEST(Mp4Packet, GrowsForLargeFrames) {
    std::string units;  // with start codes of three bytes, which take four in the file
    while (units.size() < 4 << 20) units += bytes("00 00 01 41");
    const Picture first(SG_ENCODE_VIDEO_NV_H264, kH264), many(SG_ENCODE_VIDEO_NV_H264, units, 1);
    Packager mp4(SG_STREAM_TYPE_MP4);
    const std::string file = mp4.write(std::vector<SGFrameInfo>{first, many, first});
    EXPECT_EQ(fieldAt(boxOf(file, "stsz"), 24), units.size() / 4 * 5);

    // What can't be held leaves no trace.
    SG_CreateHeader(mp4.handle, nullptr);
    const Picture larger(SG_ENCODE_VIDEO_NV_H264, kH264 + units + units);
    const std::string before = mp4.output;
    CheckedMemory::limit = 6 << 20;
    EXPECT_EQ(SG_InputFrame(mp4.handle, &larger), SG_ERR_MEMORY_OUT);
    CheckedMemory::limit = 1 << 30;
    EXPECT_EQ(mp4.output, before);
    const Sound sound(SG_ENCODE_AUDIO_AAC, "sound");
    EXPECT_EQ(SG_InputFrame(mp4.handle, &sound), 0);
    EXPECT_EQ(mp4.output, before) << "sound before the first picture";
}

TEST(Mp4Packet, StopsWhereItsPositionsEnd) {
    // Reserved room up to 4 GiB, in pieces that nobody keeps
    struct Receiver {
        uint64_t end = 0;
        static void take(SGOutputData* piece, void* user) {
            static_cast<Receiver*>(user)->end = piece->offset_pos64 + piece->data_size;
        }
    } receiver;
    SGCreateParam param{};
    param.user = &receiver;
    param.sg_datacb = Receiver::take;
    const Picture picture(SG_ENCODE_VIDEO_JPEG, "picture");
    for (unsigned type : {SG_STREAM_TYPE_MP4, SG_STREAM_TYPE_MP4_64}) {
        void* mp4 = SG_CreateHandle(type, &param);
        SGHeaderInfo header{};
        header.pre_header_len = 0xFFFFFFF8;
        EXPECT_EQ(SG_CreateHeader(mp4, &header), SG_ERR_PARAM_ERR);
        EXPECT_EQ(SG_InputFrame(mp4, &picture), SG_ERR_PARAM_ERR) << "there is no file";
        header.pre_header_len = 0xFFFFFFFF - 8 - 32 - 8 - 10;  // room for one picture in 32 bits
        EXPECT_EQ(SG_CreateHeader(mp4, &header), 0);
        EXPECT_EQ(SG_InputFrame(mp4, &picture), 0);
        const uint64_t end = receiver.end;
        const bool is64Bit = type == SG_STREAM_TYPE_MP4_64;
        EXPECT_EQ(SG_InputFrame(mp4, &picture), is64Bit ? 0 : SG_ERR_MEMORY_OUT);
        EXPECT_EQ(receiver.end, end + (is64Bit ? 7 : 0));
        SGOutputData index{};
        const int size = SG_GetBackup(mp4, &index);
        const std::string moov(reinterpret_cast<char*>(index.data_pointer), size);
        EXPECT_EQ(fieldAt(boxOf(moov, "stsz"), 16), is64Bit ? 2u : 1u);
        const std::string last = boxOf(moov, is64Bit ? "co64" : "stco").substr(is64Bit ? 24 : 16);
        EXPECT_EQ(last, is64Bit ? bytes("00 00 00 01 00 00 00 04") : bytes("FF FF FF F5"));
        EXPECT_EQ(index.offset_pos64, receiver.end);
        SG_DestroyHandle(mp4);
    }
}

TEST(Mp4Packet, DropsWhatItCannotHold) {
    const Picture key(SG_ENCODE_VIDEO_NV_H264, kH264), later(SG_ENCODE_VIDEO_NV_H264, kH264, 1),
        h265(SG_ENCODE_VIDEO_NV_H265, kH264), otherH264(SG_ENCODE_VIDEO_HI_H264, kH264),
        noUnit(SG_ENCODE_VIDEO_NV_H264, "xxxx");
    const Sound aac(SG_ENCODE_AUDIO_AAC, "sound"), mp2(SG_ENCODE_AUDIO_MP2, "sound"),
        pcm(SG_ENCODE_AUDIO_PCM16, "sound"), slower(SG_ENCODE_AUDIO_AAC, "sound", 22050),
        mono(SG_ENCODE_AUDIO_AAC, "sound", 44100, 1);
    Packager mp4(SG_STREAM_TYPE_MP4);
    const std::string all = mp4.write(std::vector<SGFrameInfo>{
        aac, later, noUnit, key, h265, otherH264, noUnit, pcm, aac, mp2, slower, mono, later});
    const std::string file = mp4.write(std::vector<SGFrameInfo>{key, aac, later});
    EXPECT_EQ(withoutTimes(all), withoutTimes(file));
    EXPECT_EQ(boxOf(mp4.write(std::vector<SGFrameInfo>{aac}), "moov").size(), 116u);
    Frame unknown(4, 0, 0, "x");
    SG_CreateHeader(mp4.handle, nullptr);
    EXPECT_EQ(SG_InputFrame(mp4.handle, &unknown), SG_ERR_PARAM_ERR);
}

}  // namespace
}  // namespace Norvale::Avpack
