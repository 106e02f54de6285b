#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>

#include "media/avpack/Formats.h"
#include "media/common/Annexb.h"
#include "tests/support/Bytes.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/MediaFile.h"
#include "tests/support/media/Packager.h"
#include "tests/support/media/SourceStream.h"

namespace Norvale::Avpack {
namespace {

struct Frame : SGFrameInfo {
    Frame(uint32_t type, uint32_t subType, uint32_t encode, size_t size = 1) : SGFrameInfo{} {
        static std::vector<uint8_t> s_payload(4 << 20, 'x');
        struct_size = sizeof(SGFrameInfo);
        frame_pointer = s_payload.data();
        frame_size = static_cast<uint32_t>(size);
        frame_type = type, frame_sub_type = subType, frame_encode = encode;
        width = 1920, heigth = 1080, frame_rate = 25;
        sample_rate = 16000, bit_per_sample = 16, channels = 1;
    }
};
Frame keyPicture(uint32_t encode = SG_ENCODE_VIDEO_NV_H264, size_t size = 1) {
    return {SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_I, encode, size};
}
Frame picture(size_t size = 1) {
    return {SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_P, SG_ENCODE_VIDEO_NV_H264, size};
}
Frame sound(uint32_t encode, size_t size = 1) {
    return {SG_FRAME_TYPE_AUDIO, 0, encode, size};
}

// What a frame becomes, without an error.
std::string pack(Packager& ps, const SGFrameInfo& frame) {
    const size_t before = ps.output.size();
    EXPECT_EQ(SG_InputFrame(ps.handle, &frame), SG_ERR_NOERR);
    return ps.output.substr(before);
}

const std::string kSystemHeader = bytes("00 00 01 BB 00 0C 80 CC F5 04 E1 7F E0 E0 E8 C0 C0 20");

// The first picture of a stream has a DTS of its own, which may lie a little before.
void expectPlays(const std::string& path, const std::vector<const SourceStream*>& streams) {
    expectHolds(path, streams, 0.12);
    long last = -1;
    for (const ProbeRow& packet : probe(path, "packet=pts", "-select_streams v")) {
        const long pts = std::stol(packet["pts"]);
        if (last >= 0) {
            EXPECT_EQ(pts - last, 3600);
        }
        last = pts;
    }
}

TEST(PsPacket, WritesWhatPlayersRead) {
    TempFolder folder;
    const SourceStream h264 = makeVideo({.count = 30}),
                       mpeg4 = makeVideo({.codec = "mpeg4", .count = 30}),
                       mp2 = makeAudio({.codec = "mp2", .sampleRate = 32000, .seconds = 1}),
                       slow = makeAudio({.codec = "mp2", .sampleRate = 16000, .seconds = 1}),
                       aac = makeAudio({.sampleRate = 16000, .seconds = 1});
    const struct {
        unsigned type;
        std::vector<const SourceStream*> streams;  // as they begin
    } files[] = {{SG_STREAM_TYPE_PS, {&h264, &slow}},
                 {SG_STREAM_TYPE_NVPS, {&mpeg4, &aac}},
                 {SG_STREAM_TYPE_GAYSPS, {&mp2, &h264}},
                 {SG_STREAM_TYPE_GAYSPS, {&h264, &aac}}};
    for (const auto& file : files) {
        SCOPED_TRACE("type " + std::to_string(file.type));
        const std::vector<SGFrameInfo> frames = interleave(file.streams);
        expectPlays(folder.write("a.ps", Packager(file.type).write(frames)), file.streams);
    }
    Packager again(SG_STREAM_TYPE_PS);
    again.write(h264.frames);
    expectHolds(folder.write("a.ps", again.write(h264.frames)), {&h264});
}

// Each frame gets a packet and a time of its own, as if it had come alone.
TEST(PsPacket, KeepsTheTimesOfSoundThatComesInPieces) {
    const std::pair<unsigned, const char*> cases[] = {{SG_STREAM_TYPE_PS, "mp2"},
                                                      {SG_STREAM_TYPE_NVPS, "aac"}};
    for (const auto& [type, codec] : cases) {
        const AudioOptions options{.codec = codec, .sampleRate = 48000, .channels = 2};
        const auto write = [&](SourceStream sound) {
            for (SGFrameInfo& frame : sound.frames) frame.frame_data = 1;  // a date for the map
            return Packager(type).write(sound.frames);
        };
        const std::string stream = write(makeAudio(options));
        for (const size_t size : {700, 3000})
            EXPECT_EQ(write(inPieces(makeAudio(options), size)), stream)
                << codec << " in pieces of " << size;
    }
}

// Each of them counts from its first frame on.
TEST(PsPacket, BeginsPicturesAndSoundWhenTheirTimesSay) {
    TempFolder folder;
    const SourceStream video = makeVideo({.count = 100}),
                       mp2 = makeAudio({.codec = "mp2", .sampleRate = 16000, .seconds = 4});
    const struct {
        uint32_t pictures, sound;  // begin so many ms later
        bool isTold;
        double apart;
    } cases[] = {{0, 2000, true, 2}, {1500, 0, true, -1.5}, {0, 200, true, 0}, {0, 2000, false, 0}};
    for (const unsigned type : {SG_STREAM_TYPE_PS, SG_STREAM_TYPE_NVPS}) {
        for (const auto& c : cases) {
            std::vector<SGFrameInfo> frames = interleave({&video, &mp2});
            for (SGFrameInfo& frame : frames)
                frame.frame_time += frame.frame_type == SG_FRAME_TYPE_AUDIO ? c.sound : c.pictures;
            std::ranges::stable_sort(frames, {}, &SGFrameInfo::frame_time);
            if (!c.isTold)
                for (SGFrameInfo& frame : frames) frame.frame_time = 0;
            const std::string path = folder.write("a.ps", Packager(type).write(frames));
            const auto begin = [&](const char* stream) {
                return std::stod(probe(path, "packet=pts_time", stream)[0]["pts_time"]);
            };
            EXPECT_NEAR(begin("-select_streams a") - begin("-select_streams v"), c.apart, 0.05)
                << "type " << type << ", sound " << c.sound << ", pictures " << c.pictures;
        }
    }
}

TEST(PsPacket, KeepsLargeSlicesWhole) {
    TempFolder folder;
    const SourceStream video = makeVideo({.width = 640,
                                          .height = 480,
                                          .count = 3,
                                          .keyInterval = 2,
                                          .encoder = "-vf noise=alls=30 -qp 10 -slices 2"});
    // Packets begin at start codes of four bytes only.
    std::vector<std::string> pictures;
    std::vector<SGFrameInfo> frames = video.frames;
    size_t longest = 0;
    for (SGFrameInfo& frame : frames) {
        std::string& picture = pictures.emplace_back();
        picture.reserve(frame.frame_size * 2);
        for (const Media::NalUnit& unit : Media::NalUnits(bytesOf(frame))) {
            picture += bytes("00 00 00 01");
            picture.append(unit.bytes.begin(), unit.bytes.end());
            if (unit.bytes.end() != bytesOf(frame).end())
                longest = std::max(longest, unit.bytes.size());
        }
        frame.frame_size = static_cast<uint32_t>(picture.size());
    }
    for (size_t i = 0; i < frames.size(); ++i)
        frames[i].frame_pointer = reinterpret_cast<uint8_t*>(pictures[i].data());
    ASSERT_GT(longest, 65535u);
    for (unsigned type : {SG_STREAM_TYPE_PS, SG_STREAM_TYPE_NVPS})
        EXPECT_EQ(decodedPictures(folder.write("a.ps", Packager(type).write(frames))),
                  video.decoded);
}

TEST(PsPacket, WritesTheStandardLayout) {
    Packager ps(SG_STREAM_TYPE_PS);
    EXPECT_EQ(pack(ps, keyPicture()),
              bytes("00 00 01 BA 44 00 04 70 84 01 00 60 1B F8"
                    "00 00 01 BC 00 1E E1 FF 00 00 00 18 1B E0 00 0C 2A 0A 7F FF"
                    "00 00 07 08 1F FE F0 87 04 C0 00 00 00 00 00 00") +
                  kSystemHeader +
                  bytes("00 00 01 E0 00 0E 80 C0 0A 31 00 03 F0 E1 11 00 03 A2 C1 'x'"));
    EXPECT_EQ(pack(ps, sound(SG_ENCODE_AUDIO_MP2)),
              bytes("00 00 01 BA 44 00 04 70 84 01 00 60 1B F8"
                    "00 00 01 C0 00 09 80 80 05 21 00 03 EE 11 'x'"));
    EXPECT_EQ(pack(ps, picture()), bytes("00 00 01 BA 44 00 04 E1 04 01 00 60 1B F8"
                                         "00 00 01 E0 00 09 80 80 05 21 00 05 0D 01 'x'"));
    EXPECT_EQ(pack(ps, keyPicture(SG_ENCODE_VIDEO_MPEG4))[14 + 12], '\x10');
}

TEST(PsPacket, WritesTheNvpsLayout) {
    setenv("TZ", "UTC0", 1);
    tzset();
    Packager ps(SG_STREAM_TYPE_NVPS);
    Frame key = keyPicture(), aac = sound(SG_ENCODE_AUDIO_AAC);
    key.frame_data = 1446813296;  // 2015-11-06 12:34:56
    EXPECT_EQ(pack(ps, key),
              bytes("00 00 01 BA 44 00 04 70 84 01 00 60 1B F8"
                    "00 00 01 BC 00 3A E1 FF 00 00 00 30"
                    "1B E0 00 14 'NVES' 00 01 00 08 17 80 14 38 00 FA 00 0A B8 C8 CC 3E"
                    "04 C0 00 14 'NVES' 00 01 00 00 00 00 4E 80 10 10 10 01 B8 C8 CC 3E"
                    "00 00 00 00") +
                  kSystemHeader +
                  bytes("00 00 01 E0 00 0E 80 C0 0A 31 00 03 F0 E1 11 00 03 D4 C1 'x'"));
    // Sound carries the map now and then, dated here by the stream's time.
    for (int i = 1; i < 50; ++i) EXPECT_EQ(pack(ps, picture()).size(), 14 + 15u);
    EXPECT_EQ(pack(ps, aac),
              bytes("00 00 01 BA 44 00 2D F9 04 01 00 60 1B F8"
                    "00 00 01 BC 00 3A E1 FF 00 00 00 30"
                    "1B E0 00 14 'NVES' 00 01 00 08 17 80 14 38 00 FA 00 0A 02 00 42 88"
                    "0F C0 00 14 'NVES' 00 01 00 1A 00 00 4E 80 10 10 10 01 02 00 42 88"
                    "00 00 00 00"
                    "00 00 01 C0 00 09 80 80 05 21 00 05 01 C1 'x'"));
    for (int i = 1; i < 51; ++i)
        EXPECT_EQ(pack(ps, aac).size(), 14 + 15u + (i % 25 == 0 ? 64 : 0)) << i;
}

TEST(PsPacket, NamesEncodingsInTheNvpsMap) {
    // As stream type, and as readers of the descriptor expect.
    const struct {
        uint32_t encode;
        int streamType, code;
    } cases[] = {{SG_ENCODE_VIDEO_MPEG4, 0x10, 1},     {SG_ENCODE_VIDEO_HI_H264, 0x1B, 2},
                 {SG_ENCODE_VIDEO_JPEG, 0xB1, 5},      {SG_ENCODE_VIDEO_NV_H264, 0x1B, 8},
                 {SG_ENCODE_VIDEO_STD_H264, 0x1B, 8},  {SG_ENCODE_VIDEO_MPEG2, 0x02, 9},
                 {SG_ENCODE_VIDEO_SVAC, 0x80, 11},     {SG_ENCODE_VIDEO_NV_H265, 0x24, 12},
                 {SG_ENCODE_VIDEO_HIK_H264, 0xB0, 129}};
    for (const auto& c : cases) {
        Packager ps(SG_STREAM_TYPE_NVPS);
        const std::string map = pack(ps, keyPicture(c.encode)).substr(14);
        EXPECT_EQ(map[12], static_cast<char>(c.streamType)) << c.encode;
        EXPECT_EQ(map[23], static_cast<char>(c.code)) << c.encode;
    }
}

TEST(PsPacket, LeavesPicturesWithoutStartCodesWhole) {
    uint8_t jpeg[] = {0xFF, 0xD8, 0, 0, 0, 1, 2, 3};  // a Huffman table begins like this
    Frame frame = keyPicture(SG_ENCODE_VIDEO_JPEG);
    frame.frame_pointer = jpeg;
    frame.frame_size = sizeof jpeg;
    Packager ps(SG_STREAM_TYPE_NVPS);
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(pack(ps, frame).ends_with(bytes("FF D8 00 00 00 01 02 03")));
        frame.frame_sub_type = SG_FRAME_SUB_TYPE_JPEG_FRAME;
    }
}

TEST(PsPacket, CarriesWhatItsLayoutCanHold) {
    const Frame mp2 = sound(SG_ENCODE_AUDIO_MP2), aac = sound(SG_ENCODE_AUDIO_AAC);
    Frame mp2At32 = mp2, alaw = sound(SG_ENCODE_AUDIO_G711A), alawAt8 = alaw;
    const Frame pcm = sound(SG_ENCODE_AUDIO_PCM16);
    mp2At32.sample_rate = 32000;
    alawAt8.sample_rate = 8000;
    const Frame large = keyPicture(SG_ENCODE_VIDEO_NV_H264, 4 << 20);
    // A million bytes that make four times as many.
    std::vector<uint8_t> codes(1000000);
    for (size_t i = 3; i < codes.size(); i += 4) codes[i] = 1;
    Frame cutUp = keyPicture(SG_ENCODE_VIDEO_NV_H264, codes.size());
    cutUp.frame_pointer = codes.data();
    const struct {
        unsigned type;
        std::vector<Frame> carried, dropped;
    } cases[] = {{SG_STREAM_TYPE_PS, {mp2, mp2At32, large, cutUp}, {aac, alawAt8}},
                 {SG_STREAM_TYPE_NVPS, {mp2, aac, large, cutUp}, {mp2At32, alawAt8}},
                 {SG_STREAM_TYPE_GAYSPS, {mp2At32, aac, alawAt8, large}, {alaw, pcm}}};
    for (const auto& c : cases) {
        SCOPED_TRACE("type " + std::to_string(c.type));
        Packager ps(c.type);
        EXPECT_EQ(pack(ps, picture()), "") << "nothing to decode it with";
        for (const Frame& frame : c.dropped) EXPECT_EQ(pack(ps, frame), "");
        for (const Frame& frame : c.carried) EXPECT_NE(pack(ps, frame), "");
    }
    Packager ps(SG_STREAM_TYPE_PS);
    for (Frame wrong : {Frame(SG_FRAME_TYPE_EXT, 0, 0), picture(0)})
        EXPECT_EQ(SG_InputFrame(ps.handle, &wrong), SG_ERR_PARAM_ERR);
}

TEST(PsPacket, RefusesWhatDoesNotFit) {
    for (unsigned type : {SG_STREAM_TYPE_PS, SG_STREAM_TYPE_NVPS, SG_STREAM_TYPE_GAYSPS}) {
        SCOPED_TRACE("type " + std::to_string(type));
        CheckedMemory::limit = 1 << 19;
        Packager ps(type), other(type);
        Frame key = keyPicture();
        EXPECT_EQ(SG_InputFrame(ps.handle, &key), SG_ERR_MEMORY_OUT);
        CheckedMemory::limit = 1 << 30;
        EXPECT_EQ(pack(ps, picture()), "") << "the stream has not begun";

        Frame longSound = sound(SG_ENCODE_AUDIO_MP2, 65528);
        EXPECT_EQ(SG_InputFrame(ps.handle, &longSound), SG_ERR_MEMORY_OUT);
        Frame tooLong = keyPicture(SG_ENCODE_VIDEO_NV_H264, (20 << 20) + 1);
        tooLong.frame_rate = 10;
        EXPECT_EQ(SG_InputFrame(ps.handle, &tooLong), SG_ERR_MEMORY_OUT);

        for (const Frame& frame : {key, sound(SG_ENCODE_AUDIO_MP2), picture()})
            EXPECT_EQ(pack(ps, frame), pack(other, frame));
    }
}

TEST(PsPacket, FillsTheCallersPacket) {
    auto ps = makeWriter(NameKind::Stream, "ps");
    SGOutputData delivered{};
    ps->SetDataCallBack(
        [](SGOutputData* out, void* user) { *static_cast<SGOutputData*>(user) = *out; },
        &delivered);
    Memory::CPacket packet(14 + 36 + 18 + 19 + 100);
    Frame large = keyPicture(SG_ENCODE_VIDEO_NV_H264, 101), key = keyPicture();
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(ps->InputData(&large, packet), SG_ERR_MEMORY_OUT);
        EXPECT_EQ(packet.size(), 0u);
        EXPECT_EQ(delivered.data_size, 0);
    }
    EXPECT_EQ(ps->InputData(&key, packet), SG_ERR_NOERR);
    EXPECT_EQ(packet.size(), 14 + 36 + 18 + 20u);
    EXPECT_EQ(delivered.data_pointer, packet.getBuffer());
    EXPECT_EQ(delivered.data_size, 14 + 36 + 18 + 20);
    Frame dropped = sound(SG_ENCODE_AUDIO_AAC);
    EXPECT_EQ(ps->InputData(&dropped, packet), SG_ERR_NOERR);
    EXPECT_EQ(packet.size(), 0u);
}

}  // namespace
}  // namespace Norvale::Avpack
