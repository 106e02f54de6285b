#include <gtest/gtest.h>

#include <ctime>

#include "media/avpack/include/AvpackComponents.h"
#include "media/common/NavFormat.h"
#include "platform/component/ComponentTypes.h"
#include "platform/infra/LastError.h"
#include "tests/support/Bytes.h"
#include "tests/support/MakeComponent.h"
#include "tests/support/TempFolder.h"

namespace Norvale::Avpack {
namespace {

using namespace Component;
using Data = Memory::TSharedPtr<IAvpackData>;

template <class Interface>
TComPtr<Interface> make(const char* factory, const char* type) {
    initAvpackComponentLibrary();
    return makeComponent<Interface>(factory, type);
}

std::string textOf(const Data& data) {
    return {data->getBuffer(), data->getLen()};
}

const AttrMap kPicture = {{"frametype", frameTypeVideo},
                          {"framesubtype", frameSubtypeIFrame},
                          {"encodetype", encodeTypeH264},
                          {"width", 1920},
                          {"height", 1080},
                          {"rate", 25},
                          {"deinterlace", 2}};
const AttrMap kSound = {{"frametype", frameTypeAudio},
                        {"encodetype", encodeTypePcm16},
                        {"samplespersec", 8000},
                        {"channels", 1},
                        {"bitrate", 16000}};

// A change of the thread's last error since the last look.
int lastError() {
    int error = Infra::getLastError();
    Infra::setLastError(0);
    return error;
}

struct NavFrame {
    explicit NavFrame(const std::string& bytes) {
        std::memcpy(&head, bytes.data(), sizeof head);
        records = bytes.substr(sizeof head, head.extensionLength);
    }
    Media::Nav::FrameHead head;
    std::string records;
};

TEST(AvpackComponent, PackagesDescribedFrames) {
    TComPtr<IAvpack> nav = make<IAvpack>("Avpack", "nav");
    auto pack = [&](AttrMap frame, const AttrMap& more) {
        for (const auto& [key, value] : more) frame[key] = value;
        Data piece;
        EXPECT_TRUE(nav->inputFrame("x", 1, frame));
        EXPECT_TRUE(nav->getPacket(piece));
        return NavFrame(textOf(piece));
    };
    const std::string size = bytes("80 00 F0 87  81 00 02 19"),
                      check = bytes("88 78 00 00 00 00 00 00");
    NavFrame first = pack(kPicture, {{"timestamp", 1234}, {"rotationangle", 90}});
    EXPECT_EQ(first.head.timeStamp, 1234);
    EXPECT_EQ(first.records, size + check + bytes("8B 5A 00 00"));
    EXPECT_EQ(pack(kSound, {}).records, bytes("8C 08 01 10 02 01 00 00") + check);

    // Years count from 2000 or from 0. It is summer time, where there is one.
    for (int year : {15, 2015}) {
        const AttrMap date = {{"year", year}, {"month", 6}, {"day", 1}, {"hour", 12}};
        std::tm packed = Media::Nav::unpackDate(pack(kPicture, date).head.date);
        EXPECT_EQ(packed.tm_year, 115);
        EXPECT_EQ(packed.tm_mon, 5);
        EXPECT_EQ(packed.tm_hour, 12);
    }
    // The time of day alone makes no date; the writer's clock counts, as without any.
    const AttrMap time = {{"year", 0}, {"month", 0}, {"day", 0}, {"hour", 12}};
    EXPECT_EQ(Media::Nav::unpackDate(pack(kPicture, time).head.date).tm_year,
              Media::Nav::unpackDate(pack(kPicture, {}).head.date).tm_year);

    const AttrMap blocks = {{"n_slice", 2},           {"m_slice", 1},
                            {"blockpos_left_1", 1},   {"blockpos_top_1", 2},
                            {"blockpos_right_1", 3},  {"blockpos_bottom_2", -1},
                            {"blockdata_offset_2", 5}};
    EXPECT_EQ(pack(kPicture, blocks).records.substr(16),
              bytes("99 02 01 80 07 38 04 00  01 00 02 00 03 00 00 00  00 00 00 00 00 00 00 00"
                    "00 00 00 00 00 00 FF FF  05 00 00 00 00 00 00 00"));
    for (const AttrMap& none :
         {AttrMap{{"n_slice", 2}, {"m_slice", 0}}, AttrMap{{"n_slice", 4}, {"m_slice", 4}},
          AttrMap{{"n_slice", int64_t{1} << 62}, {"m_slice", 4}}})
        EXPECT_EQ(pack(kPicture, none).records, size + check);

    NavFrame data = pack({{"frametype", frameTypeExt}, {"framesubtype", frameSubtypeGpsData}}, {});
    EXPECT_EQ(data.head.type, 0xF1);
    EXPECT_EQ(data.head.subType, 10);
}

TEST(AvpackComponent, HandsOutThePiecesOfTheLastFrame) {
    TComPtr<IAvpack> rtp = make<IAvpack>("Avpack", "RTP");
    const std::string first(1500, 'a'), second(2500, 'b');
    Data piece;
    EXPECT_FALSE(rtp->getPacket(piece));
    EXPECT_TRUE(rtp->inputFrame(first.data(), 1500, kSound));
    EXPECT_TRUE(rtp->getPacket(piece));
    EXPECT_TRUE(rtp->inputFrame(second.data(), 2500, kSound));
    lastError();
    std::string payload;
    int pieces = 0;
    for (; rtp->getPacket(piece); ++pieces) payload += textOf(piece).substr(14);
    EXPECT_EQ(lastError(), errorNoOutPut);
    EXPECT_EQ(pieces, 3);
    EXPECT_EQ(payload, second);
}

TEST(AvpackComponent, FillsTheCallersPacket) {
    const AttrMap foreign = {{"frametype", frameTypeVideo},
                             {"framesubtype", frameSubtypeIFrame},
                             {"encodetype", encodeTypeH264},
                             {"tpcompanytype", 7},
                             {"tpstreamheaderlen", 40}};
    Memory::CPacket packet(1000), none;
    TComPtr<IAvpack> nav = make<IAvpack>("Avpack", "NAV");
    ASSERT_TRUE(nav->inputFrameEx("x", 1, foreign, packet));
    std::string frame(reinterpret_cast<char*>(packet.getBuffer()), packet.size());
    EXPECT_EQ(NavFrame(frame).records.substr(8), bytes("92 00 07 00 28 00 00 00"));
    EXPECT_TRUE(nav->inputFrameEx("x", 1, foreign, packet));
    Data piece;
    EXPECT_TRUE(nav->getPacket(piece));
    EXPECT_FALSE(nav->getPacket(piece)) << "the output of earlier frames piles up";
    lastError();
    EXPECT_FALSE(nav->inputFrameEx("x", 1, foreign, none));
    EXPECT_EQ(lastError(), 0);
    EXPECT_FALSE(nav->inputFrameEx(std::string(1000, 'x').data(), 1000, foreign, packet));
    EXPECT_EQ(lastError(), errorParam);

    TComPtr<IAvpack> ts = make<IAvpack>("Avpack", "ts");
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(ts->inputFrameEx("x", 1, kPicture, packet));
    EXPECT_EQ(packet.size(), 188u);
}

TEST(AvpackComponent, KnowsTheSettingsOfRtp) {
    TComPtr<IAvpack> rtp = make<IAvpack>("Avpack", "rtp"), nav = make<IAvpack>("Avpack", "nav");
    int64_t value = -1;
    EXPECT_TRUE(rtp->getParam("max_rtp_packet_length", value));
    EXPECT_EQ(value, 1000);
    EXPECT_TRUE(rtp->setParam("rtp_sequence_number", 100));
    EXPECT_TRUE(rtp->getParam("rtp_sequence_number", value));
    EXPECT_EQ(value, 99);
    for (const char* key : {"max_rtp_packet_length", "rtp_timestamp", "rtp_ssrc",
                            "rtp_audio_sample", "rtp_payload_type", "rtp_packet_output_all_flag"}) {
        EXPECT_TRUE(rtp->setParam(key, 0xFFFFFFF0));
        EXPECT_TRUE(rtp->getParam(key, value));
        EXPECT_EQ(value, 0xFFFFFFF0) << key;
        EXPECT_TRUE(nav->setParam(key, 1));
        value = 7;
        EXPECT_TRUE(nav->getParam(key, value));
        EXPECT_EQ(value, 7);
    }
    EXPECT_TRUE(rtp->setParam("rtp_encode_type", 1));

    Data data;
    EXPECT_TRUE(rtp->setExtInfo("rtp_extension_data", "twelve bytes", 12));
    EXPECT_TRUE(rtp->getExtInfo(std::string("rtp_extension_data"), data));
    EXPECT_EQ(textOf(data), "twelve bytes");
    EXPECT_TRUE(rtp->setExtInfo("rtp_custom_data", "x", 1));
    EXPECT_FALSE(rtp->setExtInfo("rtp_custom_data", std::string(128, 'x').data(), 128));
    EXPECT_TRUE(nav->setExtInfo("rtp_custom_data", "x", 1));
}

TEST(AvpackComponent, SaysWhatItCannotDo) {
    TComPtr<IAvpack> none = make<IAvpack>("Avpack", "Nav");
    lastError();
    Memory::CPacket packet(100);
    int64_t value;
    EXPECT_FALSE(none->inputFrame("x", 1, kPicture));
    EXPECT_FALSE(none->inputFrameEx("x", 1, kPicture, packet));
    EXPECT_FALSE(none->setParam("rtp_ssrc", 1));
    EXPECT_FALSE(none->getParam("rtp_ssrc", value));
    EXPECT_FALSE(none->setExtInfo("rtp_custom_data", "x", 1));
    EXPECT_EQ(lastError(), 0);
    TComPtr<IAvpack> nav = make<IAvpack>("Avpack", "NAV");
    EXPECT_FALSE(nav->inputFrame("x", 1, {}));
    EXPECT_EQ(lastError(), errorParam);
    EXPECT_FALSE(nav->rev_func24());
    EXPECT_EQ(lastError(), componentErrorUnimplementedOperation);
    EXPECT_STREQ(nav->getVersion().name, "Application");
}

// A receiver of the output of a file packager.
struct Receiver {
    bool take(AttrMap& place, IAvpackData& data) {
        output.replace(static_cast<size_t>(place["fileoffset"]), data.getLen(), data.getBuffer(),
                       data.getLen());
        EXPECT_EQ(place["offsettype"], 0);
        return false;  // nobody looks at it
    }
    std::string output;
};

TEST(FilePackageComponent, WritesFileAfterFile) {
    TempFolder folder;
    const std::string samples(480, 's');
    TComPtr<IFilePackage> wav = make<IFilePackage>("FilePackage", "WAV");
    EXPECT_TRUE(wav->close());  // nothing was open
    auto write = [&] {
        EXPECT_TRUE(wav->inputFrame(samples.data(), 240, kSound));
        EXPECT_TRUE(wav->inputFrame(samples.data(), 240, kSound));
    };
    ASSERT_TRUE(wav->open(folder.path("a").c_str()));
    write();
    EXPECT_EQ(folder.read("a").size(), 524u) << "not yet handed to the system";
    ASSERT_TRUE(wav->open(folder.path("b").c_str()));
    write();
    EXPECT_TRUE(wav->close());
    const std::string file = folder.read("b");
    EXPECT_EQ(file.substr(4, 4) + file.substr(40, 4), bytes("04 02 00 00 E0 01 00 00"));
    EXPECT_EQ(file.substr(44), samples);

    Receiver receiver;
    ASSERT_TRUE(wav->open(IFilePackage::Proc(&Receiver::take, &receiver)));
    write();
    EXPECT_TRUE(wav->close());
    EXPECT_EQ(receiver.output, file);
    Data data;
    AttrMap place;
    EXPECT_FALSE(wav->getbackup(data, place));

    TComPtr<IFilePackage> nav = make<IFilePackage>("FilePackage", "nav");
    ASSERT_TRUE(nav->open(folder.path("a").c_str()));
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(nav->inputFrame("x", 1, kPicture));
    EXPECT_TRUE(nav->close());
    EXPECT_EQ(folder.read("a").size(), 3 * 49u);
}

TEST(FilePackageComponent, SaysWhatWentWrong) {
    lastError();
    TempFolder folder;
    TComPtr<IFilePackage> none = make<IFilePackage>("FilePackage", "txt");
    EXPECT_FALSE(none->open(folder.path("a").c_str()));
    EXPECT_EQ(lastError(), errorInvalidHandle);
    EXPECT_FALSE(std::filesystem::exists(folder.path("a")));
    TComPtr<IFilePackage> nav = make<IFilePackage>("FilePackage", "NAV");
    EXPECT_FALSE(nav->open(IFilePackage::Proc()));
    EXPECT_EQ(lastError(), 0);
    const char* noName = nullptr;
    for (const char* name : {noName, "/nowhere/file"}) {
        EXPECT_FALSE(nav->open(name));
        EXPECT_EQ(lastError(), errorFileOpen);
    }
    EXPECT_FALSE(nav->inputFrame("x", 1, {}));
    EXPECT_EQ(lastError(), errorParam);
}

TEST(FilePackageComponent, TellsThatTheDiskIsFull) {
    if (!std::filesystem::exists("/dev/full")) GTEST_SKIP() << "no /dev/full here";
    TempFolder folder;
    const struct {
        const char* format;
        bool beginsWithAFrame;  // else with a header
    } cases[] = {{"nav", true}, {"asf", true}, {"avi", false}, {"mp4", false}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.format);
        TComPtr<IFilePackage> writer = make<IFilePackage>("FilePackage", test.format);
        lastError();
        EXPECT_EQ(writer->open("/dev/full"), test.beginsWithAFrame);
        for (int i = 0; i < 2; ++i) {
            EXPECT_FALSE(writer->inputFrame("x", 1, kPicture));
            EXPECT_EQ(lastError(), errorParam);
        }
        EXPECT_FALSE(writer->close());
        ASSERT_TRUE(writer->open(folder.path("a").c_str()));
        EXPECT_TRUE(writer->inputFrame("x", 1, kPicture));
        EXPECT_TRUE(writer->close());
    }
}

}  // namespace
}  // namespace Norvale::Avpack
