#include "storage/protocol/transport/ProtoParser.h"

#include <gtest/gtest.h>

#include <thread>

#include "tests/storage/protocol/transport/TestPacket.h"
#include "tests/support/Bytes.h"
#include "tests/support/LogCapture.h"

using namespace Norvale::ZELK;

namespace {

constexpr uint16_t kKnown = 100, kUnknown = 101;

std::string packet(uint16_t cmd, const std::string& body, uint32_t reservedBits = 0) {
    ProtoHeader header;
    header.type = kResponse;
    header.cmd = cmd;
    header.seq = 9;
    header.bodyLength = static_cast<uint32_t>(body.size());
    header.reserved = reservedBits;
    return std::string(reinterpret_cast<char*>(&header), sizeof header) + body;
}

struct ProtoParser : testing::Test {
    ProtoParser() {
        CProtoParser::setPacketFactory(kResponse, kKnown, [] { return PacketPtr(new TestPacket); });
    }

    int feed(const std::string& data) {
        memcpy(parser.getBuffer(), data.data(), data.size());
        return parser.putDataLen(static_cast<uint32_t>(data.size()));
    }
    std::string next() {
        PacketPtr packet = parser.getPacket();
        return packet ? dynamic_cast<TestPacket&>(*packet).bytes : "none";
    }

    LogCapture log;
    CProtoParser parser;
};

}  // namespace

TEST_F(ProtoParser, CutsPacketsWhereverTheReceivesEnd) {
    const std::string first = packet(kKnown, "hello"), empty = packet(kKnown, ""),
                      last = packet(kKnown, std::string(300, 'x'), 0x3FF);
    const std::string stream = first + empty + last;
    for (size_t step : {size_t{1}, size_t{7}, size_t{16}, size_t{21}, stream.size()}) {
        int ready = 0;
        for (size_t i = 0; i < stream.size(); i += step) ready = feed(stream.substr(i, step));
        EXPECT_EQ(ready, 3) << step;
        EXPECT_EQ(next(), first);
        EXPECT_EQ(next(), empty);
        EXPECT_EQ(next(), last);
        EXPECT_EQ(next(), "none");
    }
    // A packet without a body is there with its last header byte.
    EXPECT_EQ(feed(empty.substr(0, 15)), 0);
    EXPECT_EQ(feed(empty.substr(15)), 1);
}

// Packets that take their body in place get it there, wherever the receives end.
TEST_F(ProtoParser, ReceivesBodiesInTheirPackets) {
    struct InPlace : TestPacket {
        bool append(const char* data, unsigned int len) override {
            if (bytes.empty()) {
                TestPacket::append(data, len);
                bytes.resize(16 + m_header.bodyLength);
            } else if (data != getSpace()) {
                bytes.replace(have, len, data, len);
            }
            have += len;
            return true;
        }
        char* getSpace() override { return &bytes[have]; }
        size_t have = 0;
    };
    CProtoParser::setPacketFactory(kResponse, kKnown, [] { return PacketPtr(new InPlace); });
    std::string large(300000, 0);
    for (size_t i = 0; i < large.size(); ++i) large[i] = static_cast<char>(i * 31 >> 3);
    const std::string packets[] = {packet(kKnown, large), packet(kKnown, ""), packet(kKnown, "a"),
                                   packet(kUnknown, large), packet(kKnown, large)};
    const std::string stream =
        packets[0] + packets[1] + packets[2] + packets[3] + packets[4] + packets[0].substr(0, 20);
    for (size_t step : {size_t{17}, size_t{4097}, size_t{299999}, stream.size()}) {
        parser = CProtoParser();
        for (size_t done = 0; done < stream.size();) {
            size_t left = std::min(step, stream.size() - done), count = 0;
            for (const iovec& part : parser.getSpace()) {
                const size_t size = std::min(left, part.iov_len);
                memcpy(part.iov_base, &stream[done + count], size);
                left -= size;
                count += size;
            }
            done += count;
            ASSERT_GE(parser.putDataLen(static_cast<uint32_t>(count)), 0);
        }
        for (int i : {0, 1, 2, 4}) EXPECT_TRUE(next() == packets[i]) << step << " " << i;
        EXPECT_EQ(next(), "none");
    }
}

TEST_F(ProtoParser, SkipsUnknownPackets) {
    EXPECT_EQ(feed(packet(kUnknown, "NVCSNVCSNVCSNVCSNVCS") + packet(kKnown, "a")), 1);
    EXPECT_EQ(next(), packet(kKnown, "a"));
    EXPECT_TRUE(log.has("Protocol Parser error! The class:32 or type:101, seq:9 not support!"));
}

TEST_F(ProtoParser, AWrongHeaderEndsTheParsing) {
    std::string wrongVersion = packet(kKnown, "a"), wrongMagic = wrongVersion;
    wrongVersion[0] = 2;
    wrongMagic[15] = 'X';
    for (const std::string& wrong : {wrongVersion, wrongMagic}) {
        parser = CProtoParser();
        EXPECT_EQ(feed(packet(kKnown, "a") + wrong), -1);
        EXPECT_EQ(next(), packet(kKnown, "a"));  // what came before stays
        EXPECT_EQ(feed(packet(kKnown, "b")), -1);
        EXPECT_EQ(next(), "none");
    }
    EXPECT_TRUE(log.has("Protocol Parser error! Error version or magic!"));
}

// Another client of the process may start while this connection receives.
TEST_F(ProtoParser, FactoriesMayBeAddedMeanwhile) {
    std::thread adding([] {
        for (uint16_t cmd = 1000; cmd < 2000; ++cmd)
            CProtoParser::setPacketFactory(kNotify, cmd, [] { return PacketPtr(); });
    });
    for (int i = 0; i < 1000; ++i) {
        EXPECT_EQ(feed(packet(kKnown, "a")), 1);
        EXPECT_EQ(next(), packet(kKnown, "a"));
    }
    adding.join();
}

TEST_F(ProtoParser, MarksPacketsThatCannotBeDecoded) {
    ASSERT_EQ(feed(packet(kKnown, "bad") + packet(kKnown, "good")), 2);
    EXPECT_TRUE(parser.getPacket()->isUndecodable());
    EXPECT_FALSE(parser.getPacket()->isUndecodable());
}

TEST_F(ProtoParser, BufferSizeHasLimits) {
    for (auto [wanted, got] : {std::pair{100u, 8192u}, {65536u, 65536u}, {1000000u, 163840u}}) {
        parser.setBufferSize(wanted);
        EXPECT_EQ(parser.getLength(), got);
        memset(parser.getBuffer(), 0, got);
    }
}
