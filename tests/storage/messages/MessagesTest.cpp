#include <gtest/gtest.h>

#include <random>
#include <set>

#include "storage/messages/Fc2csListFileRangeMessage.h"
#include "storage/messages/Fc2csOpenFileMessage.h"
#include "storage/messages/Fc2lsGetRegionsMessage.h"
#include "storage/messages/Oc2dnReadBlockMessage.h"
#include "storage/messages/Oc2dnWriteBlockMessage.h"
#include "storage/messages/Oc2mdsCreateObjectBucketMessage.h"
#include "storage/messages/Oc2mdsGetObjectLocationsMessage.h"
#include "tests/storage/messages/MessageForms.h"
#include "tests/support/Bytes.h"
#include "tests/support/LogCapture.h"

using namespace Norvale::ZELK;

namespace {

std::string data(CPacketBase& packet) {
    const char* start = packet.getData();
    return start ? std::string(start, packet.getDataLen()) : "null";
}

std::string packet(const CPacketBase& like, const std::string& body) {
    ProtoHeader header;
    header.type = like.getPktType();
    header.cmd = like.getPktCmd();
    header.seq = 7;
    header.bodyLength = static_cast<uint32_t>(body.size());
    return std::string(reinterpret_cast<char*>(&header), sizeof header) + body;
}

// Feeds the header, then the body in ever longer pieces; the last piece's result.
bool feed(CPacketBase& message, const std::string& packet) {
    bool result = message.append(packet.data(), 16);
    for (size_t at = 16, size = 1; at < packet.size(); at += size++)
        result = message.append(packet.data() + at,
                                static_cast<unsigned>(std::min(size, packet.size() - at)));
    return result;
}

// The debug text, with "|" before each log entry.
std::string printed(const CPacketBase& message) {
    LogCapture log(Norvale::Infra::logLevelDebug);
    message.printPacket();
    std::string text = log.take();
    for (size_t at; (at = text.find("debug ")) != text.npos;) text.replace(at, 6, "|");
    Norvale::Infra::logDebug("\n");  // some texts leave their line open
    return text;
}

std::string firstLine(const std::string& name, const CPacketBase& message, size_t bodyLength) {
    static const std::set<std::string> kWithoutComma = {
        "COc2mdsGetObjectCollectionInfoMessage", "COc2mdsGetSupportECMessage",
        "CResOc2mdsGetSupportECMessage",         "COc2mdsRequestLoginMessage",
        "CResOc2mdsRequestLoginMessage",         "CFc2csLoginCatalogServiceMessage",
        "CResFc2csLoginCatalogServiceMessage"};
    const bool oneLine = message.getPktCmd() >= 21020;
    return std::string(oneLine ? "|#0, " : "|") + name +
           ": type:" + std::to_string(message.getPktType()) +
           (kWithoutComma.contains(name) ? " cmd:" : ", cmd:") +
           std::to_string(message.getPktCmd()) + " seq:" + std::to_string(message.getSequence()) +
           " bodyLength:" + std::to_string(bodyLength) + (oneLine ? " " : "\n");
}

}  // namespace

TEST(Messages, EveryClassTravelsAndPrints) {
    EXPECT_EQ(messageForms().size(), 84u);
    for (const MessageForm& form : messageForms()) {
        SCOPED_TRACE(form.name);
        PacketPtr sent = form.filled(), received = form.create();
        const uint8_t type = form.name.starts_with("CRes")    ? kResponse
                             : form.name.ends_with("Message") ? kRequest
                                                              : kNotify;
        EXPECT_EQ(sent->getPktType(), type);
        EXPECT_EQ(sent->getPktCmd(), form.cmd);
        EXPECT_EQ(received->getSequence(), 1u);
        EXPECT_EQ(sent->getDataLen(), 0u);

        const std::string expected = packet(*sent, form.body);
        ASSERT_EQ(data(*sent), expected);
        EXPECT_EQ(data(*sent), expected);  // the same again

        EXPECT_TRUE(feed(*received, expected));
        EXPECT_FALSE(received->append("x", 1));  // complete
        const std::string text = firstLine(form.name, *sent, form.body.size()) + form.log;
        EXPECT_EQ(printed(*sent), text);
        EXPECT_EQ(printed(*received), text);
        EXPECT_EQ(data(*received), expected);
    }
}

