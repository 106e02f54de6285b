#include <gtest/gtest.h>

#include "media/common/Bytes.h"
#include "tests/media/avsplit/streams/ContainerFrames.h"
#include "tests/support/Bytes.h"
#include "tests/support/Ffmpeg.h"
#include "tests/support/Loopback.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/Packager.h"

namespace {

std::string textOf(const std::vector<uint8_t>& bytes) {
    return {bytes.begin(), bytes.end()};
}

// A receiver of one media stream. Every packet has a block of its own, as from a socket.
class Receiver {
  public:
    explicit Receiver(uint32_t encodeType, uint32_t discardFlag = 0, uint32_t payloadType = 96) {
        begin(encodeType, discardFlag, payloadType);
    }
    void begin(uint32_t encodeType, uint32_t discardFlag = 0, uint32_t payloadType = 96) {
        SP_RTP_PARSER_PARAM param{sizeof param, encodeType, payloadType, 8000, 2, 4, 3,
                                  discardFlag};
        EXPECT_EQ(SP_SetParam(m_parser, SP_PARAM_RTPTYPE_PARSER, &param, sizeof param), SP_SUCCESS);
    }
    ~Receiver() { SP_Destroy(m_parser); }
    Receiver(const Receiver&) = delete;

    int take(const std::string& packet) {
        std::vector<unsigned char> block(packet.begin(), packet.end());
        const int result = SP_ParseData(m_parser, block.data(), static_cast<int>(block.size()));
        takeFrames();
        return result;
    }
    void end() {
        EXPECT_EQ(SP_FlushBuffer(m_parser), SP_SUCCESS);
        takeFrames();
    }
    void goElsewhere() { SP_ClearBuffer(m_parser); }

    std::vector<OwnedFrame> frames;

  private:
    void takeFrames() {
        SP_FRAME_INFO frame;
        while (SP_GetOneFrame(m_parser, &frame) == SP_SUCCESS) frames.push_back(own(frame));
    }

    void* const m_parser = SP_CreateAvsplitEx(SP_STREAM_TYPE_RTP, 0);
};

// The packets that a call sends to a port of this machine. They must fit into the socket's buffer.
template <class Send>
std::vector<std::string> receivedFrom(Send send) {
    const Fd receiver(socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0));
    sockaddr_in address = loopback(0);
    socklen_t length = sizeof address;
    EXPECT_EQ(bind(receiver.get(), reinterpret_cast<sockaddr*>(&address), length), 0);
    getsockname(receiver.get(), reinterpret_cast<sockaddr*>(&address), &length);
    send(ntohs(address.sin_port));
    std::vector<std::string> packets;
    char block[2000];
    for (ssize_t size; (size = recv(receiver.get(), block, sizeof block, MSG_DONTWAIT)) > 0;)
        packets.emplace_back(block, static_cast<size_t>(size));
    return packets;
}

TEST(RtpStream, takesPicturesFromFfmpeg) {
    SourceStream video =
        makeVideo({.width = 176, .height = 144, .count = 15, .encoder = "-slices 3"});
    TempFolder folder;
    const std::string raw = folder.write("raw.h264", textOf(video.bytes));
    Receiver receiver(SP_ENCODE_VIDEO_NV_H264, 1);
    for (const std::string& packet : receivedFrom([&](int port) {
             runTool("ffmpeg", "-v error -framerate 25 -i " + raw +
                                   " -c copy -payload_type 96 -f rtp 'rtp://127.0.0.1:" +
                                   std::to_string(port) + "?pkt_size=1000&localrtcpport=0'");
         }))
        receiver.take(packet);
    expectPictures(receiver.frames, video, Stamp::kAny);
    for (const OwnedFrame& frame : receiver.frames)
        EXPECT_NEAR(frame.info.timeStamp, 40 * (frame.info.frameSeq - 1), 1);
}

// What our packager makes of the frames. Each packet has its length in front.
void sendPackaged(const std::vector<Norvale::Avpack::SGFrameInfo>& frames, Receiver& receiver) {
    Packager rtp(Norvale::Avpack::SG_STREAM_TYPE_RTP);
    Norvale::Avpack::SGHeaderInfo header{};
    std::string output = rtp.write(frames, &header);
    for (size_t at = 0; at < output.size();) {
        const size_t size = Norvale::Media::readBe16(reinterpret_cast<uint8_t*>(&output[at]));
        EXPECT_EQ(receiver.take(output.substr(at + 2, size)), SP_SUCCESS);
        at += 2 + size;
    }
}

