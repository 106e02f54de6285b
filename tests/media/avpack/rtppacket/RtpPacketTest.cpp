#include "media/avpack/rtppacket/RtpPacket.h"

#include "media/avpack/api/TimedInput.h"
#include "media/common/Bytes.h"
#include "tests/support/Bytes.h"
#include "tests/support/media/Packager.h"
#include "tests/support/media/SourceStream.h"

namespace Norvale::Avpack {
namespace {

using namespace Media;

// One packet of the output, as a receiver sees it.
struct Packet {
    std::string custom;
    uint8_t first;  // version and flags
    bool marker;
    int payloadType;
    uint16_t sequence;
    uint32_t timestamp;
    uint32_t ssrc;
    std::string extension;  // with its own head
    std::string payload;
};

std::vector<Packet> packetsOf(const std::string& output, size_t customSize = 0) {
    std::vector<Packet> packets;
    for (size_t at = 0; at < output.size();) {
        Packet& packet = packets.emplace_back();
        packet.custom = output.substr(at, customSize);
        at += customSize;
        const std::string rtp =
            output.substr(at + 2, readBe16(reinterpret_cast<const uint8_t*>(&output[at])));
        at += 2 + rtp.size();
        const auto* bytes = reinterpret_cast<const uint8_t*>(rtp.data());
        packet.first = bytes[0];
        packet.marker = bytes[1] >> 7;
        packet.payloadType = bytes[1] & 0x7F;
        packet.sequence = readBe16(bytes + 2);
        packet.timestamp = readBe32(bytes + 4);
        packet.ssrc = readBe32(bytes + 8);
        const size_t extension = bytes[0] & 0x10 ? 4 + 4u * readBe16(bytes + 14) : 0;
        packet.extension = rtp.substr(12, extension);
        packet.payload = rtp.substr(12 + extension);
    }
    return packets;
}

class Rtp : public Packager {
  public:
    Rtp() : Packager(SG_STREAM_TYPE_RTP) {}

