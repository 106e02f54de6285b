#include "media/common/TsMuxer.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "tests/support/Bytes.h"

namespace {

using namespace Norvale::Media;

// The packets of one call, each a text of 188 bytes.
class Muxer {
  public:
    explicit Muxer(const TsStyle& style) : m_muxer(style) {}

    std::vector<std::string> video(size_t size, bool isKey = false, uint32_t rate = 25,
                                   TsVideo codec = TsVideo::Mpeg4) {
        return cut(m_muxer.Video2Ts(m_out, frame(size), codec, isKey, rate));
    }
    std::vector<std::string> audio(size_t size, int64_t time = 0) {
        return cut(m_muxer.Audio2Ts(m_out, frame(size), time));
    }
    void setRoom(size_t size) { m_out.resize(size); }
    int64_t time() const { return m_muxer.time(); }

  private:
    std::span<const uint8_t> frame(size_t size) {
        m_frame.assign(size, 0xAB);
        return m_frame;
    }
    std::vector<std::string> cut(size_t written) const {
        EXPECT_EQ(written % 188, 0u);
        std::vector<std::string> packets;
        for (size_t at = 0; at < written; at += 188)
            packets.emplace_back(reinterpret_cast<const char*>(&m_out[at]), 188);
        return packets;
    }

    TsMuxer m_muxer;
    std::vector<uint8_t> m_out = std::vector<uint8_t>(1 << 20);
    std::vector<uint8_t> m_frame;
};

std::string filled(const std::string& front, const std::string& back = "") {
    return front + std::string(188 - front.size() - back.size(), '\xFF') + back;
}

TEST(TsMuxer, WritesTablesAndFrameByteByByte) {
    Muxer muxer(kTsConverter);
    std::vector<std::string> packets = muxer.video(100, true);
    ASSERT_EQ(packets.size(), 3u);
    EXPECT_EQ(packets[0], filled(bytes("47 40 00 10 00  00 B0 0D 00 01 C1 00 00  00 01 E0 10"
                                       "76 F1 44 D1")));
    EXPECT_EQ(packets[1].substr(0, 27), bytes("47 40 10 10 00  02 B0 17 00 01 C1 00 00  E0 12 F0 00"
                                              "10 E0 12 F0 00  04 E0 13 F0 00"));
    EXPECT_EQ(packets[1].substr(31), std::string(157, '\xFF'));
    // 3600 ticks: PCR, PTS and DTS. 19 bytes of PES head and 100 of payload at the end.
    EXPECT_EQ(packets[2],
              filled(bytes("47 40 12 30  40 10 00 00 07 08 7E 00"),
                     bytes("00 00 01 E0 00 71 80 C0 0A  31 00 01 1C 21  11 00 01 1C 21") +
                         std::string(100, '\xAB')));
}

TEST(TsMuxer, FillsWholePackets) {
    struct {
        size_t size;  // of the frame; the PES head adds 14 bytes
        std::vector<uint8_t> adaptation;
    } cases[] = {{100, {69}}, {162, {7}}, {163, {7, 182}}, {344, {7, 1}}, {345, {7, 1, 182}}};
    for (const auto& c : cases) {
        Muxer muxer(kTsConverter);
        muxer.audio(1);  // the tables
        std::vector<uint8_t> adaptation;
        for (const std::string& packet : muxer.audio(c.size))
            adaptation.push_back(static_cast<uint8_t>(packet[4]));
        EXPECT_EQ(adaptation, c.adaptation) << c.size;
    }
}

TEST(TsMuxer, DelimitsH264AndLeavesLongFramesUnbounded) {
    Muxer muxer(kTsPackager);
    const std::string delimiter = bytes("00 00 00 01 09 F0 AB");
    EXPECT_EQ(muxer.video(50, true, 25, TsVideo::H264)[2].find(delimiter), 188 - 56u);
    struct {
        size_t size;
        const char* length;
    } cases[] = {{65487, "FF E2"}, {65488, "00 00"}};  // 13 and the delimiter's 6 are added
    for (const auto& c : cases) {
        std::string first = muxer.video(c.size, true, 25, TsVideo::H264)[0];
        EXPECT_EQ(first.substr(16, 2), bytes(c.length));
    }
}

TEST(TsMuxer, RepeatsTablesAsItsUserWants) {
    for (const TsStyle& style : {kTsConverter, kTsPackager}) {
        Muxer muxer(style);
        std::string tables;
        for (int i = 0; i < 12; ++i) tables += muxer.video(50, i == 5).size() == 3 ? 'T' : '-';
        EXPECT_EQ(tables, style.tablesBeforeKeyFrames ? "T----T----T-" : "T---------T-");
        // The video's counter runs on, whatever other packets there are.
        EXPECT_EQ(muxer.audio(10).size(), 3u);
        for (int i = 12; i < 18; ++i) EXPECT_EQ(muxer.video(50)[0][3], 0x30 | i % 16);
    }
}

TEST(TsMuxer, RegistersH265) {
    Muxer muxer(kTsConverter);
    const std::string stream = bytes("06 E0 12 F0 06  05 04 'HEVC'  04 E0 13 F0 00");
    EXPECT_EQ(muxer.video(10, true, 25, TsVideo::H265)[1].substr(17, 16), stream);
    EXPECT_EQ(muxer.audio(10)[1].substr(17, 16), stream) << "sound brings the same map";
}

TEST(TsMuxer, KeepsTheClock) {
    Muxer muxer(kTsPackager);
    muxer.video(10, true, 0);
    EXPECT_EQ(muxer.time(), 3600);
    muxer.video(10, true, 30);
    EXPECT_EQ(muxer.time(), 3600 + 3000);
    muxer.video(10, true, 0);
    EXPECT_EQ(muxer.time(), 3600 + 2 * 3000);

    // The last one of its 33 bits; the clock runs for more than a day.
    for (const TsStyle& style : {kTsConverter, kTsPackager}) {
        std::string packet = Muxer(style).audio(10, int64_t{1} << 32)[2];
        EXPECT_EQ(packet[6], '\x80');
        EXPECT_EQ(packet.substr(188 - 15, 1), bytes("29"));
    }
}

TEST(TsMuxer, RefusesWhatDoesNotFit) {
    Muxer muxer(kTsPackager);
    muxer.setRoom(3 * 188 - 1);
    EXPECT_TRUE(muxer.video(100, true).empty());
    EXPECT_EQ(muxer.time(), 0);
    muxer.setRoom(3 * 188);
    EXPECT_TRUE(muxer.video(158, true).empty());  // one byte more than a packet holds
    EXPECT_TRUE(muxer.video(0, true).empty());
    std::vector<std::string> packets = muxer.video(157, true);
    ASSERT_EQ(packets.size(), 3u);
    EXPECT_EQ(packets[2][3], 0x30);
}

}  // namespace
