// Streams with pictures of real size, which are damaged, go on for ever or come in small pieces.
#include <gtest/gtest.h>

#include <algorithm>

#include "media/common/Bytes.h"
#include "tests/media/avsplit/vendors/RecordingTable.h"
#include "tests/support/media/Samples.h"

namespace {

// The pictures of a raw stream.
std::vector<std::string> picturesOf(int type, const char* name) {
    std::vector<std::string> pictures;
    for (const OwnedFrame& frame : parseInBlocks(type, sample(name), {1 << 20}))
        pictures.emplace_back(frame.stream.begin(), frame.stream.end());
    return pictures;
}

struct Stream {
    const char* name;
    int type;
    std::vector<std::string> frames;  // or just pieces
    size_t lengthAt = 0;              // the highest byte of a frame's length; 0: it tells none

    std::string bytes() const {
        std::string all;
        for (const std::string& frame : frames) all += frame;
        return all;
    }
    friend std::ostream& operator<<(std::ostream& out, const Stream& stream) {
        return out << stream.name;
    }
};

template <class Wrap>
std::vector<std::string> each(const std::vector<std::string>& pictures, Wrap wrap) {
    std::vector<std::string> frames;
    for (const std::string& picture : pictures) frames.push_back(wrap(picture, frames.size()));
    return frames;
}

std::vector<Stream> recorders() {
    const std::vector<std::string> h264 = picturesOf(SP_STREAM_TYPE_RAW_H264, "large.h264");
    const std::vector<std::string> mpeg4 = picturesOf(SP_STREAM_TYPE_RAW_MPEG4, "plain.m4v");
    using Text = const std::string&;
    return {
        {"Dali", SP_STREAM_TYPE_DALI, each(h264, [](Text p, size_t) { return dali(1, p); }), 20},
        {"Dvr", SP_STREAM_TYPE_DVR, each(h264, [](Text p, size_t) { return dvr("10000902", p); }),
         7},
        {"HengYi", SP_STREAM_TYPE_HENGYI,
         each(h264, [](Text p, size_t i) { return (i ? "" : hengYiFile()) + hengYi(1, p); }), 17},
        {"HuangHe", SP_STREAM_TYPE_HUANGHE,
         each(h264,
              [](Text p, size_t i) {
                  return huangHe(i ? "0000010B" : "0000010E", static_cast<int>(i), p);
              }),
         7},
        {"LangChi", SP_STREAM_TYPE_LANGCHI,
         each(h264,
              [](Text p, size_t i) {
                  return langChi(static_cast<int>(i), langChiVideoHead("H264"), p);
              }),
         23},
        {"Lvff", SP_STREAM_TYPE_LVFF,
         each(h264, [](Text p, size_t i) { return (i ? "" : "LVFFlvf ") + lvff(p); }), 7},
        {"Mdvrx", SP_STREAM_TYPE_MDVRX,
         each(h264,
              [](Text p, size_t i) { return i ? mdvrxOther(p) : "MDVRX" + mdvrxKey("H264", p); })},
        {"Pu8000", SP_STREAM_TYPE_PU8000, each(h264, [](Text p, size_t) { return pu8000(5, p); }),
         19},
        {"Sanli", SP_STREAM_TYPE_SANLI, each(h264, [](Text p, size_t) { return sanli(1, p); }), 7},
        {"Tdwy", SP_STREAM_TYPE_TDWY,
         each(h264, [](Text p, size_t i) { return tdwy(static_cast<int>(i), p); }), 23},
        {"Zwsj", SP_STREAM_TYPE_ZWSJ, each(h264, [](Text p, size_t) { return zwsj(p); })},
        {"Star", SP_STREAM_TYPE_STAR,
         each(h264,
              [](Text p, size_t i) {
                  return segment({{i ? 2 : 3, "H264", p}});
              }),
         23},
        {"AviWithoutHeaders", SP_STREAM_TYPE_AVI,
         each(h264,
              [](Text p, size_t i) {
                  return (i ? "" : "RIFF....AVI ") + ("00dc" + le(p.size(), 4)) + p +
                         std::string(p.size() % 2, '\0');
              }),
         7},
        {"Nvpt", SP_STREAM_TYPE_NVPT,
         each(mpeg4, [](Text p, size_t) { return "NVPT" + le(p.size(), 4) + p; }), 7},
        {"New", SP_STREAM_TYPE_NEW,
         each(h264,
              [](Text p, size_t i) {
                  return i ? bytes("000001FC") + le(p.size(), 3) + '.' + p
                           : bytes("000001FD 00195848 C0823D28") + le(p.size(), 4) + p;
              }),
         6},
    };
}

std::vector<std::string> flvTags() {
    const std::vector<uint8_t> file = sample("h264_aac.flv");
    constexpr size_t kFileHead = 13, kAroundData = 11 + 4;
    std::vector<std::string> tags = {{file.begin(), file.begin() + kFileHead}};
    for (size_t at = kFileHead; at < file.size(); at += tags.back().size()) {
        const size_t size = kAroundData + Norvale::Media::readBe24(&file[at + 1]);
        tags.emplace_back(&file[at], &file[at] + size);
    }
    return tags;
}

std::vector<std::string> rmPackets() {
    const std::vector<uint8_t> file = sample("rv10_ac3.rm");
    constexpr std::string_view kData = "DATA";
    constexpr size_t kDataHead = 18, kPacketHead = 12;
    const auto data = std::ranges::search(file, kData).begin() + kDataHead;
    std::vector<std::string> packets = {{file.begin(), data}};
    for (auto at = data; file.end() - at > std::ptrdiff_t{kPacketHead};) {
        const auto size = std::clamp<std::ptrdiff_t>(Norvale::Media::readBe16(&at[2]), kPacketHead,
                                                     file.end() - at);
        packets.emplace_back(at, at + size);
        at += size;
    }
    return packets;
}

std::vector<Stream> others() {
    auto cut = [](const char* name) {
        const std::vector<uint8_t> bytes = sample(name);
        const auto middle = bytes.begin() + std::ssize(bytes) / 2;
        return std::vector<std::string>{{bytes.begin(), middle}, {middle, bytes.end()}};
    };
    return {
        {"H264", SP_STREAM_TYPE_RAW_H264, picturesOf(SP_STREAM_TYPE_RAW_H264, "large.h264")},
        {"H264InOneSlice", SP_STREAM_TYPE_RAW_H264,
         picturesOf(SP_STREAM_TYPE_RAW_H264, "tiny.h264")},
        {"H265", SP_STREAM_TYPE_RAW_H265, picturesOf(SP_STREAM_TYPE_RAW_H265, "slices.h265")},
        {"Mpeg2", SP_STREAM_TYPE_RAW_MPEG2, picturesOf(SP_STREAM_TYPE_RAW_MPEG2, "interlaced.m2v")},
        {"Mpeg4", SP_STREAM_TYPE_RAW_MPEG4, picturesOf(SP_STREAM_TYPE_RAW_MPEG4, "plain.m4v")},
        {"Ts", SP_STREAM_TYPE_TS, cut("h264_aac.ts")},
        {"Ps", SP_STREAM_TYPE_PS, cut("h264_mp2.ps")},
        {"Vob", SP_STREAM_TYPE_VOB, cut("mpeg2_mp2.vob")},
        {"Avi", SP_STREAM_TYPE_AVI, cut("h264_alaw.avi")},
        {"Flv", SP_STREAM_TYPE_FLV, flvTags(), 1},
        {"Rm", SP_STREAM_TYPE_RM, rmPackets(), 2},
    };
}

std::vector<Stream> all() {
    std::vector<Stream> streams = recorders();
    for (Stream& stream : others()) streams.push_back(std::move(stream));
    return streams;
}

bool isBigEndian(const Stream& stream) {
    return stream.type == SP_STREAM_TYPE_DALI || stream.type == SP_STREAM_TYPE_FLV ||
           stream.type == SP_STREAM_TYPE_RM;
}

long goodOnes(const std::vector<OwnedFrame>& frames) {
    return std::ranges::count_if(frames, [](const OwnedFrame& frame) {
        return !frame.info.errorFlags && !frame.stream.empty();
    });
}
long goodFrames(const Stream& stream, const std::string& bytes) {
    return goodOnes(parseInBlocks(stream.type, spanOf(bytes), {1 << 20}));
}

auto nameOf = [](const auto& info) { return std::string(info.param.name); };

class RealPictures : public testing::TestWithParam<Stream> {};
INSTANTIATE_TEST_SUITE_P(Streams, RealPictures, testing::ValuesIn(all()), nameOf);

// As a power failure leaves them behind, and recorders that go on in the same file.
TEST_P(RealPictures, goOnBehindAGapWithoutHoldingIt) {
    const Stream& stream = GetParam();
    constexpr int kLongest = 20 << 20, kBlock = 1 << 20;
    std::string zeros(kBlock, '\0');
    std::vector<std::string> blocks = stream.frames;
    const auto middle = blocks.begin() + std::ssize(blocks) / 2;
    blocks.insert(middle, kLongest / kBlock + 3, zeros);

    std::vector<OwnedFrame> frames;
    int held = 0;
    void* parser = SP_CreateAvsplitEx(stream.type, 0);
    SP_FRAME_INFO frame;
    for (std::string& block : blocks) {
        auto* bytes = reinterpret_cast<unsigned char*>(block.data());
        EXPECT_EQ(SP_ParseData(parser, bytes, static_cast<int>(block.size())), SP_SUCCESS);
        while (SP_GetOneFrame(parser, &frame) == SP_SUCCESS) frames.push_back(own(frame));
        unsigned char* rest;
        int size = 0;
        SP_GetRemainData(parser, &rest, &size);
        held = std::max(held, size);
    }
    SP_FlushBuffer(parser);
    while (SP_GetOneFrame(parser, &frame) == SP_SUCCESS) frames.push_back(own(frame));
    SP_Destroy(parser);
    EXPECT_LE(held, kLongest + 2 * kBlock);
    EXPECT_GE(goodOnes(frames) + 3, goodFrames(stream, stream.bytes()));
}

TEST_P(RealPictures, areRecognisedHoweverTheyAreCut) {
    const Stream& stream = GetParam();
    const std::string bytes = stream.bytes();
    const long all = goodFrames(stream, bytes);
    for (size_t size : {1400, 8 << 10, 64 << 10, 1 << 20}) {
        const std::vector<OwnedFrame> frames = parseInBlocks(0, spanOf(bytes), {size});
        ASSERT_EQ(goodOnes(frames), all) << size;
        EXPECT_EQ(frames[0].info.streamType, stream.type) << size;
    }
    const std::string behindUnusedRoom = std::string(21 << 20, '\0') + bytes;
    EXPECT_EQ(goodOnes(parseInBlocks(0, spanOf(behindUnusedRoom), {1400})), all);
}

// The last picture may end anywhere in it.
TEST_P(RealPictures, loseOnlyTheLastInATailOfZeros) {
    const Stream& stream = GetParam();
    const std::string bytes = stream.bytes();
    EXPECT_GE(goodFrames(stream, bytes + std::string(23 << 20, '\0')) + 1,
              goodFrames(stream, bytes));
}

class TellLengths : public testing::TestWithParam<Stream> {};
INSTANTIATE_TEST_SUITE_P(Recorders, TellLengths, testing::ValuesIn([] {
                             std::vector<Stream> streams = all();
                             std::erase_if(streams, [](const Stream& s) { return !s.lengthAt; });
                             return streams;
                         }()),
                         nameOf);

TEST_P(TellLengths, loseOnlyTheFrameWhoseLengthIsDamaged) {
    Stream stream = GetParam();
    const long before = goodFrames(stream, stream.bytes());
    EXPECT_GT(before, 20);
    char& high = stream.frames[5][stream.lengthAt];
    for (char damage : {'\x01', '\x40'}) {
        high = damage;
        EXPECT_GE(goodFrames(stream, stream.bytes()), before - 1) << int{damage};
    }
    // So many bytes do follow.
    if (stream.type != SP_STREAM_TYPE_RM) high = 0;
    (&high)[isBigEndian(stream) ? 1 : -1] = '\x02';
    EXPECT_GE(goodFrames(stream, stream.bytes()), before - 2);
}

// To read what each of them claims would take for ever.
TEST_P(TellLengths, mayBeAnyNumberOfWrongOnes) {
    const Stream& stream = GetParam();
    const std::string& frame = stream.frames[6];
    std::string head =
                    frame.substr(0, std::min<size_t>(64, frame.find(std::string("\0\0\1", 3), 8))),
                bytes;
    head[stream.lengthAt] = 0;
    head[isBigEndian(stream) ? stream.lengthAt + 1 : stream.lengthAt - 1] = '\x3F';  // 4 MB
    while (bytes.size() < 8 << 20) bytes += head;
    parseInBlocks(stream.type, spanOf(bytes), {1 << 20});
}

}  // namespace