    std::vector<Packet> add(const std::string& payload, uint32_t type = SG_FRAME_TYPE_AUDIO,
                            uint32_t encode = SG_ENCODE_VIDEO_HI_H264, uint32_t time = 0,
                            int result = 0) {
        std::string bytes = payload;
        SGFrameInfo frame{};
        frame.struct_size = sizeof frame;
        frame.frame_pointer = reinterpret_cast<uint8_t*>(bytes.data());
        frame.frame_size = static_cast<uint32_t>(bytes.size());
        frame.frame_type = type;
        frame.frame_encode = encode;
        frame.frame_time = time;
        const size_t before = output.size();
        EXPECT_EQ(SG_InputFrame(handle, &frame), result);
        SGRtpPackageParam params = get();
        return packetsOf(output.substr(before), params.custom_data_length);
    }
    std::vector<Packet> addVideo(const std::string& stream) {
        return add(stream, SG_FRAME_TYPE_VIDEO);
    }
    SGRtpPackageParam get() {
        SGRtpPackageParam params;
        unsigned size = sizeof params;
        EXPECT_EQ(SG_GetParam(handle, 0, &params, &size), 0);
        return params;
    }
    template <class Change>
    void change(Change change) {
        SGRtpPackageParam params = get();
        ++params.sequence_number;  // got of the last packet, set for the next one
        change(params);
        EXPECT_EQ(SG_SetParam(handle, 0, &params, sizeof params), 0);
    }
};

std::vector<size_t> sizesOf(const std::vector<Packet>& packets) {
    std::vector<size_t> sizes;
    for (const Packet& packet : packets) sizes.push_back(packet.payload.size());
    return sizes;
}

TEST(RtpPacket, CutsFramesIntoPieces) {
    Rtp rtp;
    const std::string frame(3000, 'x');
    std::vector<Packet> packets = rtp.add(frame);
    EXPECT_EQ(sizesOf(packets), (std::vector<size_t>{986, 986, 986, 42}));
    EXPECT_EQ(rtp.pieces, 4);
    std::string joined;
    for (size_t i = 0; i < packets.size(); ++i) {
        EXPECT_EQ(packets[i].first, 0x80);
        EXPECT_EQ(packets[i].sequence, i + 1);
        EXPECT_EQ(packets[i].marker, i == 3);
        joined += packets[i].payload;
    }
    EXPECT_EQ(joined, frame);
    // What fills its packet leaves the end to an empty one.
    EXPECT_EQ(sizesOf(rtp.add(std::string(986, 'x'))), (std::vector<size_t>{986, 0}));
    EXPECT_EQ(sizesOf(rtp.add(std::string(985, 'x'))), (std::vector<size_t>{985}));

    rtp.change([](SGRtpPackageParam& p) { p.rtp_output_all_flag = 1; });
    int pieces = rtp.pieces;
    EXPECT_EQ(rtp.add(frame).size(), 4u);
    EXPECT_EQ(rtp.pieces, pieces + 1);
}

// Puts the units of a stream together again, as RFC 6184 says.
std::string joinUnits(const std::vector<Packet>& packets) {
    std::string stream;
    for (const Packet& packet : packets) {
        const std::string& p = packet.payload;
        EXPECT_FALSE(p.empty());
        if ((p[0] & 0x1F) != 28) {
            stream += bytes("00 00 00 01") + p;
            EXPECT_EQ(packet.marker, (p[0] & 0x1F) != 6) << "a message ends no picture";
            continue;
        }
        EXPECT_NE(p[1] & 0xC0, 0xC0) << "a piece that is both the first and the last";
        if (p[1] & 0x80) stream += bytes("00 00 00 01") + char((p[0] & 0xE0) | (p[1] & 0x1F));
        stream += p.substr(2);
        EXPECT_EQ(packet.marker, (p[1] & 0x40) != 0);
    }
    return stream;
}

TEST(RtpPacket, CutsLongUnitsSoThatReceiversCanJoinThem) {
    const std::string code = bytes("00 00 00 01");
    for (size_t extension : {0, 1, 5, 12}) {
        std::string data(extension, 'e');
        Rtp rtp;
        rtp.change([&](SGRtpPackageParam& p) {
            p.extension_data = reinterpret_cast<uint8_t*>(data.data());
            p.extension_data_length = static_cast<uint32_t>(extension);
            p.custom_data = reinterpret_cast<uint8_t*>(data.data());
            p.custom_data_length = static_cast<uint32_t>(extension);
        });
        for (size_t size : {1, 900, 950, 965, 970, 980, 985, 986, 987, 988, 1970, 5000, 6 << 20}) {
            std::string stream = code + bytes("67 01 02 03") + code + bytes("68 09") + code +
                                 bytes("65") + std::string(size, 'x');
            std::vector<Packet> packets = rtp.addVideo(stream);
            EXPECT_EQ(joinUnits(packets), stream) << size;
            EXPECT_EQ(packets[0].payload.size(), 4u);
        }
    }
    Rtp rtp;
    EXPECT_EQ(rtp.addVideo("no start code at all")[0].payload, "no start code at all");
    // A B picture is cut like any other.
    SourceStream video = makeVideo({.count = 10, .bFrames = 2});
    for (SGFrameInfo& frame : video.frames) {
        const size_t before = rtp.output.size();
        EXPECT_EQ(SG_InputFrame(rtp.handle, &frame), 0);
        const std::string joined = joinUnits(packetsOf(rtp.output.substr(before)));
        EXPECT_GE(joined.size(), frame.frame_size);
    }
}

TEST(RtpPacket, PutsUserDataAroundTheHeader) {
    Rtp rtp;
    std::string custom = "head", extension = "123456";
    rtp.change([&](SGRtpPackageParam& p) {
        p.max_packet_length = 100;
        p.sequence_number = 0;
        p.timestamp = 7;
        p.ssrc = 0x01020304;
        p.payload_type = 96;
        p.extension_data = reinterpret_cast<uint8_t*>(extension.data());
        p.extension_data_length = 6;
        p.custom_data = reinterpret_cast<uint8_t*>(custom.data());
        p.custom_data_length = 4;
    });
    std::vector<Packet> packets = rtp.add(std::string(150, 'x'));
    // The user's bytes take room from the second packet on.
    EXPECT_EQ(sizesOf(packets), (std::vector<size_t>{74, 70, 6}));
    EXPECT_EQ(packets[0].custom, "head");
    EXPECT_EQ(packets[0].first, 0x90);
    EXPECT_EQ(packets[0].extension, bytes("00 00 00 02 '123456' 00 00"));
    EXPECT_EQ(packets[0].sequence, 0);
    EXPECT_EQ(packets[0].timestamp, 7u);
    EXPECT_EQ(packets[0].ssrc, 0x01020304u);
    EXPECT_EQ(packets[0].payloadType, 96);

    rtp.change([](SGRtpPackageParam& p) { EXPECT_EQ(p.custom_data_length, 4u); });  // and back
    EXPECT_EQ(rtp.add("x")[0].custom, "head");
    EXPECT_EQ(rtp.get().sequence_number, 3u);

    SGRtpPackageParam params = rtp.get();
    std::string tooLong(128, 'c');
    params.custom_data = reinterpret_cast<uint8_t*>(tooLong.data());
    params.custom_data_length = 128;
    params.ssrc = 5;
    EXPECT_EQ(SG_SetParam(rtp.handle, 0, &params, sizeof params), SG_ERR_PARAM_ERR);
    EXPECT_EQ(rtp.get().ssrc, 0x01020304u);
    unsigned size = 63;
    EXPECT_EQ(SG_GetParam(rtp.handle, 0, &params, &size), SG_ERR_PARAM_ERR);
    EXPECT_EQ(SG_SetParam(rtp.handle, 0, &params, 63), SG_ERR_PARAM_ERR);
    rtp.change([](SGRtpPackageParam& p) { p.custom_data = p.extension_data = nullptr; });
    EXPECT_EQ(rtp.add("x")[0].first, 0x80);
}

TEST(RtpPacket, StampsAFrameWithTheTimeBeforeIt) {
    Rtp rtp;
    rtp.change([](SGRtpPackageParam& p) { p.timestamp = 1000, p.audio_sample = 8000; });
    struct {
        uint32_t type, time, stamp;
    } frames[] = {
        {SG_FRAME_TYPE_VIDEO, 65530, 1000},       {SG_FRAME_TYPE_VIDEO, 65536 + 10, 1000},
        {SG_FRAME_TYPE_AUDIO, 65536 + 30, 1128},  {SG_FRAME_TYPE_EXT, 65536 + 30, 2440},
        {SG_FRAME_TYPE_VIDEO, 65536 + 130, 4240}, {SG_FRAME_TYPE_VIDEO, 65536 + 130, 13240},
        {SG_FRAME_TYPE_AUDIO, 65536 + 60, 1128},  {SG_FRAME_TYPE_AUDIO, 65536 + 90, 1368},
    };
    for (const auto& f : frames)
        EXPECT_EQ(rtp.add("x", f.type, SG_ENCODE_VIDEO_JPEG, f.time)[0].timestamp, f.stamp);
    // Time goes by with a picture that can't be sent, too.
    EXPECT_TRUE(rtp.add("x", 1, SG_ENCODE_VIDEO_SVAC, 65536 + 140, SG_ERR_PARAM_ERR).empty());
    EXPECT_EQ(rtp.add("x", 3, 0, 65536 + 140)[0].timestamp, 14140u);
}

TEST(RtpPacket, CountsTimeToTheEndOfLongStreams) {
    const struct {
        const char* what;
        uint32_t type, begin;
        std::vector<uint32_t> times;  // of each frame, in ms
        uint32_t stamp;               // of the frame behind them
    } cases[] = {
        {"B pictures", SG_FRAME_TYPE_VIDEO, 0, {65500, 84, 65520, 4, 44, 204, 124}, 14400},
        {"a long gap", SG_FRAME_TYPE_VIDEO, 0, {65536, 65536 + 65000}, 65000 * 90},
        {"a stamp of 0 on the way", SG_FRAME_TYPE_VIDEO, 0u - 3600, {40, 80, 120}, 3600},
        {"a time of 0 on the way", SG_FRAME_TYPE_VIDEO, 0, {65456, 65496, 0, 40}, 120 * 90},
        {"samples that are no whole milliseconds", SG_FRAME_TYPE_AUDIO, 0, {1, 24, 47, 70}, 3042},
    };
    for (const auto& c : cases) {
        Rtp rtp;
        rtp.change([&](SGRtpPackageParam& p) { p.timestamp = c.begin, p.audio_sample = 44100; });
        for (const uint32_t time : c.times) rtp.add("x", c.type, SG_ENCODE_VIDEO_JPEG, time);
        EXPECT_EQ(rtp.add("x", c.type, SG_ENCODE_VIDEO_JPEG, 1)[0].timestamp, c.stamp) << c.what;
    }
}

TEST(RtpPacket, CarriesTheTimesOfTheSource) {
    Rtp rtp;
    rtp.change([](SGRtpPackageParam& p) { p.timestamp = 1000, p.audio_sample = 8000; });
    const struct {
        uint32_t type;
        int64_t time, delay;
        uint32_t stamp;
    } frames[] = {{SG_FRAME_TYPE_VIDEO, 90000, 3600, 1000},
                  {SG_FRAME_TYPE_VIDEO, 93600, 10800, 11800},
                  {SG_FRAME_TYPE_AUDIO, 93600, 0, 1000},
                  {SG_FRAME_TYPE_VIDEO, 97200, 0, 4600},
                  {SG_FRAME_TYPE_AUDIO, 102600, 0, 1800}};
    const std::vector<uint8_t> bytes(1);
    for (const auto& f : frames) {
        const size_t before = rtp.output.size();
        const SGFrameInfo frame = frameOf(bytes, f.type, 0);
        EXPECT_EQ(SG_InputTimedFrame(rtp.handle, &frame, f.time, f.delay), 0);
        EXPECT_EQ(packetsOf(rtp.output.substr(before))[0].timestamp, f.stamp);
    }
}

TEST(RtpPacket, MarksTheEndOfAPicture) {
    // A delimiter, parameter sets, a message, three slices of which the second one is long, filler
    // data, and a start code with nothing behind it.
    const std::string code = bytes("00 00 01");
    const std::string picture = code + "\x09 begin" + code + "\x67 set" + code + "\x68 set" + code +
                                "\x06 message" + code + "\x65 slice" + code + "\x65" +
                                std::string(1500, 'x') + code + "\x65 slice" + code +
                                "\x0C filler" + code;
    std::string marks;
    for (const Packet& packet : Rtp().addVideo(picture)) marks += packet.marker ? 'M' : '-';
    EXPECT_EQ(marks, "-MM-----M");
}

TEST(RtpPacket, RefusesWhatNoPacketHolds) {
    Rtp rtp;
    EXPECT_EQ(SG_CreateHeader(rtp.handle, nullptr), SG_ERR_PARAM_ERR);
    EXPECT_TRUE(rtp.add(std::string((20 << 20) + 1, 'x'), 2, 0, 0, SG_ERR_MEMORY_OUT).empty());
    for (uint32_t size : {1u, 14u}) {
        rtp.change([=](SGRtpPackageParam& p) { p.max_packet_length = size; });
        EXPECT_TRUE(rtp.add("xyz", 2, 0, 0, SG_ERR_MEMORY_OUT).empty());
        EXPECT_TRUE(rtp.add("xyz", 1, 2, 0, SG_ERR_MEMORY_OUT).empty());
    }
    rtp.change([](SGRtpPackageParam& p) { p.max_packet_length = 100'000; });
    std::vector<Packet> packets = rtp.add(std::string(70'000, 'x'));
    EXPECT_EQ(sizesOf(packets), (std::vector<size_t>{65523, 4477}));
    EXPECT_EQ(packets[0].sequence, 1);

    auto& writer = *static_cast<CPackage*>(rtp.handle);
    uint8_t payload[100] = {};
    SGFrameInfo frame{};
    frame.frame_pointer = payload;
    frame.frame_size = sizeof payload;
    frame.frame_type = SG_FRAME_TYPE_AUDIO;
    Memory::CPacket small(113), packet(114);
    EXPECT_EQ(writer.InputData(&frame, small), SG_ERR_MEMORY_OUT);
    EXPECT_EQ(small.size(), 0u);
    EXPECT_EQ(writer.InputData(&frame, packet), SG_ERR_NOERR);
    EXPECT_EQ(packet.size(), 114u);
}

}  // namespace
}  // namespace Norvale::Avpack
