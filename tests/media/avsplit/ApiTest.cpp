#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <string>
#include <vector>

#include "media/avsplit/include/avsplit.h"
#include "tests/support/media/Samples.h"

namespace {

void* handle(intptr_t slot) {
    return reinterpret_cast<void*>(slot);
}

struct StreamParser {
    explicit StreamParser(int type = 0) : handle(SP_CreateAvsplitEx(type, 0)) {}
    ~StreamParser() { SP_Destroy(handle); }
    int parse(std::string text) {
        block = std::move(text);
        return SP_ParseData(handle, reinterpret_cast<unsigned char*>(block.data()),
                            static_cast<int>(block.size()));
    }
    std::string remaining() {
        unsigned char* data;
        int size;
        EXPECT_EQ(SP_GetRemainData(handle, &data, &size), 0);
        return std::string(reinterpret_cast<char*>(data), static_cast<size_t>(size));
    }
    void* handle;
    std::string block;
};

TEST(Handles, areRefusedWhenNoParserIsBehindThem) {
    StreamParser parser;
    int value = 7;
    SP_FRAME_INFO frame;
    for (void* wrong : {handle(0), handle(1023), handle(1024), handle(-1), handle(1L << 32 | 1)}) {
        EXPECT_EQ(SP_GetOneFrame(wrong, &frame), SP_ERROR_INVALID_HANDLE);
        EXPECT_EQ(SP_GetLastError(wrong), SP_ERROR_INVALID_HANDLE);
        EXPECT_EQ(SP_Destroy(wrong), SP_ERROR_INVALID_HANDLE);
    }
    EXPECT_EQ(SP_GetStreamType(nullptr, &value), SP_ERROR_INVALID_HANDLE);
    EXPECT_EQ(value, 0);
    EXPECT_EQ(SP_GetProcess(parser.handle, &value), SP_ERROR_INVALID_HANDLE);  // of a file parser
    EXPECT_EQ(SP_GetStreamType(parser.handle, &value), SP_SUCCESS);

    void* closed = SP_CreateAvsplit(0);
    EXPECT_EQ(SP_Destroy(closed), SP_SUCCESS);
    EXPECT_EQ(SP_Destroy(closed), SP_ERROR_INVALID_HANDLE);
}

TEST(Handles, areGivenOutUpToTheirLimitAndAgain) {
    std::vector<void*> handles;
    while (void* next = SP_CreateAvsplitEx(SP_STREAM_TYPE_RAW_H264, 0)) handles.push_back(next);
    EXPECT_EQ(handles.size(), 1023u);
    SP_Destroy(handles[500]);
    EXPECT_EQ(SP_CreateAvsplit(0), handles[500]);
    for (void* one : handles) EXPECT_EQ(SP_Destroy(one), SP_SUCCESS);
}

TEST(Api, answersWithoutAParser) {
    const char* text;
    struct {
        int code;
        const char* text;
    } texts[] = {{0, "Success!"},
                 {14, "list is empty"},
                 {15, "IVS version is wrong!"},
                 {16, "Unknown error!"},
                 {-1, "Unknown error!"}};
    for (const auto& [code, expected] : texts) {
        EXPECT_EQ(SP_ErrorToString(code, &text), 0);
        EXPECT_STREQ(text, expected);
    }
    struct {
        int streamType, parseType;
    } types[] = {{SP_STREAM_TYPE_RAW_H264, 3},
                 {SP_STREAM_TYPE_MP4, 2},
                 {SP_STREAM_TYPE_TS, 1},
                 {SP_STREAM_TYPE_FENGDA, 0},
                 {2, 0},
                 {-1, 0}};
    for (const auto& [streamType, expected] : types) {
        int parseType = -1;
        EXPECT_EQ(SP_GetParseType(streamType, &parseType), 0);
        EXPECT_EQ(parseType, expected) << streamType;
    }
    EXPECT_EQ(SP_GetParseType(1, nullptr), SP_ERROR_PARAMETER);
    EXPECT_EQ(SP_ErrorToString(1, nullptr), SP_ERROR_PARAMETER);
}

TEST(StreamParser, keepsWhatItCannotPlaceYet) {
    StreamParser parser;
    EXPECT_EQ(SP_ParseData(parser.handle, nullptr, 4), SP_ERROR_SYSTEM_OUT_OF_MEMORY);
    EXPECT_EQ(SP_FlushBuffer(parser.handle), SP_ERROR_UNGET_STREAM_TYPE);
    std::string expected;
    for (int i = 0; i < 16; ++i) {
        std::string block((20 << 20) / 16, static_cast<char>('a' + i));
        expected += block;
        ASSERT_EQ(parser.parse(block), SP_ERROR_UNGET_STREAM_TYPE);
        ASSERT_TRUE(parser.remaining() == expected) << i;
    }
    EXPECT_EQ(SP_GetLastError(parser.handle), SP_ERROR_UNGET_STREAM_TYPE);
    parser.parse("xyz!");  // more than the longest frame
    EXPECT_TRUE(parser.remaining() == "xyz!");
}

TEST(StreamParser, takesATypeWithoutAnalyzerAndYieldsNothing) {
    StreamParser parser(SP_STREAM_TYPE_ASF);
    SP_FRAME_INFO frame;
    EXPECT_EQ(parser.parse("anything"), SP_SUCCESS);
    EXPECT_EQ(SP_GetOneFrame(parser.handle, &frame), SP_ERROR_LIST_EMPTY);
    EXPECT_EQ(SP_FlushBuffer(parser.handle), SP_ERROR_UNGET_STREAM_TYPE);
}

// What frames point at stays as it is until the next block, whatever else is called; frames that
// nobody took by then are dropped.
TEST(StreamParser, keepsFramesUntilTheNextBlock) {
    std::vector<uint8_t> stream = sample("bframes.h264");
    StreamParser parser(SP_STREAM_TYPE_RAW_H264);
    // Cut so that the first frame of the second block lies across the two.
    std::string text(stream.begin(), stream.end());
    ASSERT_EQ(parser.parse(text.substr(0, 20'000)), SP_SUCCESS);
    ASSERT_EQ(parser.parse(text.substr(20'000)), SP_SUCCESS);

    std::vector<SP_FRAME_INFO> frames(1);
    std::vector<std::string> contents;
    auto take = [&] {
        for (SP_FRAME_INFO frame; SP_GetOneFrame(parser.handle, &frame) == SP_SUCCESS;) {
            frames.push_back(frame);
            contents.emplace_back(reinterpret_cast<char*>(frame.framePointer),
                                  static_cast<size_t>(frame.frameLen));
        }
    };
    frames.clear();
    take();
    size_t before = frames.size();
    ASSERT_GT(before, 10u);
    EXPECT_GT(frames[0].frameSeq, 1);  // those of the first block are gone
    EXPECT_EQ(SP_FlushBuffer(parser.handle), SP_SUCCESS);
    EXPECT_EQ(SP_FlushBuffer(parser.handle), SP_SUCCESS);
    take();
    EXPECT_EQ(frames.size(), before + 1);
    EXPECT_EQ(frames.back().frameSeq, 50);
    for (size_t i = 0; i < frames.size(); ++i)
        ASSERT_EQ(std::memcmp(frames[i].framePointer, contents[i].data(), contents[i].size()), 0);
    EXPECT_EQ(parser.remaining(), "");
}

TEST(StreamParser, answersParameterBlocks) {
    StreamParser parser(SP_STREAM_TYPE_RAW_H264);
    SP_RTP_PARSER_PARAM block;
    unsigned length = 31;
    EXPECT_EQ(SP_GetParam(parser.handle, SP_PARAM_RTPTYPE_PARSER, &block, &length),
              SP_ERROR_PARAMETER);
    EXPECT_EQ(SP_SetParam(parser.handle, SP_PARAM_RTPTYPE_PARSER, &block, 31), SP_ERROR_PARAMETER);
    length = 40;
    EXPECT_EQ(SP_GetParam(parser.handle, SP_PARAM_RTPTYPE_PARSER, &block, &length), SP_SUCCESS);
    EXPECT_EQ(length, 32u);
    EXPECT_EQ(block.encode_type, 0u);
    EXPECT_EQ(SP_GetParam(parser.handle, SP_PARAM_VOBTYPE_PARSER, &block, &length), SP_SUCCESS);
    EXPECT_EQ(length, 0u);
    EXPECT_EQ(SP_GetParam(parser.handle, 0, nullptr, &length), SP_ERROR_PARAMETER);
}

}  // namespace