TEST(Messages, HeaderNamesABodyLengthBeforeTheFirstSerialisation) {
    // Of an empty message, but for these.
    const std::map<std::string, unsigned> others = {{"CFc2csLoginCatalogServiceMessage", 4},
                                                    {"CFc2csListFilePrefixMessage", 0},
                                                    {"CFc2csSetBucketCapacityMessage", 0},
                                                    {"CResFc2csSetBucketCapacityMessage", 0},
                                                    {"CFc2csSetBucketPrivilegeMessage", 0},
                                                    {"CResFc2csSetBucketPrivilegeMessage", 0},
                                                    {"CFc2csGetBucketInfoMessage", 0},
                                                    {"CResFc2csGetBucketInfoMessage", 0},
                                                    {"CResOc2mdsGetSystemStatMessage", 45},
                                                    {"CResOc2mdsGetSupportECMessage", 0},
                                                    {"CFc2lsLoginMessage", 0},
                                                    {"CResFc2lsLoginMessage", 0},
                                                    {"CFc2lsGetRegionsMessage", 0},
                                                    {"CResFc2lsGetRegionsMessage", 0}};
    for (const MessageForm& form : messageForms()) {
        PacketPtr fresh = form.create(), serialised = form.create();
        auto other = others.find(form.name);
        size_t length = other != others.end() ? other->second : data(*serialised).size() - 16;
        const std::string text = printed(*fresh), first = firstLine(form.name, *fresh, length);
        EXPECT_EQ(text.substr(0, first.size()), first);
    }
}

TEST(Messages, FixedPacketsOfEachServer) {
    CFc2csOpenFileMessage open;
    EXPECT_EQ(data(open), bytes("01 10 0E52 01000000 08000000 'NVCS' 00000000 00000000"));

    CResFc2csOpenFileMessage opened;
    ASSERT_TRUE(feed(opened, bytes("01 20 0E52 07000000 27000000 'NVCS' 00 00000000"
                                   "0500000000000000 0900000000000000 6400000000000000"
                                   "0000000000000000 00 02")));
    EXPECT_EQ(opened.getBucketId(), 5u);
    EXPECT_EQ(opened.getFileId(), 9u);
    EXPECT_EQ(opened.getFileLength(), 100);
    EXPECT_TRUE(opened.isFileClosed());

    // An error takes the place of the details, but not the fields' place on the wire.
    opened.setErrorType(-40003);
    EXPECT_EQ(data(opened).substr(16, 7), bytes("FF BD63FFFF 05 00"));
    EXPECT_EQ(printed(opened), firstLine("CResFc2csOpenFileMessage", opened, 39) +
                                   "|is error:-1,error type:-40003\n");

    CFc2lsGetRegionsMessage regions(2);
    EXPECT_EQ(data(regions), bytes("01 10 3A18 02000000 05000000 'NVCS' 00 00000000"));

    COc2mdsCreateObjectBucketMessage bucket(9);
    EXPECT_EQ(data(bucket), bytes("01 10 F303 09000000 00000000 'NVCS'"));

    COc2dnReadBlockMessage read;
    read.setReadLen(65536);
    read.setStartOffset(131072);
    EXPECT_EQ(data(read), bytes("01 10 D307 01000000 17000000 'NVCS' 0F000000 0000000000000000 0000"
                                "00 00000100 00000200"));
}

// Pieces of blocks are printed one by one.
TEST(Messages, HiddenTextIsNotMade) {
    struct Counted : Request<1, 0, Field::FileId> {
        explicit Counted(int formFlags) : form{"Counted", "{}\n", formFlags} {}
        MessageText text() const override { return form; }
        void printBody(std::ostringstream&, const char*) const override { ++made; }
        MessageText form;
        mutable int made = 0;
    };
    for (int flags : {0, +MessageText::kOneLine, +MessageText::kBaseLog}) {
        for (int level : {Norvale::Infra::logLevelInfo, Norvale::Infra::logLevelDebug}) {
            LogCapture log(level);
            Counted message(flags);
            message.printPacket();
            EXPECT_EQ(message.made, level == Norvale::Infra::logLevelDebug) << flags;
        }
    }
}

TEST(Messages, ReceivedFlagsOtherThanZeroAndOne) {
    CFc2csListFileRangeMessage list;
    ASSERT_TRUE(feed(list, packet(list, wire("s'' s'' s'' 8:0 4:0 1:-1"))));
    EXPECT_FALSE(list.isWantAttr());
    EXPECT_TRUE(printed(list).ends_with(" is want attr:4294967295\n"));

    COc2mdsGetObjectLocationsMessage locations;
    ASSERT_TRUE(feed(locations, packet(locations, wire("8:0 8:0 8:0 8:0 1:2"))));
    EXPECT_FALSE(locations.isFirst());

    CResOc2dnWriteBlockMessage written;
    ASSERT_TRUE(feed(written, packet(written, wire("1:0 4:0 1:2"))));
    EXPECT_FALSE(written.isEOF());
}

