#include <gtest/gtest.h>
#include <sys/resource.h>

#include <algorithm>

#include "media/avsplit/api/ToldFrame.h"
#include "media/avsplit/streams/PesPacket.h"
#include "media/common/PesTimestamp.h"
#include "tests/media/avsplit/InterlacedH264.h"
#include "tests/media/avsplit/streams/ContainerFrames.h"
#include "tests/media/avsplit/streams/Packs.h"
#include "tests/support/media/Samples.h"

namespace {

TEST(TsStream, hasTheFramesThatFfmpegHasWritten) {
    for (const char* name : {"h264_aac.ts", "h265_mp2.ts", "mpeg4_mp2.ts"}) {
        SCOPED_TRACE(name);
        const std::vector<uint8_t> stream = sample(name);
        const std::vector<OwnedFrame> frames =
            parseInBlocks(SP_STREAM_TYPE_UNKNOWN, stream, {stream.size()});
        expectPictures(frames, videoOf(samplePath(name)), Stamp::kNext);
        expectSound(frames, soundOf(samplePath(name)), Stamp::kNext);
        EXPECT_EQ(differencesByCut(SP_STREAM_TYPE_TS, stream, 1), "");
    }
}

TEST(MpegStreams, forgetCutPicturesWhenCleared) {
    const std::pair<int, const char*> streams[] = {{SP_STREAM_TYPE_TS, "h264_aac.ts"},
                                                   {SP_STREAM_TYPE_PS, "h264_mp2.ps"},
                                                   {SP_STREAM_TYPE_VOB, "mpeg2_mp2.vob"}};
    for (const auto& [type, name] : streams)
        EXPECT_TRUE(beginsAnewWhenCleared(type, sample(name), 70'000)) << name;
}

// The rates that packets of these times give, one after the other.
std::vector<int> ratesOf(const std::vector<std::pair<uint64_t, uint64_t>>& ptsAndDts) {
    using namespace Norvale::Media;
    using namespace Norvale::Avsplit;
    PesClock clock;
    std::vector<int> rates;
    for (const auto& [pts, dts] : ptsAndDts) {
        unsigned char packet[19] = {0, 0, 1, 0xE0, 0, 0, 0x80, 0x80, 5};
        if (dts) packet[7] = 0xC0, packet[8] = 10;
        uint8_t* const to = writePesTimestamp(packet + 9, PesTimestampPrefix::PtsAlone, pts);
        writePesTimestamp(to, PesTimestampPrefix::Dts, dts);
        rates.push_back(CPESPacket(packet).GetRate(clock));
    }
    return rates;
}

// Packets of B pictures tell no time of decoding: it is that of showing them.
TEST(PesPacket, givesTheRateOfPicturesOutOfOrder) {
    const uint64_t step = 3600;
    EXPECT_EQ(ratesOf({{11 * step, 10 * step},
                       {14 * step, 11 * step},
                       {12 * step, 0},
                       {13 * step, 0},
                       {17 * step, 14 * step}}),
              (std::vector{-1, 25, 25, 25, 25}));
}

// Many clocks count milliseconds, and others jitter.
TEST(PesPacket, givesTheRateThatIsMeant) {
    constexpr std::pair<uint64_t, int> kSteps[] = {{3600, 25}, {3601, 25}, {6030, 15}, {5940, 15},
                                                   {15030, 6}, {18018, 5}, {7200, 12}, {3750, 24},
                                                   {3754, 23}, {3003, 29}, {3060, 29}, {2970, 30},
                                                   {1502, 59}, {1500, 60}, {90000, 1}, {120000, 0}};
    for (const auto& [step, rate] : kSteps)
        EXPECT_EQ(ratesOf({{90000, 0}, {90000 + step, 0}}).back(), rate) << step;
}

TEST(TsStream, givesBackWhatThePackagerWasGiven) {
    const SourceStream video = makeVideo({.encoder = "-slices 3"}),
                       sound = makeAudio({.codec = "mp2", .sampleRate = 16000});
    const std::vector<uint8_t> stream = packed("ts", interleave({&video, &sound}));
    std::vector<OwnedFrame> frames = parseInBlocks(SP_STREAM_TYPE_TS, stream, {1400});
    // It puts a delimiter in front of each picture.
    for (OwnedFrame& frame : frames) {
        if (frame.info.frameType != SP_FRAME_TYPE_VIDEO) continue;
        frame.stream.erase(frame.stream.begin(), frame.stream.begin() + 6);
        frame.info.streamLen -= 6;
    }
    expectPictures(frames, video);
    expectSound(frames, sound);
}

// A transport packet; what the payload leaves is filled by the adaptation field.
std::string packet(int pid, bool beginsUnit, const std::string& payload) {
    const size_t stuffing = 184 - payload.size();
    std::string text = '\x47' + bigEndian(beginsUnit << 14 | pid, 2);
    if (stuffing == 0) return text + '\x10' + payload;
    text += (payload.empty() ? '\x20' : '\x30') + bigEndian(stuffing - 1, 1);
    if (stuffing > 1) text += '\0' + std::string(stuffing - 2, '\xFF');
    return text + payload;
}

// The tables of a program with these {stream type, PID}, its map in PID 32.
std::string tables(const std::vector<std::pair<int, int>>& streams) {
    std::string map;
    for (auto [type, pid] : streams)
        map += bigEndian(type, 1) + bigEndian(0xE000 | pid, 2) + bytes("F000");
    return packet(0, true, bytes("00 00 B00D 0001 C1 00 00 0001 E020 00000000")) +
           packet(32, true,
                  bytes("00 02") + bigEndian(0xB000 | (13 + map.size()), 2) +
                      bytes("0001 C1 00 00 E021 F000") + map + std::string(4, '\0'));
}

// One packet of pictures with all that carries it.
std::string pesPackets(int64_t pts, const std::string& payload) {
    std::string packets;
    const std::string whole = pes(0xE0, pts, payload);
    for (size_t i = 0; i < whole.size(); i += 184)
        packets += packet(33, i == 0, whole.substr(i, 184));
    return packets;
}

std::vector<OwnedFrame> parse(const std::string& stream) {
    EXPECT_EQ(differencesByCut(SP_STREAM_TYPE_TS, toStream(stream), 1), "");
    return parseInBlocks(SP_STREAM_TYPE_TS, toStream(stream), {stream.size()});
}

std::vector<Norvale::Avsplit::Told> timesIn(std::string stream) {
    std::vector<Norvale::Avsplit::Told> times(1);
    void* parser = SP_CreateAvsplitEx(SP_STREAM_TYPE_TS, 0);
    SP_ParseData(parser, reinterpret_cast<uint8_t*>(stream.data()),
                 static_cast<int>(stream.size()));
    SP_FlushBuffer(parser);
    for (SP_FRAME_INFO frame; SP_GetToldFrame(parser, &frame, &times.back()) == SP_SUCCESS;)
        times.emplace_back();
    SP_Destroy(parser);
    times.pop_back();
    return times;
}

// A packet may hold a part of a picture, several ones, and what is left of another. Its time is
// that of the first one that begins there.
TEST(TsStream, findsPicturesWhereverPacketsBegin) {
    constexpr int kPicture = 3600;
    const SourceStream h264 = makeVideo({.encoder = "-slices 3"}),
                       h265 = makeVideo({.codec = "hevc"});
    for (const SourceStream* video : {&h264, &h265}) {
        const std::string bytes(video->bytes.begin(), video->bytes.end());
        for (size_t size : {900, 10000, 1000000}) {
            std::string stream = tables({{video == &h264 ? 0x1B : 0x24, 33}});
            size_t told = 0;
            for (size_t at = 0, next = 0, begin = 0; at < bytes.size(); at += size) {
                const bool hasTime = begin < std::min(at + size, bytes.size());
                stream +=
                    pesPackets(hasTime ? int64_t(next + 1) * kPicture : -1, bytes.substr(at, size));
                told += hasTime;
                for (; begin < at + size; ++next)
                    begin += next < video->frames.size() ? video->frames[next].frame_size : size;
            }
            expectPictures(parse(stream), *video, Stamp::kAny);
            for (size_t i = 0; const Norvale::Avsplit::Told& times : timesIn(stream)) {
                ++i;
                if (!times.shown) continue;
                EXPECT_EQ(*times.shown, static_cast<int64_t>(i) * kPicture);
                --told;
            }
            EXPECT_EQ(told, 0u);
        }
    }
}

TEST(TsStream, givesAPictureTheTimeOfItsHeaders) {
    const std::string headers = h264Pictures(""),
                      picture = h264Pictures("F").substr(headers.size());
    const std::string stream =
        tables({{0x1B, 33}}) + pesPackets(3600, headers) + pesPackets(-1, picture);
    EXPECT_EQ(timesIn(stream).at(0).shown, 3600);
}

// ffmpeg leaves the first zero of a start code to the packet before when it copies H.265.
TEST(TsStream, givesAPictureTheTimeOfAPacketBehindItsFirstZero) {
    const size_t headers = h264Pictures("").size();
    const std::string first = h264Pictures("DF"), begin = first.substr(0, headers + 10),
                      picture = first.substr(headers + 1) + '\0';
    std::string stream = tables({{0x1B, 33}}) + pesPackets(3600, begin) +
                         pesPackets(-1, first.substr(begin.size()) + '\0');
    for (int i = 2; i <= 5; ++i) stream += pesPackets(i * 3600, picture);
    std::vector<int64_t> shown;
    for (const Norvale::Avsplit::Told& times : timesIn(stream))
        shown.push_back(times.shown.value_or(-1));
    EXPECT_EQ(shown, (std::vector<int64_t>{3600, 7200, 10800, 14400, 18000}));
}

// Of two pictures in a packet, the second may have no more than its first bytes there.
TEST(MpegStreams, takeNoStepOverTwoPicturesForOne) {
    const std::string headers = h264Pictures(""),
                      picture = h264Pictures("I").substr(headers.size());
    for (size_t split = 1; split < 5; ++split) {
        const std::string begin = picture.substr(0, split), rest = picture.substr(split);
        const std::pair<int, std::string> packets[] = {
            {1, headers + picture}, {2, picture + begin}, {4, rest + picture}, {5, picture},
            {6, picture + begin},   {8, rest + picture},  {9, picture}};
        std::string ts = tables({{0x1B, 33}}), ps;
        for (const auto& [time, payload] : packets) {
            ts += pesPackets(time * 6000, payload);
            ps += kPack + pes(0xE0, time * 6000, payload);
        }
        const std::pair<int, std::string> streams[] = {{SP_STREAM_TYPE_TS, ts},
                                                       {SP_STREAM_TYPE_PS, ps}};
        for (const auto& [type, stream] : streams) {
            std::vector<int> rates;
            for (const OwnedFrame& frame : parseInBlocks(type, toStream(stream), {stream.size()}))
                rates.push_back(frame.info.frameRate);
            // 25 stands for an unknown one.
            EXPECT_EQ(rates, (std::vector{15, 25, 25, 15, 15, 25, 25, 15, 15})) << type << split;
        }
    }
}

TEST(TsStream, partsTwoPicturesOfEachPacket) {
    const SourceStream video = makeVideo({.codec = "mpeg4"});
    std::string stream = tables({{0x10, 33}});
    for (size_t i = 0, at = 0; i < video.frames.size(); i += 2) {
        const size_t size = video.frames[i].frame_size + video.frames.at(i + 1).frame_size;
        stream += pesPackets(int64_t(i + 1) * 3600, {&video.bytes[at], &video.bytes[at] + size});
        at += size;
    }
    expectPictures(parse(stream), video, Stamp::kAny);
}

TEST(TsStream, holdsTheBytesOfManyPicturesInAPacketOnce) {
    constexpr int kPictures = 1000;
    std::string pictures;
    for (int i = 0; i < kPictures; ++i) pictures += bytes("00000001 419A") + std::string(2000, 'p');
    const std::string stream = tables({{0x1B, 33}}) + pesPackets(0, pictures);
    const auto memory = [] {
        rusage usage;
        getrusage(RUSAGE_SELF, &usage);
        return usage.ru_maxrss >> 10;
    };
    const long before = memory();
    EXPECT_EQ(parseInBlocks(SP_STREAM_TYPE_TS, toStream(stream), {stream.size()}).size(),
              size_t{kPictures});
    EXPECT_LT(memory() - before, 200);  // MiB
}

TEST(TsStream, takesAPacketOfThousandsOfPicturesForDamaged) {
    std::string pictures;
    for (int i = 0; i < 20'000; ++i) pictures += bytes("000001 41 9A");
    const std::string stream = tables({{0x1B, 33}}) + pesPackets(0, pictures);
    EXPECT_EQ(parseInBlocks(SP_STREAM_TYPE_TS, toStream(stream), {stream.size()}).size(), 1u);
}

TEST(TsStream, describesSoundByItsType) {
    const std::string silence(100, '\xFF');  // looks like the header of AAC
    struct {
        int type, encoding, rate, channels;
        std::string sound;
    } cases[] = {
        {0x91, SP_ENCODE_AUDIO_G711U, 8000, 1, silence},
        {0x03, SP_ENCODE_AUDIO_MP2, 16000, 1, silence},
        {0x0F, SP_ENCODE_AUDIO_AAC, 44100, 2, bytes("FFF1 50 80 02 1F FC") + silence},
        {0x0F, SP_ENCODE_AUDIO_AAC, 16000, 1, "aaaaaaaaaaa"},
        {0x81, SP_ENCODE_AUDIO_AC3, 16000, 1, bytes("0B77 1234 40 41") + silence},
        {0x03, SP_ENCODE_AUDIO_AAC, 44100, 2, bytes("FFF1 50 80 0D 7F FC") + silence},
    };
    for (const auto& [type, encoding, rate, channels, sound] : cases) {
        const std::vector<OwnedFrame> frames =
            parse(tables({{type, 33}}) + packet(33, true, pes(0xC0, 9000, sound)));
        ASSERT_EQ(frames.size(), 1u);
        EXPECT_EQ(frames[0].info.frameEncodeType, encoding);
        EXPECT_EQ(frames[0].info.samplesPerSec, rate);
        EXPECT_EQ(frames[0].info.channels, channels);
        EXPECT_EQ(frames[0].info.timeStamp, 100);
        EXPECT_EQ(frames[0].stream, toStream(sound));
    }
}

TEST(TsStream, takesOneStreamOfEachKindAndGoesOnBehindDamage) {
    const std::string picture = bytes("000001 65 88 8400");
    auto sound = [](const char* bytes) { return packet(35, true, pes(0xC0, -1, bytes)); };
    // Subtitles are private data, and so is the H.265 of cameras.
    const std::string stream = tables({{0x06, 33}, {0x1B, 34}, {0x90, 35}, {0x90, 36}}) +
                               packet(34, false, picture) + packet(35, false, "half a frame") +
                               packet(34, true, pes(0xE0, -1, picture)) +
                               packet(33, true, pes(0xBD, -1, "subtitles")) + sound("a") +
                               packet(36, true, pes(0xC1, -1, "another")) + packet(34, false, "") +
                               packet(34, false, picture) + "\x47 lost in between" + sound("b");
    const std::vector<OwnedFrame> frames = parse(stream);
    ASSERT_EQ(frames.size(), 3u);
    EXPECT_EQ(frames[0].stream, toStream("a"));
    EXPECT_EQ(frames[1].stream, toStream(picture + picture));
    EXPECT_EQ(frames[2].stream, toStream("b"));
    EXPECT_EQ(frames[2].info.frameEncodeType, SP_ENCODE_AUDIO_G711A);
}

long picturesIn(const std::vector<uint8_t>& stream, int type = SP_STREAM_TYPE_TS) {
    const std::vector<OwnedFrame> frames = parseInBlocks(type, stream, {5000});
    return std::count_if(frames.begin(), frames.end(), [](const OwnedFrame& frame) {
        return frame.info.frameType == SP_FRAME_TYPE_VIDEO && !frame.info.errorFlags;
    });
}

TEST(MpegStreams, haveAllPicturesOfACameraThatChangesItsCodec) {
    const SourceStream h264 = makeVideo({.count = 30}), mpeg4 = makeVideo({.codec = "mpeg4"});
    const struct {
        int type;
        std::vector<std::vector<uint8_t>> parts;
    } cases[] = {
        {SP_STREAM_TYPE_TS,
         {sample("h264_aac.ts"), sample("h265_mp2.ts"), sample("mpeg4_mp2.ts"),
          sample("h264_aac.ts")}},
        {SP_STREAM_TYPE_PS,
         {packed("ps", h264.frames), packed("ps", mpeg4.frames), packed("ps", h264.frames)}},
        {SP_STREAM_TYPE_RAW_H264, {sample("large.h264"), sample("bframes.h265")}},
    };
    for (const auto& [type, parts] : cases) {
        std::vector<uint8_t> stream;
        long pictures = 0;
        for (const std::vector<uint8_t>& part : parts) {
            stream.insert(stream.end(), part.begin(), part.end());
            const bool isH265 = type == SP_STREAM_TYPE_RAW_H264 && &part == &parts[1];
            pictures += picturesIn(part, isH265 ? int{SP_STREAM_TYPE_RAW_H265} : type);
        }
        EXPECT_GT(pictures, 70);
        EXPECT_EQ(picturesIn(stream, type), pictures) << type;
        EXPECT_EQ(differencesByCut(type, stream, 1), "");
    }
}

// As the platform writes MPEG-4.
TEST(TsStream, takesTheWordOfThePayloadWhereTheMapsAlternate) {
    std::vector<uint8_t> stream = sample("mpeg4_mp2.ts");
    const long pictures = picturesIn(stream);
    for (int first : {0, 1}) {
        int maps = first;
        for (size_t at = 0; at + 188 <= stream.size(); at += 188) {
            constexpr size_t kVideoType = 4 + 1 + 12;
            const bool isMap = stream[at + 1] == 0x50 && stream[at + 2] == 0;
            if (isMap) stream[at + kVideoType] = ++maps % 2 ? 0x10 : 0x1B;
        }
        EXPECT_GT(maps, 5);
        EXPECT_EQ(picturesIn(stream), pictures);
    }
}

TEST(TsStream, staysWithOneOfSeveralPrograms) {
    auto programs = [](const std::string& list) {  // each with its map in PID 32 or 48
        return packet(0, true,
                      bytes("00 00") + bigEndian(0xB009 + list.size(), 2) + bytes("0001 C1 00 00") +
                          list + std::string(4, '\0'));
    };
    auto map = [](int program, int pid) {
        return packet(program == 1 ? 32 : 48, true,
                      bytes("00 02 B012") + bigEndian(static_cast<uint64_t>(program), 2) +
                          bytes("C1 00 00 E021 F000 90") + bigEndian(0xE000u | unsigned(pid), 2) +
                          bytes("F000 00000000"));
    };
    auto sound = [](int pid, const char* text) { return packet(pid, true, pes(0xC0, -1, text)); };
    const std::string first = "0001 E020", second = "0002 E030";
    const std::string round = map(2, 51) + sound(51, "b") + map(1, 35) + sound(35, "a");
    std::string heard;
    for (const OwnedFrame& frame : parse(programs(bytes(first + second)) + map(1, 35) + round +
                                         round + programs(bytes(second)) + round + round))
        heard.append(frame.stream.begin(), frame.stream.end());
    EXPECT_EQ(heard, "aabb");
}

}  // namespace