TEST(RtpStream, givesBackWhatThePackagerWasGiven) {
    const SourceStream video = makeVideo({.count = 20});
    Receiver pictures(SP_ENCODE_VIDEO_HI_H264, 1, 0);
    sendPackaged(video.frames, pictures);
    expectPictures(pictures.frames, video, Stamp::kAny);

    // JPEG of every length, among them those that fill their packets to the last byte.
    for (size_t size = 2700; size < 2800; ++size) {
        std::vector<uint8_t> jpeg(size, 1);
        const std::string front = bytes("FF D8 FF E0 00 04 00 00 FF C0 00 0B 08 00 90 00 B0");
        std::copy(front.begin(), front.end(), jpeg.begin());
        auto frame = frameOf(jpeg, Norvale::Avpack::SG_FRAME_TYPE_VIDEO, 0);
        frame.frame_encode = Norvale::Avpack::SG_ENCODE_VIDEO_JPEG;
        Receiver receiver(SP_ENCODE_VIDEO_JPEG, 1, 0);
        sendPackaged({frame}, receiver);
        ASSERT_EQ(receiver.frames.size(), 1u) << size;
        EXPECT_TRUE(receiver.frames[0].stream == jpeg) << size;
        EXPECT_EQ(receiver.frames[0].info.width, 176);
        EXPECT_EQ(receiver.frames[0].info.height, 144);
    }
}

std::string packet(uint16_t sequence, uint32_t time, const std::string& payload,
                   bool isLast = true) {
    std::string head = bytes("80 60 00 00 00 00 00 00 00 00 00 01");
    auto* to = reinterpret_cast<uint8_t*>(head.data());
    if (isLast) to[1] |= 0x80;
    Norvale::Media::writeBe32(Norvale::Media::writeBe16(to + 2, sequence), time);
    return head + payload;
}

// The clock of pictures runs over twice a day.
TEST(RtpStream, countsTimesForDays) {
    constexpr uint32_t kHour = 3600;
    Receiver receiver(SP_ENCODE_VIDEO_NV_H264);
    for (uint16_t i = 0; i < 10; ++i)
        receiver.take(packet(i, i * 5 * kHour * 90000, bytes("65 88 84")));
    ASSERT_EQ(receiver.frames.size(), 10u);
    for (int i = 0; i < 10; ++i)
        EXPECT_EQ(receiver.frames[static_cast<size_t>(i)].info.timeStamp, i * 5 * 3600 * 1000);
}

TEST(RtpStream, takesSoundPacketByPacket) {
    Receiver receiver(SP_ENCODE_AUDIO_G711A);
    // The clock runs over, and comes by the number that stands for nothing elsewhere.
    const uint32_t start = -160;
    for (uint32_t i : {0, 1, 2, 60000})
        receiver.take(packet(static_cast<uint16_t>(i), start + i * 160, "sound", false));
    std::vector<int> times;
    for (const OwnedFrame& frame : receiver.frames) {
        times.push_back(frame.info.timeStamp);
        EXPECT_EQ(textOf(frame.stream), "sound");
        EXPECT_EQ(frame.info.frameType, SP_FRAME_TYPE_AUDIO);
        EXPECT_EQ(frame.info.frameEncodeType, SP_ENCODE_AUDIO_G711A);
        EXPECT_EQ(frame.info.samplesPerSec, 8000);
        EXPECT_EQ(frame.info.channels, 2);
        EXPECT_EQ(frame.info.totalChannels, 4);
        EXPECT_EQ(frame.info.curChannel, 3);
    }
    EXPECT_EQ(times, (std::vector{0, 20, 40, 1200000}));
}

