#include "cfgclient/backend/zunp/ZunpFrame.h"

#include <gtest/gtest.h>

#include <functional>
#include <random>
#include <string>

#include "cfgclient/backend/zunp/ZunpFrameReader.h"
#include "cfgclient/backend/zunp/ZunpFrameWriter.h"

using namespace opt_net;

namespace {

ZunpFrameHeader headerOf(std::string_view frame) {
    ZunpFrameHeader header;
    memcpy(&header, frame.data(), sizeof header);
    UnmaskFrameHeader(header);
    return header;
}

std::string request(int command, std::string_view payload = {}) {
    auto part = ZunpFixedPart::request(command);
    if (!payload.empty()) part.putFileSize(kPushSizeOffset, payload.size());
    return std::string(part.data(), static_cast<size_t>(part.size())).append(payload);
}

std::string noise(size_t size) {
    std::mt19937 random(7);
    std::string bytes(size, '\0');
    for (char& c : bytes) c = static_cast<char>(random());
    return bytes;
}

int feed(ZunpFrameReader& reader, std::string_view bytes, int* consumed = nullptr) {
    int ignored;
    return reader.FeedBytes(bytes.data(), static_cast<int>(bytes.size()),
                            consumed ? consumed : &ignored);
}

TEST(ZunpFrame, CarriesAMessageInPieces) {
    ZunpFrameWriter writer;
    ZunpFrameReader reader;
    const std::string payload = noise(40000);
    const std::string message = request(ZUNP_CMD_SEND_FILE, payload);
    const std::string before = message;

    struct {
        size_t begin, length;
        uint32_t flags;
        int result;
    } pieces[] = {{0, 1080, 0x11, ZUNP_PARSE_BODY_PART},
                  {1080, 32768, 0x10, ZUNP_PARSE_BODY_PART},
                  {33848, 7232, 0x12, ZUNP_PARSE_COMPLETE}};
    for (uint32_t sequence : {0u, 1u}) {
        for (const auto& piece : pieces) {
            ASSERT_EQ(writer.WriteChunk(message.data() + piece.begin, piece.length), 0);
            ZunpFrameHeader header = headerOf(writer.frame());
            EXPECT_EQ(header.flags, piece.flags);
            EXPECT_EQ(header.raw, piece.length);
            EXPECT_EQ(header.padded, (header.compressed + 64) / 64 * 64);
            EXPECT_EQ(writer.frame().size(), sizeof header + header.padded);
            EXPECT_EQ(feed(reader, writer.frame()), piece.result);
        }
        EXPECT_EQ(reader.MessageHeader()->sequence, sequence);
        EXPECT_EQ(message, before) << "the sequence is stamped into a copy";
        reader.ConsumeMessage(1080);
        EXPECT_EQ(std::string_view(reader.messageData(), reader.messageSize()), payload);
    }
}

TEST(ZunpFrame, IsPutTogetherFromSingleBytes) {
    ZunpFrameWriter writer;
    ZunpFrameReader reader;
    const std::string message = request(3);
    ASSERT_EQ(writer.WriteChunk(message.data(), message.size()), 0);
    std::string frame(writer.frame());
    for (char& byte : frame) {
        bool last = &byte == &frame.back();
        EXPECT_EQ(feed(reader, {&byte, 1}), last ? ZUNP_PARSE_COMPLETE : ZUNP_PARSE_NEED_MORE);
    }
    EXPECT_EQ(reader.MessageHeader()->command, 3u);
}

TEST(ZunpFrame, ReaderStopsBehindEachMessage) {
    ZunpFrameWriter writer;
    ZunpFrameReader reader;
    std::string input;
    size_t first = 0;
    for (int command : {2, 8}) {
        const std::string message = request(command);
        ASSERT_EQ(writer.WriteChunk(message.data(), message.size()), 0);
        input += writer.frame();
        if (!first) first = input.size();
    }
    int consumed = 0;
    EXPECT_EQ(feed(reader, input, &consumed), ZUNP_PARSE_COMPLETE);
    EXPECT_EQ(static_cast<size_t>(consumed), first);
    EXPECT_EQ(reader.MessageHeader()->command, 2u);
    EXPECT_EQ(feed(reader, std::string_view(input).substr(first), &consumed), ZUNP_PARSE_COMPLETE);
    EXPECT_EQ(reader.MessageHeader()->command, 8u);
    EXPECT_EQ(feed(reader, {}, &consumed), ZUNP_PARSE_ERROR);
}

TEST(ZunpFrame, ReaderRefusesBrokenFrames) {
    using Break = std::function<void(ZunpFrameHeader&)>;
    struct {
        const char* what;
        Break breakIt;
        int result;
    } cases[] = {
        {"nothing wrong", [](auto&) {}, ZUNP_PARSE_COMPLETE},
        {"padded below compressed", [](auto& h) { h.padded = h.compressed - 1; }, ZUNP_PARSE_ERROR},
        {"not compressed", [](auto& h) { h.flags &= ~ZUNP_FRAME_ZLIB; }, ZUNP_PARSE_ERROR},
        {"cut stream", [](auto& h) { h.compressed -= 10; }, ZUNP_PARSE_ERROR},
        {"more bytes than announced", [](auto& h) { h.raw -= 1; }, ZUNP_PARSE_ERROR},
        {"fewer bytes than announced", [](auto& h) { h.raw += 1; }, ZUNP_PARSE_ERROR},
        {"17 MiB behind the header", [](auto& h) { h.padded = 17 << 20; }, ZUNP_PARSE_ERROR},
        {"4 GiB announced", [](auto& h) { h.raw = UINT32_MAX; }, ZUNP_PARSE_ERROR},
    };
    const std::string message = request(ZUNP_CMD_GET_FILE);
    for (const auto& c : cases) {
        ZunpFrameWriter writer;
        ASSERT_EQ(writer.WriteChunk(message.data(), message.size()), 0);
        std::string frame(writer.frame());
        ZunpFrameHeader header = headerOf(frame);
        c.breakIt(header);
        MaskFrameHeader(header);
        memcpy(frame.data(), &header, sizeof header);
        ZunpFrameReader reader;
        EXPECT_EQ(feed(reader, frame), c.result) << c.what;
    }

    std::string wrongMagic = message;
    wrongMagic[8] = 'z';
    ZunpFrameWriter writer;
    ZunpFrameReader reader;
    ASSERT_EQ(writer.WriteChunk(wrongMagic.data(), wrongMagic.size()), 0);
    EXPECT_EQ(feed(reader, writer.frame()), ZUNP_PARSE_ERROR);
}

TEST(ZunpFrame, ReaderUnpacksNoMoreThan16MiB) {
    constexpr size_t kLimit = 16 << 20;
    for (size_t size : {kLimit, kLimit + 1}) {
        const std::string message =
            request(ZUNP_CMD_SEND_FILE, std::string(size - 1080, '\0'));  // packed to 16 KiB
        ZunpFrameWriter writer;
        ZunpFrameReader reader;
        ASSERT_EQ(writer.WriteChunk(message.data(), message.size()), 0);
        EXPECT_EQ(feed(reader, writer.frame()),
                  size == kLimit ? ZUNP_PARSE_COMPLETE : ZUNP_PARSE_ERROR);
    }
}

TEST(ZunpFrame, WriterKeepsToTheAnnouncedLength) {
    ZunpFrameWriter writer;
    const std::string message = request(ZUNP_CMD_SEND_FILE, "0123456789");
    const std::string unknown = request(3).replace(24, 8, 8, '\xff');
    EXPECT_EQ(writer.WriteChunk(message.data(), 47), -1) << "no whole header";
    EXPECT_EQ(writer.WriteChunk(message.data(), message.size() + 1), -1) << "beyond the total";
    EXPECT_EQ(writer.WriteChunk(unknown.data(), unknown.size()), -1) << "length of no command";
    EXPECT_EQ(writer.WriteChunk(message.data(), 1085), 0);
    EXPECT_EQ(writer.WriteChunk(message.data(), 6), -1) << "beyond the rest";
    EXPECT_EQ(writer.WriteChunk(message.data() + 1085, 5), 0);
    EXPECT_EQ(headerOf(writer.frame()).flags, 0x12u);
}

TEST(ZunpMessage, KnowsTheLengthsOfItsCommands) {
    EXPECT_EQ(RequestLength(0), -1);
    EXPECT_EQ(RequestLength(11), 2096);
    EXPECT_EQ(ReplyLength(3), 1224);
    EXPECT_EQ(ReplyLength(16), -1);
    ZunpMsgHeader header;
    BuildRequestHeader(header, 16);
    EXPECT_EQ(header.total, UINT64_MAX);
}

}  // namespace
