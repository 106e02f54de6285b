#include "media/avpack/navpacket/NavPacket.h"

#include "media/avpack/api/TimedInput.h"
#include "media/common/NavFormat.h"
#include "tests/support/Bytes.h"
#include "tests/support/media/Packager.h"

namespace Norvale::Avpack {
namespace {

using Media::Nav::FrameHead;

// Local time 2015-06-01 12:00:00.
uint32_t noon() {
    std::tm date{};
    date.tm_year = 115, date.tm_mon = 5, date.tm_mday = 1, date.tm_hour = 12, date.tm_isdst = -1;
    return static_cast<uint32_t>(mktime(&date));
}

SGFrameInfo picture(std::string& payload, uint32_t subType = SG_FRAME_SUB_TYPE_I) {
    SGFrameInfo frame{};
    frame.struct_size = sizeof frame;
    frame.frame_pointer = reinterpret_cast<uint8_t*>(payload.data());
    frame.frame_size = static_cast<uint32_t>(payload.size());
    frame.frame_type = SG_FRAME_TYPE_VIDEO;
    frame.frame_sub_type = subType;
    frame.frame_encode = SG_ENCODE_VIDEO_NV_H264;
    frame.frame_data = noon();
    frame.width = 1920;
    frame.heigth = 1080;
    frame.frame_rate = 25;
    return frame;
}

SGFrameInfo sound(std::string& payload) {
    SGFrameInfo frame = picture(payload);
    frame.frame_type = SG_FRAME_TYPE_AUDIO;
    frame.frame_encode = SG_ENCODE_AUDIO_G711A;
    frame.sample_rate = 8000;
    frame.channels = 1;
    return frame;
}

// The bytes that one frame adds to the output.
std::string add(Packager& nav, const SGFrameInfo& frame) {
    size_t before = nav.output.size();
    int pieces = nav.pieces;
    EXPECT_EQ(SG_InputFrame(nav.handle, &frame), SG_ERR_NOERR);
    EXPECT_EQ(nav.pieces, pieces + 1);
    return nav.output.substr(before);
}

FrameHead headOf(const std::string& frame) {
    FrameHead head;
    std::memcpy(&head, frame.data(), sizeof head);
    return head;
}

std::string recordsOf(const std::string& frame) {
    return frame.substr(sizeof(FrameHead), headOf(frame).extensionLength);
}

TEST(NavPacket, WritesTheFormatByteByByte) {
    Packager nav(SG_STREAM_TYPE_NAV);
    std::string payload = bytes("01 02 03 04 05");
    SGFrameInfo video = picture(payload);
    video.frame_time = 40;
    EXPECT_EQ(add(nav, video), bytes("'NVAV' FD 00 01 00  01 00 00 00  35 00 00 00"
                                     "00 C0 82 3D  28 00 10 26"
                                     "80 02 F0 87  81 00 08 19  88 06 02 03 04 00 00 00"
                                     "01 02 03 04 05  'nvav' 35 00 00 00"));
    payload = bytes("AA BB");
    SGFrameInfo audio = sound(payload);
    audio.frame_time = 65536 + 40;
    EXPECT_EQ(add(nav, audio), bytes("'NVAV' F0 00 01 00  01 00 00 00  2E 00 00 00"
                                     "00 C0 82 3D  28 00 0C 0E"
                                     "83 01 0E 02  88 AA BB 00 00 00 00 00"
                                     "AA BB  'nvav' 2E 00 00 00"));
}

TEST(NavPacket, DescribesFramesInRecords) {
    std::string payload(1, '\0');
    const std::string check = bytes("88 00 00 00 00 00 00 00");
    const std::string playback = bytes("81 00 08 19");
    SGBlockInfo blocks[16] = {{1, 2, 3, 4, 5, 6}, {-1, 0, 0, 0, 0, 0}};

    auto video = [&](auto change) {
        SGFrameInfo frame = picture(payload);
        change(frame);
        return frame;
    };
    auto audio = [&](uint32_t encode, uint32_t rate, uint32_t bitRate) {
        SGFrameInfo frame = sound(payload);
        frame.frame_encode = encode, frame.sample_rate = rate, frame.bit_rate = bitRate;
        return frame;
    };
    auto split = [&](int n, int m) {
        return video([&](SGFrameInfo& f) { f.split_info = {1, n, m, blocks}; });
    };
    const std::string size = bytes("80 02 F0 87") + playback;
    struct {
        const char* what;
        SGFrameInfo frame;
        std::string records;
    } cases[] = {
        {"a large picture", video([](SGFrameInfo& f) { f.width = 2560, f.heigth = 1440; }),
         bytes("82 02 00 00 00 0A A0 05") + playback + check},
        {"a width that isn't whole eights", video([](SGFrameInfo& f) { f.width = 1366; }),
         bytes("82 02 00 00 56 05 38 04") + playback + check},
        {"a picture of unknown size", video([](SGFrameInfo& f) { f.width = 0; }), check},
        {"an encoding without a code, interlaced",
         video([](SGFrameInfo& f) { f.frame_encode = 9, f.deinter_lace = 1; }),
         bytes("80 01 F0 87  81 00 00 19") + check},
        {"two blocks", split(2, 1),
         size + check + bytes("99 02 01 80 07 38 04 00") +
             std::string(reinterpret_cast<char*>(blocks), 32)},
        {"as many blocks as fit", split(7, 2),
         size + check + bytes("99 07 02 80 07 38 04 00") +
             std::string(reinterpret_cast<char*>(blocks), 14 * 16)},
        {"more blocks than fit", split(15, 1), size + check},
        {"counts that overflow", split(1 << 30, 1 << 30), size + check},
        {"no blocks", split(0, 4), size + check},
        {"a turned picture of another maker", video([](SGFrameInfo& f) {
             f.rotation_angle = 90, f.company_type = 0x1234, f._3rdstream_header_length = 40;
         }),
         size + check + bytes("8B 5A 00 00  92 00 34 12 28 00 00 00")},
        {"AAC with a bit rate", audio(SG_ENCODE_AUDIO_AAC, 44100, 32000),
         bytes("8C 08 01 1A 08 02 00 00") + check},
        {"an unknown sample rate", audio(SG_ENCODE_AUDIO_AAC, 96000, 0),
         bytes("83 01 1A 00") + check},
    };
    for (const auto& c : cases) {
        Packager nav(SG_STREAM_TYPE_NAV);
        std::string frame = add(nav, c.frame);
        EXPECT_EQ(recordsOf(frame), c.records) << c.what;
        EXPECT_EQ(headOf(frame).frameLength, frame.size());
        EXPECT_EQ(headOf(frame).check, Media::Nav::headCheck(headOf(frame)));
    }
}

TEST(NavPacket, NamesTheKindOfFrame) {
    Packager nav(SG_STREAM_TYPE_NAV);
    std::string payload = "x";
    add(nav, picture(payload));
    struct {
        uint32_t subType, encode;
        uint8_t kind;
    } cases[] = {{0, 4, 0xFD}, {1, 4, 0xFC}, {2, 4, 0xFE}, {3, 4, 0}, {9, 4, 0}, {1, 3, 0xFB}};
    for (auto [subType, encode, kind] : cases) {
        SGFrameInfo frame = picture(payload, subType);
        frame.frame_encode = encode;
        EXPECT_EQ(headOf(add(nav, frame)).type, kind) << subType;
    }
    SGFrameInfo data = picture(payload);
    data.frame_type = SG_FRAME_TYPE_EXT;
    data.frame_sub_type = 11;
    FrameHead head = headOf(add(nav, data));
    EXPECT_EQ(head.type, 0xF1);
    EXPECT_EQ(head.subType, 11);
    // A P picture is not turned by itself, and has the size of the I picture before it.
    SGFrameInfo turned = picture(payload, SG_FRAME_SUB_TYPE_P);
    turned.rotation_angle = 90;
    turned.width = 8;
    EXPECT_EQ(recordsOf(add(nav, turned)).substr(0, 4), bytes("80 02 F0 87"));
    EXPECT_EQ(recordsOf(add(nav, turned)).size(), 16u);
}

TEST(NavPacket, DerivesTimesFromTheFrameRate) {
    Packager nav(SG_STREAM_TYPE_NAV);
    std::string payload = "x";
    EXPECT_EQ(headOf(add(nav, sound(payload))).timeStamp, 0);
    SGFrameInfo frame = picture(payload);
    for (uint32_t number = 1; number <= 1639; ++number) {
        FrameHead head = headOf(add(nav, frame));
        ASSERT_EQ(head.sequence, number);
        ASSERT_EQ(head.timeStamp, static_cast<uint16_t>(number * 40));
    }
    EXPECT_EQ(headOf(add(nav, sound(payload))).timeStamp, 24);
}

TEST(NavPacket, DatesFramesByItsClock) {
    Packager nav(SG_STREAM_TYPE_NAV);
    std::string payload = "x";
    SGFrameInfo frame = picture(payload);
    frame.frame_data = 0;
    frame.frame_time = 3'600'000;
    auto secondsFromNow = [&] {
        std::tm date = Media::Nav::unpackDate(headOf(add(nav, frame)).date);
        return std::difftime(mktime(&date), time(nullptr));
    };
    EXPECT_NEAR(secondsFromNow(), 0, 5);  // without a start, the frame's time says nothing
    frame.frame_time += 3'600'000;
    EXPECT_NEAR(secondsFromNow(), 0, 5);
    SG_CreateHeader(nav.handle, nullptr);
    // A camera tells how long it has been running, through the end of the count and a restart.
    const std::pair<uint32_t, int> times[] = {
        {~0u - 1'799'999, 0}, {1'800'000, 3600}, {1'900'000, 3700}, {1000, 3700}, {901'000, 4600}};
    for (const auto& [time, passed] : times) {
        frame.frame_time = time;
        EXPECT_NEAR(secondsFromNow(), passed, 5) << time;
    }
}

// Frames from before a gap may stand behind the first picture after it.
TEST(NavPacket, DatesFramesOnBothSidesOfAGap) {
    Packager nav(SG_STREAM_TYPE_NAV);
    SG_CreateHeader(nav.handle, nullptr);
    std::string payload = "x";
    const SGFrameInfo i = picture(payload), p = picture(payload, SG_FRAME_SUB_TYPE_P),
                      b = picture(payload, SG_FRAME_SUB_TYPE_B), heard = sound(payload);
    struct {
        SGFrameInfo frame;
        uint32_t time;
        int passed;
    } cases[] = {{i, 1000, 0},     {p, 61000, 60},     {b, 1040, 0},
                 {heard, 1080, 0}, {heard, 61020, 60}, {b, 1080, 0},
                 {p, 61120, 60},   {heard, 61100, 60}, {i, 91000, 90}};
    std::time_t begin = 0;
    for (auto& [frame, time, passed] : cases) {
        frame.frame_data = 0;
        frame.frame_time = time;
        const size_t before = nav.output.size();
        EXPECT_EQ(SG_InputTimedFrame(nav.handle, &frame, int64_t{time} * 90), SG_ERR_NOERR);
        std::tm date = Media::Nav::unpackDate(headOf(nav.output.substr(before)).date);
        const std::time_t seconds = timegm(&date);
        if (!begin) begin = seconds;
        EXPECT_EQ(seconds - begin, passed) << time;
    }
}

TEST(NavPacket, LeavesNoTraceOfRefusedFrames) {
    Packager nav(SG_STREAM_TYPE_NAV);
    std::string payload = "x";
    SGFrameInfo early = picture(payload, SG_FRAME_SUB_TYPE_P), strange = early, empty = early;
    strange.frame_type = 7;
    empty.frame_size = 0;
    for (const SGFrameInfo& frame : {early, strange, empty})
        EXPECT_EQ(SG_InputFrame(nav.handle, &frame), SG_ERR_PARAM_ERR);
    EXPECT_EQ(nav.pieces, 0);

    auto& writer = *static_cast<CPackage*>(nav.handle);
    const SGFrameInfo frame = picture(payload);
    Memory::CPacket packet(49), small(48);
    EXPECT_EQ(writer.InputData(&frame, small), SG_ERR_MEMORY_OUT);
    EXPECT_EQ(small.size(), 0u);
    EXPECT_EQ(nav.pieces, 0);
    EXPECT_EQ(writer.InputData(&frame, packet), SG_ERR_NOERR);
    EXPECT_EQ(packet.size(), 49u);
    EXPECT_EQ(nav.output, std::string(reinterpret_cast<char*>(packet.getBuffer()), 49));
    EXPECT_EQ(headOf(nav.output).sequence, 1u);
}

}  // namespace
}  // namespace Norvale::Avpack
