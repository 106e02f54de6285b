#include "media/avpack/tspacket/TsPacket.h"

#include <gtest/gtest.h>

#include "media/avpack/Formats.h"
#include "media/common/Bytes.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/MediaFile.h"
#include "tests/support/media/Packager.h"
#include "tests/support/media/SourceStream.h"

namespace Norvale::Avpack {
namespace {

std::string pack(CPackage& ts, const SGFrameInfo& frame, size_t room = 1 << 20) {
    Memory::CPacket packet(room);
    EXPECT_EQ(ts.InputData(&frame, packet), SG_ERR_NOERR);
    return {reinterpret_cast<const char*>(packet.getBuffer()), packet.size()};
}

std::string packAll(const std::vector<SGFrameInfo>& frames) {
    auto ts = makeWriter(NameKind::Stream, "ts");
    std::string stream;
    for (const SGFrameInfo& frame : frames) stream += pack(*ts, frame);
    return stream;
}

TEST(TsPacket, WritesWhatPlayersRead) {
    TempFolder folder;
    SourceStream sound = makeAudio({.codec = "mp2", .sampleRate = 16000, .seconds = 1});
    for (const char* codec : {"h264", "mpeg4"}) {
        SCOPED_TRACE(codec);
        SourceStream video = makeVideo({.codec = codec, .count = 30});
        // Sound has the time of the picture before it.
        expectHolds(folder.write("a.ts", packAll(interleave({&video, &sound}))), {&video, &sound},
                    0.04);
    }
}

TEST(TsPacket, CarriesWhatItsStreamCanHold) {
    uint8_t payload[100] = {};
    SGFrameInfo frame{};
    frame.struct_size = sizeof frame;
    frame.frame_pointer = payload;
    frame.frame_size = sizeof payload;
    auto ts = makeWriter(NameKind::Stream, "TS");
    auto size = [&](uint32_t type, uint32_t subType, uint32_t encode) {
        frame.frame_type = type, frame.frame_sub_type = subType, frame.frame_encode = encode;
        return pack(*ts, frame).size();
    };
    EXPECT_EQ(size(SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_P, SG_ENCODE_VIDEO_HI_H264), 0u);
    EXPECT_EQ(size(SG_FRAME_TYPE_AUDIO, 0, SG_ENCODE_AUDIO_AAC), 0u);
    EXPECT_EQ(size(SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_I, SG_ENCODE_VIDEO_HI_H264), 3 * 188u);
    EXPECT_EQ(size(SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_P, SG_ENCODE_VIDEO_HI_H264), 188u);
    EXPECT_EQ(size(SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_B, SG_ENCODE_VIDEO_HI_H264), 0u);
    EXPECT_EQ(size(SG_FRAME_TYPE_AUDIO, 0, SG_ENCODE_AUDIO_G711A), 0u);
    EXPECT_EQ(size(SG_FRAME_TYPE_AUDIO, 0, SG_ENCODE_AUDIO_AAC), 3 * 188u);
    EXPECT_EQ(size(SG_FRAME_TYPE_EXT, 0, 0), 0u);
}

TEST(TsPacket, KeepsTheTimeOfThePicturesItLeavesOut) {
    const std::vector<uint8_t> payload(100);
    const std::string kinds = "IPB";
    auto ts = makeWriter(NameKind::Stream, "ts");
    std::string order;  // with a blank for each picture that lasts and isn't there
    for (const char kind : std::string("PBIPBBPBBPIBP")) {
        const std::string packets = pack(
            *ts, frameOf(payload, SG_FRAME_TYPE_VIDEO, static_cast<uint32_t>(kinds.find(kind))));
        if (packets.empty()) continue;
        const auto* clock = reinterpret_cast<const uint8_t*>(&packets[packets.size() - 188 + 6]);
        order.resize(2 * Media::readBe32(clock) / 3600 - 1, ' ');
        order += kind;
    }
    EXPECT_EQ(order, "IP  P  PI P");
}

TEST(TsPacket, DeliversOrFillsThePacket) {
    std::vector<uint8_t> payload(500);
    SGFrameInfo frame{};
    frame.struct_size = sizeof frame;
    frame.frame_pointer = payload.data();
    frame.frame_size = 500;
    frame.frame_type = SG_FRAME_TYPE_VIDEO;
    frame.frame_encode = SG_ENCODE_VIDEO_HI_H264;

    std::string delivered;
    CTsPacket ts(SG_STREAM_TYPE_TS, nullptr);
    ts.SetDataCallBack(
        [](SGOutputData* out, void* user) {
            static_cast<std::string*>(user)->append(reinterpret_cast<char*>(out->data_pointer),
                                                    static_cast<size_t>(out->data_size));
        },
        &delivered);
    frame.frame_size = (20 << 20) + 1;
    EXPECT_EQ(ts.InputData(&frame, 0u), SG_ERR_MEMORY_OUT);
    frame.frame_size = 500;
    Memory::CPacket small(500);
    EXPECT_EQ(ts.InputData(&frame, small), SG_ERR_MEMORY_OUT);
    EXPECT_EQ(small.size(), 0u);
    frame.frame_sub_type = SG_FRAME_SUB_TYPE_P;
    EXPECT_EQ(pack(ts, frame), "") << "the I picture was refused";
    EXPECT_EQ(delivered, "");

    frame.frame_sub_type = SG_FRAME_SUB_TYPE_I;
    EXPECT_EQ(ts.InputData(&frame, 0u), SG_ERR_NOERR);
    CTsPacket other(SG_STREAM_TYPE_TS, nullptr);
    EXPECT_EQ(delivered, pack(other, frame));
}

}  // namespace
}  // namespace Norvale::Avpack