TEST(RtpStream, dropsFramesWithGapsOnRequest) {
    for (uint32_t discard : {0, 1}) {
        Receiver receiver(100, discard);  // some data
        const std::pair<uint16_t, const char*> packets[] = {
            {65535, "a"}, {0, "b"}, {2, "gap"}, {3, "d"}};
        std::string all;
        for (const auto& [sequence, payload] : packets) receiver.take(packet(sequence, 0, payload));
        receiver.goElsewhere();  // which is no gap
        receiver.take(packet(100, 0, "e"));
        for (const OwnedFrame& frame : receiver.frames) all += textOf(frame.stream);
        EXPECT_EQ(all, discard ? "abde" : "abgapde");
    }
}

TEST(RtpStream, putsUnitsOfPicturesTogether) {
    const std::string sps = bytes("67 42 00 0A"), slice = bytes("65 88 84"),
                      code = bytes("00 00 00 01");
    Receiver receiver(SP_ENCODE_VIDEO_NV_H264);
    receiver.take(packet(1, 0, sps));  // no picture yet
    EXPECT_TRUE(receiver.frames.empty());
    receiver.take(packet(2, 0, bytes("7C 85 88"), false));
    receiver.take(packet(3, 0, bytes("7C 05 84"), false));
    receiver.take(packet(4, 0, bytes("7C 45 99")));
    receiver.take(
        packet(5, 0, bytes("78 00 04") + sps + bytes("00 03") + slice + bytes("00 09 41")));
    ASSERT_EQ(receiver.frames.size(), 2u);
    EXPECT_EQ(textOf(receiver.frames[0].stream), code + sps + code + slice + "\x99");
    EXPECT_EQ(textOf(receiver.frames[1].stream), code + sps + code + slice);
    EXPECT_EQ(receiver.frames[0].info.frameSubType, SP_FRAME_SUB_TYPE_VIDEO_I_FRAME);
}

TEST(RtpStream, takesRepeatedPacketsOnce) {
    for (size_t late : {0, 1, 20}) {
        Receiver receiver(100, 1);
        std::vector<std::string> packets;
        std::string expected, all;
        for (uint16_t i = 0; i < 999; ++i) {
            const std::string payload = std::to_string(i);
            expected += payload;
            packets.push_back(packet(static_cast<uint16_t>(i + 65000), 0, payload, i % 3 == 2));
            receiver.take(packets.back());
            EXPECT_EQ(receiver.take(packets[i - std::min<size_t>(i, late)]), SP_SUCCESS);
        }
        for (const OwnedFrame& frame : receiver.frames) all += textOf(frame.stream);
        EXPECT_EQ(all, expected) << late;
    }
}

TEST(RtpStream, takesAllPacketsThatNobodyCounts) {
    Receiver receiver(100);
    for (const char* payload : {"1, and so on", "2, and so on"})
        receiver.take(packet(0, 0, payload));
    EXPECT_EQ(receiver.frames.size(), 2u);
}

// As from a sender that starts over with the same numbers, or when a recording is played again.
TEST(RtpStream, takesTheSamePacketsAgainAsAnotherStream) {
    Receiver receiver(100);
    receiver.take(packet(1, 0, "first"));
    receiver.begin(100);
    receiver.take(packet(1, 0, "first"));
    EXPECT_EQ(receiver.frames.size(), 2u);
}

// The last packet of a picture may be lost, and some senders mark none.
TEST(RtpStream, endsPicturesWithTheirTime) {
    const std::string code = bytes("00 00 00 01");
    const struct {
        uint32_t encoding;
        std::string set, first, next, front;  // units, and what stands in front of them
    } cases[] = {{SP_ENCODE_VIDEO_NV_H264, bytes("67 42 00 0A"), "\x65\x88", "\x41\x9A", code},
                 {SP_ENCODE_VIDEO_MPEG4, bytes("00 00 01 20"), bytes("00 00 01 B6 10"),
                  bytes("00 00 01 B6 50"), ""}};
    for (const auto& [encoding, set, first, next, front] : cases) {
        for (uint32_t discard : {0, 1}) {
            Receiver receiver(encoding, discard);
            receiver.take(packet(1, 0, set, false));  // it waits for its picture
            receiver.take(packet(2, 3600, first + "a", false));
            receiver.take(packet(3, 3600, first + "b", false));
            receiver.take(packet(4, 7200, next + "c"));
            receiver.take(packet(5, 10800, next + "d", false));
            receiver.take(packet(7, 14400, next + "e"));
            receiver.take(packet(8, 18000, next + "f"));
            std::string pictures;
            for (const OwnedFrame& frame : receiver.frames) pictures += textOf(frame.stream) + '|';
            std::string expected =
                front + set + front + first + "a" + front + first + "b|" + front + next + "c|";
            if (!discard) expected += front + next + "d|" + front + next + "e|";
            EXPECT_EQ(pictures, expected + front + next + "f|");
        }
    }
}

