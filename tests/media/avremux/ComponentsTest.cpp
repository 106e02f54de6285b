#include <filesystem>
#include <thread>

#include "media/avpack/include/AvpackComponents.h"
#include "media/avremux/include/AvremuxComponents.h"
#include "media/avsplit/include/AvsplitComponents.h"
#include "media/common/NavFormat.h"
#include "tests/media/avremux/Convert.h"
#include "tests/support/Ffmpeg.h"
#include "tests/support/FullDisk.h"
#include "tests/support/MakeComponent.h"
#include "tests/support/media/MediaFile.h"

namespace Norvale::Avremux {
namespace {

using Data = Memory::TSharedPtr<IAvremuxData>;

const SourceStream& video(int width = 320) {
    static const SourceStream streams[] = {makeVideo({.count = 50}),
                                           makeVideo({.width = 160, .height = 128, .count = 25})};
    return streams[width != 320];
}

struct Components : testing::Test {
    Components() {
        initAvsplitComponentLibrary();
        initAvpackComponentLibrary();
        initAvremuxComponentLibrary();
    }
    TempFolder folder;
};

// A conversion of a file, with the errors that it tells.
struct FileConversion {
    explicit FileConversion(const char* target)
        : component(makeComponent<IFileToFile>("FileToFile", "", target)) {}

    void run() {
        EXPECT_TRUE(component->startTransform({&FileConversion::onError, this}));
        for (uint32_t percent = 0; percent < 100;) {
            ASSERT_TRUE(component->getProcess(percent));
            ASSERT_LE(percent, 100u);
            std::this_thread::yield();
        }
        EXPECT_TRUE(component->close());
    }
    bool onError(int error) {
        errors.push_back(error);
        return true;
    }
    long fileCount() {
        long count = -1;
        component->getParam("filecount", count);
        return count;
    }