TEST(Messages, RefusesWhatIsNotItsPacket) {
    CResFc2csOpenFileMessage message;
    const std::string good = packet(message, std::string(39, '\0'));
    std::string request = good, otherCommand = good;
    request[1] = kRequest;
    otherCommand[2] ^= 1;
    EXPECT_FALSE(message.append(nullptr, 16));
    EXPECT_FALSE(message.append(good.data(), 0));
    EXPECT_FALSE(message.append(good.data(), 15));
    EXPECT_FALSE(message.append(request.data(), 16));
    EXPECT_FALSE(message.append(otherCommand.data(), 16));
    EXPECT_FALSE(message.append((good + "x").data(), 56));  // a byte too many
    EXPECT_TRUE(message.append(good.data(), 40));
    EXPECT_FALSE(message.append(good.data(), 16));
    EXPECT_TRUE(message.append(good.data() + 40, 15));
}

// The number of bytes that older peers leave out at the end of a body.
bool mayEndAt(const MessageForm& form, size_t missing) {
    if (form.name == "CResFc2csLoginCatalogServiceMessage") return missing == 4;
    if (form.name == "CResOc2mdsGetSystemStatMessage") return missing == 8 || missing == 14;
    return form.name == "COc2dnPrepareBlockMessage" && missing == 8;
}

TEST(Messages, CutAndOverlongBodies) {
    for (const MessageForm& form : messageForms()) {
        SCOPED_TRACE(form.name);
        for (size_t cut = 0; cut < form.body.size(); ++cut) {
            PacketPtr message = form.create();
            EXPECT_EQ(feed(*message, packet(*message, form.body.substr(0, cut))),
                      mayEndAt(form, form.body.size() - cut))
                << cut;
        }
        PacketPtr message = form.create();
        EXPECT_TRUE(feed(*message, packet(*message, form.body + "newer")));
        EXPECT_EQ(data(*message), packet(*message, form.body));
    }
}

TEST(Messages, RandomBodiesStayInsideThePacket) {
    std::mt19937 random(1);
    const char edges[] = {0, 1, 2, 4, 15, 31, 127, -128, -1};
    LogCapture log(Norvale::Infra::logLevelDebug);
    for (const MessageForm& form : messageForms()) {
        for (int round = 0; round < 300 && !form.body.empty(); ++round) {
            std::string body = form.body;
            for (unsigned i = random() % 4; i < 4; ++i)
                body[random() % body.size()] = edges[random() % sizeof edges];
            if (random() % 4 == 0) body.resize(random() % body.size());
            PacketPtr message = form.create();
            feed(*message, packet(*message, body));
            message->printPacket();
            message->getData();  // copies the data blocks: reads all that they claim to hold
        }
    }
}

TEST(Messages, DataLengthsMustMatchTheirBlocks) {
    const std::string before = "1:0 4:0 1:0 ";
    struct Case {
        const char* data;
        bool isGood;
    } cases[] = {{"4:4 s'data'", true},   {"4:3 s'data'", true}, {"4:5 s'data'", false},
                 {"4:-1 s'data'", false}, {"4:0 4:0", true},     {"4:1 4:0", false}};
    for (const Case& c : cases) {
        CResOc2dnReadBlockMessage message;
        EXPECT_EQ(feed(message, packet(message, wire(before + c.data))), c.isGood) << c.data;
    }
}

TEST(Messages, BulkDataIsCopiedOnceIntoThePacket) {
    std::string piece(1000, 'x');
    COc2dnWriteBlockMessage write;
    write.setBuffer(piece.data(), 1000, 0, false);
    const char* packet = write.getData();
    ASSERT_TRUE(packet);
    EXPECT_EQ(write.getDataLen(), 16u + 1045);
    EXPECT_EQ(write.getBuffer(), packet + 44);
    EXPECT_EQ(write.getBuffer(), piece);

    write.setBuffer("other", 5, 0, false);
    EXPECT_EQ(write.getData(), packet);
    EXPECT_EQ(write.getDataLen(), 16u + 1045);

    CResOc2dnReadBlockMessage read;
    read.setBuffer(piece.data(), 0, false);
    EXPECT_EQ(data(read).size(), 16u + 15);  // an empty block has its end, an absent one none
}

TEST(Messages, TooLargeBodiesAreNotSerialised) {
    std::string large(ProtoHeader::kMaxBodyLength - 8 - 1, 'x');  // two texts with counts, one end
    CFc2csOpenFileMessage open;
    open.setFileName(large);
    EXPECT_TRUE(open.getData());
    open.setFileName(large + "x");
    EXPECT_FALSE(open.getData());

    COc2dnWriteBlockMessage write;
    write.setBuffer(large.data(), static_cast<int>(large.size()), 0, false);
    EXPECT_FALSE(write.getData());
    write.setBuffer(large.data(), -1, 0, false);
    EXPECT_FALSE(write.getData());
    write.setBuffer(large.data(), 10, 0, false);
    EXPECT_EQ(data(write).size(), 16u + 55);
}
