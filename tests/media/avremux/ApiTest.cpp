#include <filesystem>
#include <ranges>

#include "media/common/AviFormat.h"
#include "media/common/Bytes.h"
#include "media/common/NavFormat.h"
#include "tests/media/avremux/Convert.h"
#include "tests/support/FullDisk.h"
#include "tests/support/media/MediaFile.h"

namespace {

const SourceStream& video() {
    static const SourceStream stream = makeVideo({.count = 30, .keyInterval = 10});
    return stream;
}
const std::string& source() {
    static const std::string nav = navOf({&video()});
    return nav;
}

// First of all tests: it must be the first to open a conversion.
TEST(Api, wantsAConversionFirst) {
    unsigned char byte = 0;
    SCHANDLE handle;
    EXPECT_EQ(SC_InputData(nullptr, &byte, 1), SCERR_ErrorOrder);
    ASSERT_EQ(SC_Open(SC_TS, collect, nullptr, &handle), 0);
    EXPECT_EQ(SC_InputData(nullptr, &byte, 1), SCERR_Param);
    EXPECT_EQ(SC_InputData(handle, nullptr, 1), SCERR_Param);
    EXPECT_EQ(SC_InputData(handle, &byte, 0), SCERR_Param);
    EXPECT_EQ(SC_InputData(handle, &byte, -1), SCERR_Param);
    EXPECT_EQ(SC_Close(handle), 0);
    EXPECT_EQ(SC_EndInput(nullptr), SCERR_InvalidHandle);
    EXPECT_EQ(SC_Close(nullptr), SCERR_InvalidHandle);
}

TEST(Api, opensEachTargetInItsWay) {
    TempFolder folder;
    const std::string path = folder.path("out");
    constexpr int kBoth[] = {SC_TS, SC_PS, SC_GDPS, SC_GAYSPS, SC_TS_NEW, SC_PS_NEW};
    constexpr int kStreams[] = {SC_RTP, SC_ASF_STREAM, SC_FLV_STREAM, SC_NAV_STREAM, SC_AVI_STREAM};
    for (int type = SC_NONE; type <= SC_WAV_FILE + 1; ++type) {
        SCOPED_TRACE(type);
        const bool isTarget = type >= 0 && type <= SC_WAV_FILE;
        const bool isBoth = std::ranges::count(kBoth, type) > 0;
        const bool isStream = isBoth || std::ranges::count(kStreams, type);
        const bool isFile = isTarget && (isBoth || !isStream);
        std::string output;
        SCHANDLE handle = nullptr;
        EXPECT_EQ(SC_Open(SC_TYPE(type), collect, &output, &handle), isStream   ? 0
                                                                     : isTarget ? SCERR_NoSupport
                                                                                : SCERR_Param);
        EXPECT_EQ(SC_Close(handle) == 0, isStream);

        handle = nullptr;
        std::filesystem::remove(path);
        EXPECT_EQ(SC_OpenFile(SC_TYPE(type), path.c_str(), 1, &handle),
                  isFile ? 0 : int{SCERR_NoSupport});
        EXPECT_EQ(SC_Close(handle) == 0, isFile);
        EXPECT_EQ(std::filesystem::exists(path), isFile);
    }
    SCHANDLE handle = nullptr;
    EXPECT_EQ(SC_Open(SC_TS, nullptr, nullptr, &handle), SCERR_Param);
    EXPECT_EQ(SC_Open(SC_TS, collect, nullptr, nullptr), SCERR_Param);
    EXPECT_EQ(SC_OpenFile(SC_MP4, path.c_str(), 0, &handle), SCERR_Param);
    EXPECT_EQ(SC_OpenFile(SC_MP4, nullptr, 1, &handle), SCERR_Param);
    EXPECT_EQ(SC_OpenFile(SC_MP4, path.c_str(), 1, nullptr), SCERR_Param);
    EXPECT_EQ(SC_OpenFile(SC_MP4, folder.path("no/folder").c_str(), 1, &handle), SCERR_FileOpen);
    EXPECT_EQ(handle, nullptr);
}

TEST(Api, givesTheSameForBlocksOfAnySize) {
    const std::string whole = convertStream(SC_TS, source(), source().size());
    EXPECT_FALSE(whole.empty());
    for (size_t block : {997, 5000, 100000})
        EXPECT_TRUE(convertStream(SC_TS, source(), block) == whole) << block;
}

TEST(Api, datesWhatTheSourceDoesNot) {
    using namespace Norvale::Media;
    std::string undated = source();
    Nav::FrameHead head;
    for (size_t at = 0; at < undated.size();) {
        memcpy(&head, &undated[at], sizeof head);
        head.date = 0;
        head.check = Nav::headCheck(head);
        memcpy(&undated[at], &head, sizeof head);
        at += head.frameLength;
    }
    const std::string copy = convertStream(SC_NAV_STREAM, undated);
    ASSERT_GT(copy.size(), sizeof head);
    memcpy(&head, copy.data(), sizeof head);
    EXPECT_LT(Nav::unpackDate(head.date).tm_year, 163);
}

TEST(Api, tellsOfInputThatIsNoStream) {
    TempFolder folder;
    for (const std::string& input :
         {std::string(100000, 'x'), std::string("short"), std::string()}) {
        SCHANDLE handle;
        ASSERT_EQ(SC_OpenFile(SC_MP4, folder.path("a").c_str(), 1, &handle), 0);
        feed(handle, input);
        EXPECT_EQ(SC_EndInput(handle), input.empty() ? 0 : SCERR_Format);
        EXPECT_EQ(SC_Close(handle), 0);
        for (SC_TYPE type : {SC_TS, SC_PS, SC_RTP, SC_FLV_STREAM}) {
            ASSERT_EQ(SC_Open(type, collect, nullptr, &handle), 0);
            feed(handle, input);
            EXPECT_EQ(SC_EndInput(handle), input.empty() ? 0 : SCERR_Format);
            EXPECT_EQ(SC_Close(handle), 0);
        }
    }
    // A picture that waits for the next one is no such input.
    const SourceStream picture = makeVideo({.count = 1});
    convertStream(SC_TS, convertStream(SC_TS, navOf({&picture})));
}

// Its format is known only at the end.
TEST(Api, convertsARawStreamOfFewPictures) {
    TempFolder folder;
    const SourceStream clip = makeVideo({.count = 3});
    std::string output;
    SCHANDLE handle;
    ASSERT_EQ(SC_Open(SC_TS, collect, &output, &handle), 0);
    feed(handle, std::string(clip.bytes.begin(), clip.bytes.end()));
    EXPECT_EQ(SC_EndInput(handle), 0);
    EXPECT_EQ(SC_Close(handle), 0);
    EXPECT_EQ(decodedPictures(folder.write("a.ts", output), "-v error"), clip.decoded);
}

TEST(Api, tellsOfInputThatTheTargetCannotHold) {
    TempFolder folder;
    SCHANDLE handle;
    ASSERT_EQ(SC_OpenFile(SC_WAV_FILE, folder.path("a").c_str(), 1, &handle), 0);
    EXPECT_EQ(feed(handle, source()), 0);
    EXPECT_EQ(SC_EndInput(handle), SCERR_NoOutPut);
    EXPECT_EQ(SC_Close(handle), 0);

    const SourceStream jpeg = makeVideo({.codec = "mjpeg", .count = 3});
    for (SC_TYPE type : {SC_TS, SC_FLV_STREAM, SC_ASF_STREAM}) {
        std::string output;
        ASSERT_EQ(SC_Open(type, collect, &output, &handle), 0);
        EXPECT_EQ(feed(handle, navOf({&jpeg})), 0);
        EXPECT_EQ(SC_EndInput(handle), output.empty() ? int{SCERR_NoOutPut} : 0);
        EXPECT_EQ(output.empty(), type != SC_ASF_STREAM);
        EXPECT_EQ(SC_Close(handle), 0);
    }
}

// At an impossible rate or sample size, a moment of sound would fill the disk, or end the host.
TEST(Api, leavesOutSoundOfAnImpossibleFormat) {
    using namespace Norvale::Media;
    const SourceStream sound =
        makeAudio({.codec = "pcm_s16le", .sampleRate = 8000, .seconds = 1.2});
    Packager avi(Norvale::Avpack::SG_STREAM_TYPE_AVI), wav(Norvale::Avpack::SG_STREAM_TYPE_WAV);
    const std::string file = avi.write(interleave({&video(), &sound}));
    const std::string soundFile = wav.write(sound.frames);
    TempFolder folder;
    constexpr size_t kAviFormat = 1328, kWavFormat = 20;
    Avi_WaveFormat none = recordAt<Avi_WaveFormat>(file, kAviFormat), slow = none, fast = none,
                   wide = none, manyALaw = none;
    none.wBitsPerSample = 4;
    slow.nSamplesPerSec = 7;
    fast.nSamplesPerSec = 2'000'000'000;
    wide.nChannels = manyALaw.nChannels = 65535;
    manyALaw.wFormatTag = 6;
    manyALaw.wBitsPerSample = 8;
    for (const Avi_WaveFormat& format : {none, slow, fast, wide, manyALaw}) {
        std::string damaged = file;
        std::memcpy(&damaged[kAviFormat], &format, sizeof format);
        for (const SC_TYPE type : {SC_AVI_FILE, SC_ASF_FILE}) {
            convertToFile(type, damaged, folder.path("out"));
            EXPECT_EQ(decodedPictures(folder.path("out")), video().decoded);
            EXPECT_LT(std::filesystem::file_size(folder.path("out")), 2 * file.size());
        }
        if (format.wBitsPerSample != 16) continue;  // WAV files are read as 8 or 16 bits
        damaged = soundFile;
        std::memcpy(&damaged[kWavFormat], &format, 16);
        SCHANDLE handle;
        ASSERT_EQ(SC_OpenFile(SC_WAV_FILE, folder.path("out").c_str(), 1, &handle), 0);
        feed(handle, damaged);
        EXPECT_EQ(SC_EndInput(handle), SCERR_Format);
        SC_Close(handle);
    }
}

TEST(Api, letsACallbackCloseItsHandle) {
    for (SC_TYPE type : {SC_TS, SC_RTP, SC_NAV_STREAM}) {
        struct Host {
            SCHANDLE handle = nullptr;
            int calls = 0;
        } host;
        auto closeIt = [](unsigned char*, int, void* user) {
            auto& host = *static_cast<Host*>(user);
            ++host.calls;
            EXPECT_EQ(SC_Close(host.handle), 0);
        };
        ASSERT_EQ(SC_Open(type, closeIt, &host, &host.handle), 0);
        std::string stream = source();
        SC_InputData(host.handle, reinterpret_cast<unsigned char*>(stream.data()),
                     static_cast<int>(stream.size()));
        EXPECT_EQ(host.calls, 1);
    }
}

TEST(Api, tellsOfAFullDiskAndEndsTheFile) {
    TempFolder folder;
    const std::string path = folder.path("out");
    source();
    for (SC_TYPE type : {SC_TS, SC_PS, SC_MP4, SC_MOV, SC_FLV, SC_NAV_FILE, SC_AVI_FILE}) {
        SCOPED_TRACE(type);
        {
            FullDisk disk(20000);
            SCHANDLE handle;
            ASSERT_EQ(SC_OpenFile(type, path.c_str(), 1, &handle), 0);
            EXPECT_EQ(feed(handle, source()), SCERR_FileWrite);
            EXPECT_EQ(SC_EndInput(handle), SCERR_FileWrite);
            EXPECT_EQ(SC_Close(handle), 0);
        }
        if (type == SC_NAV_FILE) continue;  // ffmpeg doesn't read it
        const std::string options = type == SC_PS ? "-v error -f mpeg" : "-v error";
        const std::vector<std::string> pictures = decodedPictures(path, options);
        EXPECT_GT(pictures.size(), 1u);
        EXPECT_TRUE(
            std::ranges::equal(pictures, std::views::take(video().decoded, pictures.size())));
    }
}

TEST(Api, givesStreamsPieceByPiece) {
    struct Pieces {
        std::string all;
        int count = 0;
    };
    auto count = [](unsigned char* data, int length, void* user) {
        auto& pieces = *static_cast<Pieces*>(user);
        collect(data, length, &pieces.all);
        ++pieces.count;
    };
    auto convert = [&](SC_TYPE type, const std::string& stream) {
        Pieces pieces;
        SCHANDLE handle;
        EXPECT_EQ(SC_Open(type, count, &pieces, &handle), 0);
        feed(handle, stream);
        EXPECT_EQ(SC_EndInput(handle), 0);
        SC_Close(handle);
        return pieces;
    };
    EXPECT_EQ(convert(SC_TS, source()).count, 30);  // one call for each frame

    // Nothing comes before the first key picture, which is the eleventh here.
    EXPECT_EQ(convert(SC_TS, source().substr(source().find("NVAV", 4))).count, 20);

    TempFolder folder;
    const std::string flv = folder.write("a.flv", convert(SC_FLV_STREAM, source()).all);
    EXPECT_EQ(decodedPictures(flv), video().decoded);
    EXPECT_EQ(convert(SC_NAV_STREAM, source()).count, 30);

    // A raw stream tells no times: there the clock follows the frame rate.
    const std::string raw(video().bytes.begin(), video().bytes.end());
    for (const std::string& stream : {source(), raw}) {
        const std::string rtp = convert(SC_RTP, stream).all;
        uint32_t time = 0;
        for (size_t at = 0, number = 1; at < rtp.size(); ++number) {
            const auto* packet = reinterpret_cast<const uint8_t*>(&rtp[at]);
            ASSERT_EQ(packet[2], 0x80);
            ASSERT_EQ(Norvale::Media::readBe16(packet + 4), number & 0xFFFF);
            time = Norvale::Media::readBe32(packet + 6);
            at += 2 + Norvale::Media::readBe16(packet);
        }
        EXPECT_NEAR(time, 27 * 3600, 2 * 3600);
    }
}

}  // namespace