// Where pictures are marked, one without a mark lacks its end.
TEST(RtpStream, endsTheLastPictureWithTheInput) {
    const std::string whole = "\x41\x9A", firstPart = bytes("5C 81 9A");
    const struct {
        bool isMarked;
        std::string last;
        size_t pictures;
    } cases[] = {{false, whole, 3}, {false, firstPart, 2}, {true, whole, 2}};
    for (const auto& [isMarked, last, pictures] : cases) {
        Receiver receiver(SP_ENCODE_VIDEO_NV_H264);
        receiver.take(packet(1, 0, "\x65\x88", isMarked));
        receiver.take(packet(2, 3600, whole, isMarked));
        receiver.take(packet(3, 7200, last, false));
        receiver.end();
        receiver.end();
        EXPECT_EQ(receiver.frames.size(), pictures);
    }
}

TEST(RtpStream, joinsPicturesWhosePacketsHaveTheirOwnTimes) {
    const struct {
        uint32_t encoding;
        std::vector<std::string> payloads;
        std::string picture;
    } cases[] = {{SP_ENCODE_VIDEO_NV_H264,
                  {bytes("7C 85 88 11"), bytes("7C 05 22"), bytes("7C 45 33"), bytes("65 44")},
                  bytes("00 00 00 01 65 88 11 22 33 00 00 00 01 65 44")},
                 {SP_ENCODE_VIDEO_MPEG4,
                  {bytes("00 00 01 B6 10"), bytes("22"), bytes("00 00 80 33")},
                  bytes("00 00 01 B6 10 22 00 00 80 33")}};
    for (const auto& [encoding, payloads, picture] : cases) {
        Receiver receiver(encoding);
        uint16_t number = 0;
        for (int i = 0; i < 2; ++i)
            for (const std::string& payload : payloads) {
                ++number;
                receiver.take(packet(number, number * 90u, payload, &payload == &payloads.back()));
            }
        ASSERT_EQ(receiver.frames.size(), 2u);
        for (const OwnedFrame& frame : receiver.frames) EXPECT_EQ(textOf(frame.stream), picture);
    }
}

TEST(RtpStream, doesNotCollectForEver) {
    Receiver receiver(100);
    const std::string part(60000, 'a');
    for (uint16_t i = 0; i < 400; ++i) receiver.take(packet(i, 0, part, false));
    receiver.take(packet(400, 0, "end"));
    ASSERT_EQ(receiver.frames.size(), 1u);
    EXPECT_LT(receiver.frames[0].stream.size(), 400 * part.size());
}

TEST(RtpStream, refusesWhatIsNoPacketOfTheStream) {
    Receiver receiver(100);
    const std::string good = packet(1, 0, "payload");
    std::string version = good, type = good, contributors = good, extension = good, padding = good;
    version[0] = 0x40;
    type[1] = 97;
    contributors[0] = '\x8F';
    extension[0] = '\x90';
    padding[0] = '\xA0';
    padding.back() = 100;
    for (const std::string& bad :
         {std::string("short"), version, type, contributors, extension, padding})
        EXPECT_EQ(receiver.take(bad), SP_ERROR_PARAMETER);
    EXPECT_TRUE(receiver.frames.empty());

    padding.back() = 3;
    receiver.take(padding);
    ASSERT_EQ(receiver.frames.size(), 1u);
    EXPECT_EQ(textOf(receiver.frames[0].stream), "payl");
    EXPECT_EQ(
        receiver.take(bytes("91") + good.substr(1, 11) + "ssrc" + bytes("BE DE 00 01") + "1234ab"),
        SP_SUCCESS);
    EXPECT_EQ(textOf(receiver.frames.at(1).stream), "ab");
}

}  // namespace
