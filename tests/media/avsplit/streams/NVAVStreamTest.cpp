#include "media/avsplit/streams/NVAVStream.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <condition_variable>
#include <cstring>
#include <functional>
#include <mutex>

#include "media/common/NavFormat.h"
#include "tests/media/avsplit/AnyCut.h"
#include "tests/support/Bytes.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/Packager.h"

namespace Norvale::Avsplit {
namespace {

namespace Nav = Media::Nav;

std::span<const uint8_t> spanOf(const std::string& text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

// A frame as cameras write it.
std::string nvav(uint8_t type, uint32_t sequence, const std::string& records,
                 const std::string& payload, uint8_t subType = 0) {
    Nav::FrameHead head{};
    head.tag = Nav::kHeadTag;
    head.type = type;
    head.subType = subType;
    head.sequence = sequence;
    head.frameLength = static_cast<uint32_t>(32 + records.size() + payload.size());
    head.extensionLength = static_cast<uint8_t>(records.size());
    head.check = Nav::headCheck(head);
    const Nav::FrameTail tail{Nav::kTailTag, head.frameLength};
    return std::string(reinterpret_cast<const char*>(&head), sizeof head) + records + payload +
           std::string(reinterpret_cast<const char*>(&tail), sizeof tail);
}

// The frames of a stream, which must not depend on how it is cut.
std::vector<OwnedFrame> parse(const std::string& stream) {
    EXPECT_EQ(differencesByCut(SP_STREAM_TYPE_NVSTD, spanOf(stream), 5), "");
    return parseInBlocks(SP_STREAM_TYPE_NVSTD, spanOf(stream), {stream.size()});
}

std::vector<int> errorsOf(const std::string& stream) {
    std::vector<int> errors;
    for (const OwnedFrame& frame : parse(stream)) errors.push_back(frame.info.errorFlags);
    return errors;
}

TEST(NVAVStream, GivesBackWhatThePackagerTook) {
    using namespace Avpack;
    std::string payload = "picture";
    SGBlockInfo blocks[2] = {{1, 2, 3, 4, 5, 6}, {7, 8, 9, 10, 11, 12}};
    SGFrameInfo video{};
    video.struct_size = sizeof video;
    video.frame_pointer = reinterpret_cast<uint8_t*>(payload.data());
    video.frame_size = static_cast<uint32_t>(payload.size());
    video.frame_type = SG_FRAME_TYPE_VIDEO;
    video.frame_encode = SG_ENCODE_VIDEO_NV_H264;
    video.frame_time = 1234;
    video.frame_data = 1'500'000'000;
    video.width = 1366;
    video.heigth = 768;
    video.frame_rate = 30;
    video.deinter_lace = 1;
    video.split_info = {1, 2, 1, blocks};
    video.rotation_angle = 90;
    video.company_type = 7;
    video._3rdstream_header_length = 40;
    SGFrameInfo next = video;
    next.frame_sub_type = SG_FRAME_SUB_TYPE_P;
    next.split_info = {};
    SGFrameInfo sound = video;
    sound.frame_type = SG_FRAME_TYPE_AUDIO;
    sound.frame_encode = SG_ENCODE_AUDIO_AAC;
    sound.sample_rate = 44100;
    sound.channels = 2;
    sound.bit_rate = 32000;
    SGFrameInfo data = next;
    data.frame_type = SG_FRAME_TYPE_EXT;
    data.frame_sub_type = 10;

    Packager nav(SG_STREAM_TYPE_NAV);
    const std::string stream = nav.write(std::vector<SGFrameInfo>{video, next, sound, data});
    std::vector<OwnedFrame> frames = parse(stream);
    ASSERT_EQ(frames.size(), 4u);
    for (const OwnedFrame& frame : frames) {
        EXPECT_EQ(frame.info.errorFlags, 0);
        EXPECT_EQ(frame.info.streamType, SP_STREAM_TYPE_NVSTD);
        EXPECT_EQ(std::string(frame.stream.begin(), frame.stream.end()), payload);
        EXPECT_EQ(frame.info.timeStamp, 1234);
        EXPECT_EQ(frame.info.companyType, 7);
        EXPECT_EQ(frame.info.tpStreamHeaderLen, 40);
        std::tm date{};
        time_t seconds = 1'500'000'000;
        localtime_r(&seconds, &date);
        EXPECT_EQ(frame.info.frameTime.nYear, 2017);
        EXPECT_EQ(frame.info.frameTime.nHour, date.tm_hour);
        EXPECT_EQ(frame.info.frameTime.nSecond, date.tm_sec);
    }
    for (int i : {0, 1}) {
        const SP_FRAME_INFO& picture = frames[static_cast<size_t>(i)].info;
        EXPECT_EQ(picture.frameType, SP_FRAME_TYPE_VIDEO);
        EXPECT_EQ(picture.frameSubType, i);
        EXPECT_EQ(picture.frameSeq, i + 1);
        EXPECT_EQ(picture.frameEncodeType, SP_ENCODE_VIDEO_NV_H264);
        EXPECT_EQ(picture.width, 1366);
        EXPECT_EQ(picture.height, 768);
        EXPECT_EQ(picture.frameRate, 30);
        EXPECT_EQ(picture.deinterlace, SP_DEINTERLACE_SINGLE);
        EXPECT_EQ(picture.rotationAngle, i ? 0 : 90);
    }
    const SP_FRAME_INFO& split = frames[0].info;
    EXPECT_EQ(split.n_slice, 2);
    EXPECT_EQ(split.m_slice, 1);
    EXPECT_EQ(split.srcPicWidth, 1366);
    ASSERT_EQ(split.sliceInfoLength, sizeof blocks);
    EXPECT_EQ(std::memcmp(&frames[0].frame[split.sliceInfoOffset], blocks, sizeof blocks), 0);

    EXPECT_EQ(frames[2].info.frameType, SP_FRAME_TYPE_AUDIO);
    EXPECT_EQ(frames[2].info.frameEncodeType, SP_ENCODE_AUDIO_AAC);
    EXPECT_EQ(frames[2].info.samplesPerSec, 44100);
    EXPECT_EQ(frames[2].info.channels, 2);
    EXPECT_EQ(frames[2].info.bitsPerSample, 16);
    EXPECT_EQ(frames[2].info.audioBitrate, 32000u);
    EXPECT_EQ(frames[3].info.frameType, SP_FRAME_TYPE_DATA);
    EXPECT_EQ(frames[3].info.frameSubType, SP_FRAME_SUB_TYPE_DATA_GPS);
}

TEST(NVAVStream, ReadsEveryExtensionRecord) {
    using Info = SP_FRAME_INFO;
    struct {
        const char* records;
        std::function<bool(const Info&)> holds;
    } cases[] = {
        {"80 02 58 48",
         [](const Info& f) { return f.width == 704 && f.height == 576 && f.deinterlace == 0; }},
        {"82 03 00 00 56 05 00 03",
         [](const Info& f) { return f.width == 1366 && f.height == 768 && f.deinterlace == 2; }},
        {"81 00 05 0F",
         [](const Info& f) {
             return f.frameEncodeType == SP_ENCODE_VIDEO_JPEG && f.mediaFlag == 5 &&
                    f.frameRate == 15;
         }},
        {"80 01 58 48 81 00 02 19",  // these encodings are never interlaced
         [](const Info& f) { return f.mediaFlag == 2 && f.deinterlace == 2; }},
        {"8A 00 63 00 75 00 05 00",
         [](const Info& f) {
             return f.frameEncodeType == 0 && f.mediaFlag == 15 && f.rateValue == 117 &&
                    f.rateDenominator == 5;
         }},
        {"83 01 0A 02",
         [](const Info& f) {
             return f.channels == 1 && f.frameEncodeType == SP_ENCODE_AUDIO_G711U &&
                    f.samplesPerSec == 8000 && f.bitsPerSample == 16;
         }},
        {"8C 08 02 07 63 01 00 00",
         [](const Info& f) {
             return f.channels == 2 && f.samplesPerSec == 8000 && f.bitsPerSample == 8 &&
                    f.audioBitrate == 16000;
         }},
        {"84 01 02 03 85 01 02 03",
         [](const Info& f) {
             return f.customChangeInfo.chType == 1 && f.customChangeInfo.chLength == 2 &&
                    f.customChangeInfo.chValue == 3;
         }},
        {"89 01 00 00",
         [](const Info& f) {
             return f.nEncryptType == SP_ENCRYPT_DES && f.nEncryptLen == f.streamLen;
         }},
        {"95 00 04 00 28 00 00 00",
         [](const Info& f) {
             return f.nEncryptType == SP_ENCRYPT_AES && f.encryptOffset == 4 && f.nEncryptLen == 40;
         }},
        {"8B 5A 00 00", [](const Info& f) { return f.rotationAngle == 90; }},
        {"91 01 02 03 00 00 00 00",
         [](const Info& f) {
             return f.fishEyeGain == 1 && f.fishEyeDenoiseLevel == 2 && f.fishInstallStyle == 3;
         }},
        {"9A 01 02 00 03 00 04 01",
         [](const Info& f) {
             return f.fishEyeCorrectMode == 1 && f.fishEyeCircleX == 2 && f.fishEyeCircleY == 3 &&
                    f.fishEyeRadius == 260;
         }},
        {"93 01 02 03 04 00 00 00",
         [](const Info& f) {
             return f.fogThrough.bIsExist == 1 && f.fogThrough.nMode == 1 &&
                    f.fogThrough.nIntension == 2 && f.fogThrough.nAirLightMode == 3 &&
                    f.fogThrough.nAirLightIntesion == 4;
         }},
        {"94 03 01 00",
         [](const Info& f) {
             return f.streamType == SP_STREAM_TYPE_SVC && f.allLevels == 3 && f.levelOrder == 1;
         }},
        {"96 04 02 00", [](const Info& f) { return f.totalChannels == 4 && f.curChannel == 2; }},
        {"9B 01 02 03 04 00 00 00",
         [](const Info& f) {
             return f.ratioWidth == 1 && f.ratioHeigth == 2 && f.ratioEncodeWidth == 3 &&
                    f.ratioEncodeHeight == 4;
         }},
        {"9C 01 02 00 03 00 00 01 'key' 8B 5A 00 00",
         [](const Info& f) {
             return f.digtalSignatureSamplenlen == 0x201 && f.digtalSignatureEncdeclen == 3 &&
                    f.digtalSignatureDigestType == 1 && f.digtalSignatureEncryptType == 0 &&
                    f.rotationAngle == 90;
         }},
        {"B0 0C 34 12 00 00 00 04 'abcd' 8B 5A 00 00",
         [](const Info& f) {
             return f.svacEncryptDataLen == 0x1234 && f.svacEncryptKeyLen == 4 &&
                    f.rotationAngle == 90;
         }},
        // Walks that cannot go on: a record without length, and records that reach too far.
        {"B0 00 00 00 00 00 00 09 8B 5A 00 00",
         [](const Info& f) { return f.rotationAngle == 0 && f.svacEncryptKeyLen == 0; }},
        {"9C 00 00 00 FF FF 00 00", [](const Info& f) { return f.digtalSignatureEncdeclen == 0; }},
        {"99 FF FF 00 00 00 00 00", [](const Info& f) { return f.n_slice == 0; }},
    };
    for (const auto& c : cases) {
        std::vector<OwnedFrame> frames =
            parse(nvav(Nav::kVideoI, 1, bytes(c.records), std::string(50, 'x')));
        ASSERT_EQ(frames.size(), 1u) << c.records;
        EXPECT_EQ(frames[0].info.errorFlags, 0) << c.records;
        EXPECT_TRUE(c.holds(frames[0].info)) << c.records;
    }
}

TEST(NVAVStream, TellsDamage) {
    const std::string check = bytes("88 03 00 00 00 00 00 00");
    const std::string good = nvav(Nav::kAudio, 1, check, bytes("01 00 00 00 02"));
    auto changed = [&](size_t at) {
        std::string frame = good;
        ++frame[at < good.size() ? at : good.size() + at];
        return frame;
    };
    auto length = [&](uint32_t value) {
        std::string frame = good;
        Nav::FrameHead head;
        std::memcpy(&head, frame.data(), sizeof head);
        head.frameLength = value;
        head.check = Nav::headCheck(head);
        return frame.replace(0, sizeof head, reinterpret_cast<char*>(&head), sizeof head);
    };
    const std::string lost = nvav(Nav::kVideoI, 5, "", "x") + nvav(Nav::kVideoP, 6, "", "x") +
                             nvav(Nav::kVideoP, 6, "", "x") + nvav(Nav::kVideoP, 9, "", "x");
    struct {
        const char* what;
        std::string stream;
        std::vector<int> errors;
    } cases[] = {
        {"two good frames", good + good, {0, 0}},
        {"an input that begins inside a frame", good.substr(10) + good, {5, 0}},
        {"a wrong head sum", changed(23) + good, {2, 5, 0}},
        {"a length that leaves no room for the frame's parts", length(39) + good, {2, 5, 0}},
        {"a length beyond all reason", length(0x1400000) + good, {2, 5, 0}},
        {"a length that is too small by one", length(44) + good, {2, 0}},
        {"a tail with another length", changed(good.size() - 4) + good, {11, 0}},
        {"a changed payload", changed(32) + good, {4, 0}},
        {"lost pictures", lost, {0, 0, 0, 7, 0}},
        {"a frame cut off where another recording begins",
         nvav(Nav::kVideoP, 1, "", std::string(99, 'x')).substr(0, 60) + good + good + good,
         {2, 0, 0, 0}},
        {"a frame cut off by the end", good + good.substr(0, 40), {0}},
    };
    for (const auto& c : cases) EXPECT_EQ(errorsOf(c.stream), c.errors) << c.what;
    for (size_t kept = 1; kept < good.size(); ++kept)
        EXPECT_EQ(std::ranges::count(errorsOf(good.substr(0, kept) + good + good), 0), 2) << kept;
    EXPECT_EQ(parse(lost)[3].info.frameSeq, 8);
}

TEST(NVAVStream, TakesWatermarksOutOfTheirHead) {
    auto marked = [](const std::string& crc, const std::string& length) {
        return parse(nvav(Nav::kData, 1, "", "TEXT" + bytes(crc + length) + "123456789", 6)).at(0);
    };
    OwnedFrame good = marked("26 39 F4 CB", "09 00 00 00");
    EXPECT_EQ(good.info.errorFlags, 0);
    EXPECT_EQ(good.info.frameSubType, SP_FRAME_SUB_TYPE_WATERMARK_TEXT);
    EXPECT_EQ(std::string(good.stream.begin(), good.stream.end()), "123456789");
    EXPECT_EQ(marked("26 39 F4 CC", "09 00 00 00").info.errorFlags, SP_ERROR_FLAGS_WATERMARK);
    OwnedFrame tooLong = marked("26 39 F4 CB", "FF FF FF FF");
    EXPECT_EQ(tooLong.info.errorFlags, SP_ERROR_FLAGS_WATERMARK);
    EXPECT_EQ(tooLong.stream.size(), 9u);
    EXPECT_EQ(parse(nvav(Nav::kData, 1, "", "TEXT", 6)).at(0).info.errorFlags,
              SP_ERROR_FLAGS_WATERMARK);
}

// 44 payload bytes, of which "offset, length" are encrypted with a key of zeros.
std::string encryptedFrame(const std::string& plain, uint8_t offset, uint8_t length) {
    std::string payload = plain;
    CSPAes aes;
    const unsigned char key[16] = {};
    aes.SetKey(key, sizeof key);
    auto* range = reinterpret_cast<unsigned char*>(&payload[offset]);
    unsigned size = std::min<unsigned>(length, static_cast<unsigned>(payload.size()) - offset);
    aes.Encrypt(range, size, range, size);
    std::string record = bytes("95 00 00 00 00 00 00 00");
    record[2] = static_cast<char>(offset);
    record[4] = static_cast<char>(length);
    return nvav(Nav::kVideoI, 1, record + bytes("9C 00 00 00 02 00 00 00 'ab'"), payload);
}

TEST(NVAVStream, DecryptsTheRangeThatAFrameNames) {
    const std::string plain = "0123456789abcdefghijklmnopqrstuvwxyzABCDEFGH";
    unsigned char key[16] = {};
    for (uint8_t length : {40, 255}) {  // the second reaches beyond the payload
        std::string stream = encryptedFrame(plain, 4, length);
        EXPECT_NE(stream.find("0123"), std::string::npos);
        EXPECT_EQ(stream.find("4567"), std::string::npos);
        void* parser = SP_CreateAvsplitEx(SP_STREAM_TYPE_NVSTD, 0);
        EXPECT_EQ(SP_StreamEncryptKey(parser, 1, key, 16), SP_SUCCESS);
        const std::string given = stream;
        auto* data = reinterpret_cast<unsigned char*>(stream.data());
        EXPECT_EQ(SP_ParseData(parser, data, static_cast<int>(stream.size())), SP_SUCCESS);
        EXPECT_EQ(stream, given);  // is the caller's
        SP_FRAME_INFO frame;
        ASSERT_EQ(SP_GetOneFrame(parser, &frame), SP_SUCCESS);
        EXPECT_EQ(std::string(reinterpret_cast<char*>(frame.streamPointer), 44), plain);
        EXPECT_EQ(std::memcmp(frame.digtalSignatureEncdecDataPtr, "ab", 2), 0);
        SP_Destroy(parser);
    }
}

TEST(NVAVStream, DecryptsFramesReadBackFromAFile) {
    const std::string plain = "0123456789abcdefghijklmnopqrstuvwxyzABCDEFGH";
    TempFolder folder;
    std::string path =
        folder.write("a.nvav", encryptedFrame(plain, 0, 32) + encryptedFrame(plain, 4, 40));
    struct Done {
        std::mutex mutex;
        std::condition_variable changed;
        bool done = false;
    } done;
    auto onIndex = [](void*, SP_FRAME_INFO* frame, SP_INDEX_INFO*, int, void* user) {
        auto& done = *static_cast<Done*>(user);
        std::lock_guard lock(done.mutex);
        done.done = !frame;
        done.changed.notify_all();
        return 0;
    };
    void* parser = SP_CreateFileParserEx(SP_STREAM_TYPE_NVSTD, path.c_str(), onIndex, &done);
    ASSERT_NE(parser, nullptr);
    unsigned char key[16] = {};
    EXPECT_EQ(SP_FileEncryptKey(parser, 1, key, 16), SP_SUCCESS);  // while the file is parsed
    {
        std::unique_lock lock(done.mutex);
        done.changed.wait(lock, [&] { return done.done; });
    }
    for (int i : {1, 0}) {
        SP_INDEX_INFO index;
        SP_FRAME_INFO frame;
        ASSERT_EQ(SP_GetOneIndex(parser, i, &index, nullptr), SP_SUCCESS);
        ASSERT_EQ(SP_GetFrameByIndex(parser, &index, &frame), SP_SUCCESS);
        EXPECT_EQ(std::string(reinterpret_cast<char*>(frame.streamPointer), 44), plain);
        EXPECT_EQ(std::memcmp(frame.digtalSignatureEncdecDataPtr, "ab", 2), 0);
    }
    SP_Destroy(parser);
}

TEST(NVAVStream, DescribesASingleFrame) {
    std::string bytesOfFrame = nvav(Nav::kVideoI, 1, bytes("80 02 58 48"), "payload");
    CNVAVStream analyzer;
    SP_INDEX_INFO index{};
    auto parseCut = [&](size_t size, SP_FRAME_INFO& frame) {
        frame = {};
        frame.framePointer = reinterpret_cast<unsigned char*>(bytesOfFrame.data());
        frame.frameLen = static_cast<int>(size);
        return analyzer.ParseData(&index, &frame);
    };
    SP_FRAME_INFO frame;
    ASSERT_EQ(parseCut(bytesOfFrame.size(), frame), SP_SUCCESS);
    EXPECT_EQ(std::string(reinterpret_cast<char*>(frame.streamPointer),
                          static_cast<size_t>(frame.streamLen)),
              "payload");
    EXPECT_EQ(frame.width, 704);
    ASSERT_EQ(parseCut(31, frame), SP_SUCCESS);  // three bytes of the payload are there
    EXPECT_EQ(frame.streamLen, 3);
    EXPECT_EQ(parseCut(27, frame), SP_ERROR_PARAMETER);
    EXPECT_EQ(parseCut(23, frame), SP_ERROR_PARAMETER);
    EXPECT_EQ(analyzer.ParseData(nullptr, &frame), SP_ERROR_PARAMETER);
    bytesOfFrame[0] = 'X';
    EXPECT_EQ(parseCut(bytesOfFrame.size(), frame), SP_ERROR_PARAMETER);
}

}  // namespace
}  // namespace Norvale::Avsplit