    Component::TComPtr<IFileToFile> component;
    std::vector<int> errors;
};

TEST_F(Components, convertAFileOnTheirOwnThread) {
    const std::string source = folder.write("a.nav", navOf({&video()})),
                      path = folder.path("a.mp4");
    FileConversion conversion("mp4");
    for (int i = 0; i < 2; ++i) {  // a component serves for more than one file
        ASSERT_TRUE(conversion.component->open(source.c_str(), path.c_str()));
        conversion.run();
        EXPECT_EQ(conversion.errors, std::vector<int>{});
        EXPECT_EQ(conversion.fileCount(), 1);
        expectHolds(path, {&video()});
    }
    EXPECT_FALSE(conversion.component->close());
}

TEST_F(Components, beginAnotherFileWhenTheFormatChanges) {
    std::filesystem::create_directory(folder.path("out.d"));
    const std::string source =
        folder.write("a.nav", navOf({&video()}) + navOf({&video(160)}) + navOf({&video()}));
    FileConversion conversion("MP4");
    ASSERT_TRUE(conversion.component->open(source.c_str(), folder.path("out.d/clip").c_str()));
    ASSERT_TRUE(conversion.component->setParam("convertmode", 1));
    conversion.run();
    EXPECT_EQ(conversion.fileCount(), 3);
    expectHolds(folder.path("out.d/clip"), {&video()});
    expectHolds(folder.path("out.d/clip_1"), {&video(160)});
    expectHolds(folder.path("out.d/clip_2"), {&video()});

    // The next file can't be opened where a folder has its name.
    std::filesystem::create_directory(folder.path("b_1.mp4"));
    ASSERT_TRUE(conversion.component->open(source.c_str(), folder.path("b.mp4").c_str()));
    ASSERT_TRUE(conversion.component->setParam("convertmode", 1));
    conversion.run();
    EXPECT_EQ(conversion.errors, (std::vector<int>{SCERR_FileOpen, SCERR_FileWrite}));
    expectHolds(folder.path("b.mp4"), {&video()});
}

// Time stamps that jitter are no other rate; what the pictures' headers say is.
TEST_F(Components, stayWithAFileWhileTheTimesJitter) {
    const auto recordingOf = [&](int rate) {
        const std::string path = folder.path("a.ps"), jitter = "90*mod(N*7\\,3)";
        ffmpeg("-v error -f lavfi -i testsrc2=s=320x240:d=4:r=" + std::to_string(rate) +
               " -c:v libx264 -g 12 -bf 0 -bsf:v \"setts=time_base=1/90000:ts=90000+N*" +
               std::to_string(90000 / rate) + '+' + jitter + "\" -f vob " + path);
        return folder.read("a.ps");
    };
    const std::string recording = recordingOf(25);
    for (const auto& [source, files] :
         {std::pair(recording, 1), {recording + recordingOf(15), 2}}) {
        FileConversion conversion("MP4");
        ASSERT_TRUE(conversion.component->open(folder.write("a", source).c_str(),
                                               folder.path("b.mp4").c_str()));
        ASSERT_TRUE(conversion.component->setParam("convertmode", 1));
        conversion.run();
        EXPECT_EQ(conversion.fileCount(), files);
    }
}

TEST_F(Components, tellWhatIsWrongWithAFile) {
    const std::string nav = folder.write("a.nav", navOf({&video()})), out = folder.path("out");
    const std::string noise = folder.write("noise", std::string(100000, 'x')),
                      empty = folder.write("empty", "");
    const SourceStream hevc = makeVideo({.codec = "hevc", .count = 10});
    const std::string h265 = folder.write("h265", navOf({&hevc}));
    struct {
        std::string source;
        std::vector<int> errors;
    } files[] = {
        {noise, {SCERR_Format}},
        {empty, {}},
        {folder.path(), {SCERR_FileRead}},
        {h265, {SCERR_NoSupport, SCERR_NoOutPut}},
    };
    for (const auto& [source, errors] : files) {
        SCOPED_TRACE(source);
        FileConversion conversion("mp4");
        ASSERT_TRUE(conversion.component->open(source.c_str(), out.c_str()));
        conversion.run();
        EXPECT_EQ(conversion.errors, errors);
    }
    for (const char* target : {"mp4", "flv", "nav", "avi"}) {
        SCOPED_TRACE(target);
        FullDisk disk(30000);
        FileConversion conversion(target);
        ASSERT_TRUE(conversion.component->open(nav.c_str(), out.c_str()));
        conversion.run();
        EXPECT_EQ(conversion.errors, std::vector<int>{SCERR_FileWrite});
    }
    FileConversion conversion("mp4");
    EXPECT_FALSE(conversion.component->open(folder.path("none").c_str(), out.c_str()));
    EXPECT_FALSE(conversion.component->open(nav.c_str(), folder.path("no/folder").c_str()));
    std::filesystem::create_hard_link(nav, folder.path("same"));
    EXPECT_FALSE(conversion.component->open(nav.c_str(), folder.path("same").c_str()));
    EXPECT_GT(std::filesystem::file_size(nav), 0u);
    EXPECT_FALSE(FileConversion("Mp4").component->open(nav.c_str(), out.c_str()));
}

// The pieces of a file as a procedure gets them.
struct Pieces {
    bool add(AttrMap& place, IAvremuxData& data) {
        const int64_t origin = place["offsettype"] == 1 ? int64_t(position) : 0;
        const auto at = static_cast<size_t>(origin + place["fileoffset"]);
        if (file.size() < at + data.getLen()) file.resize(at + data.getLen());
        file.replace(at, data.getLen(), data.getBuffer(), data.getLen());
        position = at + data.getLen();
        return true;
    }
    std::string file;
    size_t position = 0;
};

TEST_F(Components, giveTheFileToAProcedureAndItsIndexMeanwhile) {
    const std::string source = folder.write("a.nav", navOf({&video()}));
    FileConversion conversion("MOV64");
    Pieces pieces;
    ASSERT_TRUE(conversion.component->open(source.c_str(), {&Pieces::add, &pieces}));
    EXPECT_TRUE(conversion.component->startTransform({}));
    for (uint32_t percent = 0; percent < 100;) {
        conversion.component->getProcess(percent);
        Data index;
        AttrMap place;
        const bool isThere = conversion.component->getbackup(index, place);
        EXPECT_TRUE(!isThere || index->getLen() > 0);
    }
    EXPECT_TRUE(conversion.component->close());
    expectHolds(folder.write("a.mov", pieces.file), {&video()});

    EXPECT_FALSE(conversion.component->open(source.c_str(), Proc()));
    EXPECT_FALSE(FileConversion("nav").component->open(source.c_str(), {&Pieces::add, &pieces}));
}

TEST_F(Components, writeAStreamIntoAFile) {
    const std::string nav = navOf({&video()}), path = folder.path("a.mp4");
    auto writer = makeComponent<IStreamToFile>("StreamToFile", "", "mp4");
    EXPECT_FALSE(writer->put(nav.data(), 10));
    EXPECT_TRUE(writer->close());
    writer->setParam("preheaderlen", 100000);
    ASSERT_TRUE(writer->open(path.c_str()));
    EXPECT_FALSE(writer->put(nav.data(), 100)) << "the format isn't known yet";
    EXPECT_TRUE(writer->put(nav.data() + 100, static_cast<unsigned>(nav.size() - 100)));
    Data index;
    AttrMap place;
    EXPECT_TRUE(writer->getbackup(index, place));
    EXPECT_EQ(static_cast<uint64_t>(place["seekpos"]), std::filesystem::file_size(path));
    long count;
    EXPECT_TRUE(writer->getParam("filecount", count));
    EXPECT_EQ(count, 0);
    EXPECT_TRUE(writer->close());
    EXPECT_TRUE(writer->getParam("filecount", count));
    EXPECT_EQ(count, 1);
    expectHolds(path, {&video()});
    const std::string file = folder.read("a.mp4");
    EXPECT_LT(file.find("moov"), file.find("mdat"));
}

// The writer that gave the index ends with its file.
TEST_F(Components, keepTheIndexThatTheyGave) {
    auto writer = makeComponent<IStreamToFile>("StreamToFile", "", "mp4");
    ASSERT_TRUE(writer->open(folder.path("a.mp4").c_str()));
    writer->setParam("convertmode", 1);
    auto put = [&](const SourceStream& stream) {
        const std::string nav = navOf({&stream});
        EXPECT_TRUE(writer->put(nav.data(), static_cast<unsigned>(nav.size())));
    };
    put(video());
    Data index;
    AttrMap place;
    ASSERT_TRUE(writer->getbackup(index, place));
    const std::string before(index->getBuffer(), index->getLen());
    put(video(160));
    EXPECT_TRUE(std::filesystem::exists(folder.path("a_1.mp4")));
    EXPECT_TRUE(std::string(index->getBuffer(), index->getLen()) == before);
}

// What the encoder still has belongs to the file that ends, not to the next one.
TEST_F(Components, keepTheSoundWithItsPictures) {
    const SourceStream sound = makeAudio({.codec = "pcm_alaw", .sampleRate = 8000, .seconds = 3.2});
    std::vector<Avpack::SGFrameInfo> frames;
    uint32_t pictureTime = 1000;
    double soundTime = 1000;
    size_t piece = 0;
    for (const SourceStream* stream : {&video(), &video(160)})
        for (const Avpack::SGFrameInfo& picture : stream->frames) {
            frames.push_back(picture);
            frames.back().frame_time = pictureTime;
            pictureTime += 40;
            while (soundTime < pictureTime) {
                frames.push_back(sound.frames.at(piece++));
                frames.back().frame_time = static_cast<uint32_t>(soundTime);
                soundTime += 1000 * sound.frameSeconds;
            }
        }
    const std::string nav = Packager(Avpack::SG_STREAM_TYPE_NAV).write(frames);
    auto writer = makeComponent<IStreamToFile>("StreamToFile", "", "mp4");
    ASSERT_TRUE(writer->open(folder.path("a.mp4").c_str()));
    writer->setParam("convertmode", 1);
    EXPECT_TRUE(writer->put(nav.data(), static_cast<unsigned>(nav.size())));
    EXPECT_TRUE(writer->close());
    const auto soundOf = [&](const char* file) {
        return probe(folder.path(file), "packet=pts_time", "-select_streams a");
    };
    EXPECT_NEAR(std::stod(soundOf("a.mp4").back()["pts_time"]), 1.92, 0.001);
    EXPECT_NEAR(std::stod(soundOf("a_1.mp4").front()["pts_time"]), 0, 0.001);
}

// Files with 32-bit places end at 4 GiB, of which the room for the index takes nearly all here.
TEST_F(Components, tellOfFramesBehindTheLongestFile) {
    const std::string nav = navOf({&video()});
    struct Nowhere {
        bool take(AttrMap&, IAvremuxData&) { return true; }
    } nowhere;
    auto writer = makeComponent<IStreamToFile>("StreamToFile", "", "mp4");
    writer->setParam("preheaderlen", UINT32_MAX - 30000);
    ASSERT_TRUE(writer->open({&Nowhere::take, &nowhere}));
    EXPECT_FALSE(writer->put(nav.data(), static_cast<unsigned>(nav.size())));
    EXPECT_FALSE(writer->close());
}

// A conversion that was not closed is completed, and one that can't be opened leaves none.
TEST_F(Components, mayBeOpenedAgain) {
    const std::string source = folder.write("a.nav", navOf({&video()})), nav = folder.read("a.nav");
    auto writer = makeComponent<IStreamToFile>("StreamToFile", "", "mp4");
    ASSERT_TRUE(writer->open(folder.path("a.mp4").c_str()));
    EXPECT_TRUE(writer->put(nav.data(), static_cast<unsigned>(nav.size())));
    EXPECT_FALSE(writer->open(folder.path("no/folder").c_str()));
    EXPECT_FALSE(writer->put(nav.data(), static_cast<unsigned>(nav.size())));
    expectHolds(folder.path("a.mp4"), {&video()});

    FileConversion conversion("mp4");
    ASSERT_TRUE(conversion.component->open(source.c_str(), folder.path("b.mp4").c_str()));
    EXPECT_FALSE(conversion.component->open(folder.path("none").c_str(), "b"));
    EXPECT_FALSE(conversion.component->close());
}

std::string takeAll(const Component::TComPtr<IStreamToStream>& stream, int& count) {
    std::string all;
    count = 0;
    for (Data data; stream->get(data); ++count) all.append(data->getBuffer(), data->getLen());
    return all;
}

TEST_F(Components, giveBackAStream) {
    const std::string nav = navOf({&video()});
    const auto size = static_cast<unsigned>(nav.size());
    int count;
    auto ts = makeComponent<IStreamToStream>("StreamToStream", "", "ts");
    EXPECT_TRUE(ts->put(nav.data(), size));
    EXPECT_TRUE(takeAll(ts, count) == convertStream(SC_TS, nav));
    EXPECT_EQ(count, 1);

    auto rtp = makeComponent<IStreamToStream>("StreamToStream", "", "RTP");
    rtp->setParam("package_rtp_sequence_number", 100);
    rtp->setExtInfo("package_rtp_custom_data", "$$$$", 4);
    rtp->setParam("package_rtp_payload_type", 96);  // leaves the others as they are
    long value = -1;
    EXPECT_TRUE(rtp->getParam("package_rtp_sequence_number", value));
    EXPECT_EQ(value, 99);  // of the last packet
    char custom[4];
    unsigned room = 3;
    EXPECT_TRUE(rtp->getExtInfo("package_rtp_custom_data", custom, room));
    EXPECT_EQ(room, 0u);
    room = 4;
    EXPECT_TRUE(rtp->getExtInfo("package_rtp_custom_data", custom, room));
    EXPECT_EQ(std::string(custom, room), "$$$$");
    EXPECT_TRUE(rtp->put(nav.data(), size));
    Data first;
    ASSERT_TRUE(rtp->get(first));
    const std::string packet(first->getBuffer(), first->getLen());
    EXPECT_EQ(packet.substr(0, 4), "$$$$");
    EXPECT_EQ(packet.substr(6, 4), std::string("\x80\xE0\0\x64", 4));
    takeAll(rtp, count);
    EXPECT_GT(count, 50);

    auto none = makeComponent<IStreamToStream>("StreamToStream", "", "mp4");
    EXPECT_FALSE(none->put(nav.data(), size));
}

// Packets of one conversion are the source of another. In front of each is its length.
TEST_F(Components, takeRtpPackets) {
    const std::string nav = navOf({&video()});
    auto sender = makeComponent<IStreamToStream>("StreamToStream", "", "rtp");
    sender->setParam("package_rtp_payload_type", 96);
    auto receiver = makeComponent<IStreamToStream>("StreamToStream", "rtp", "ps");
    receiver->setParam("parser_rtp_payload_type", 96);
    receiver->setParam("parser_rtp_encode_type", SP_ENCODE_VIDEO_NV_H264);
    long value = 0;
    EXPECT_TRUE(receiver->getParam("parser_rtp_payload_type", value));
    EXPECT_EQ(value, 96);
    std::string all;
    EXPECT_TRUE(sender->put(nav.data(), static_cast<unsigned>(nav.size())));
    for (Data packet, piece; sender->get(packet);) {
        EXPECT_TRUE(receiver->put(packet->getBuffer() + 2, packet->getLen() - 2));
        while (receiver->get(piece)) all.append(piece->getBuffer(), piece->getLen());
    }
    EXPECT_EQ(decodedPictures(folder.write("out", all)), video().decoded);
}

TEST_F(Components, giveAPacketForAFrame) {
    const SourceStream sound = makeAudio({.codec = "pcm_alaw", .sampleRate = 8000});
    const std::string nav = navOf({&video(), &sound});
    for (const char* target : {"ts_new", "PS_NEW"}) {
        auto stream = makeComponent<IStreamToStream>("StreamToStream", "", target);
        std::string all;
        Memory::CPacket packet(1 << 20);
        for (size_t at = 0, size; at < nav.size(); at += size) {
            Media::Nav::FrameHead head;
            std::memcpy(&head, &nav[at], sizeof head);
            size = head.frameLength;
            ASSERT_TRUE(stream->putOneFrame(&nav[at], static_cast<unsigned>(size)));
            ASSERT_TRUE(stream->getOneFrame(packet));
            all.append(reinterpret_cast<char*>(packet.getBuffer()), packet.size());
        }
        const std::string path = folder.write("out", all);
        EXPECT_EQ(decodedPictures(path), video().decoded);
        EXPECT_FALSE(decodedSound(path).empty());
    }
}

// Program streams may not name their sound, and AVI files name layer III.
TEST_F(Components, hearMpegAudioFrameByFrame) {
    for (const auto& [codec, format] : {std::pair("mp2", "vob"), {"libmp3lame", "avi"}}) {
        ffmpeg(
            "-v error -f lavfi -i testsrc2=s=320x240:d=3 -f lavfi -i sine=r=48000:d=3 -bf 0 "
            "-c:v libx264 -c:a " +
            std::string(codec) + " -f " + format + " " + folder.path("a"));
        const std::string source = folder.read("a");
        for (const char* target : {"ts_new", "PS_NEW"}) {
            auto stream = makeComponent<IStreamToStream>("StreamToStream", "", target);
            std::string all;
            Memory::CPacket packet(1 << 20);
            for (size_t at = 0; at < source.size(); at += 10000) {
                const size_t size = std::min<size_t>(source.size() - at, 10000);
                ASSERT_TRUE(stream->putOneFrame(&source[at], static_cast<unsigned>(size)));
                ASSERT_TRUE(stream->getOneFrame(packet));
                all.append(reinterpret_cast<char*>(packet.getBuffer()), packet.size());
            }
            const std::string path = folder.write("out", all);
            EXPECT_GT(probe(path, "packet=size", "-select_streams a").size(), 100u)
                << format << " to " << target;
        }
    }
}

}  // namespace
}  // namespace Norvale::Avremux
