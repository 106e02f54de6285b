#include "media/avsplit/framework/StreamParseBase.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

namespace Norvale::Avsplit {
namespace {

// A small format: "FRM" and a digit, then so many payload bytes; '0' leaves the end to be found
// from the next frame.
class ToyAnalyzer : public CStreamParseBase {
  public:
    int GetType() override { return 0; }
    bool CheckFrameID(int id) override { return id >> 8 == ('F' << 16 | 'R' << 8 | 'M'); }
    bool IsBorderID(int id) override { return CheckFrameID(id); }
    bool BuildFrame(CLogicData* window, int start, SP_FRAME_INFO& frame) override {
        int payload = window->GetByte(start + 3) - '0';
        frame.frameLen = 4 + payload;
        if (payload < 0) return true;  // not a digit: a frame shorter than its identifier
        frame.framePointer = window->GetData(start, frame.frameLen);
        if (!frame.framePointer) return false;
        frame.streamPointer = frame.framePointer + 4;
        if (payload == 0) frame.errorFlags = SP_ERROR_FLAGS_LENGTH;
        return true;
    }
    void FrameVerify(CLogicData*, int, SP_FRAME_INFO&) override {}
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override {
        return FlushHeldFrames(window, receiver);
    }
};

struct Frames : IFrameCallBack {
    explicit Frames(CLogicData& window) : window(window) {}
    int OnFrame(SP_FRAME_INFO* frame) override {
        int64_t stream, start;
        window.GetKeyPos(stream, start);
        std::string bytes(reinterpret_cast<char*>(frame->framePointer),
                          static_cast<size_t>(frame->frameLen));
        found.push_back(std::to_string(start) + "+" + std::to_string(stream - start) + " " + bytes);
        return 0;
    }
    CLogicData& window;
    std::vector<std::string> found;
};

// "position+head bytes" of each frame when the input comes in blocks of `size`.
std::vector<std::string> parse(const std::string& input, size_t size, bool flush) {
    CLogicData window;
    window.Init(0);
    ToyAnalyzer analyzer;
    Frames frames(window);
    for (size_t at = 0; at < input.size(); at += size) {
        size_t length = std::min(size, input.size() - at);
        auto block = std::make_unique<unsigned char[]>(length);
        std::copy_n(input.begin() + static_cast<long>(at), length, block.get());
        EXPECT_EQ(window.JoinData(block.get(), static_cast<int>(length)), 0);
        EXPECT_EQ(analyzer.ParseData(&window, &frames), 0);
    }
    if (flush) {
        EXPECT_EQ(analyzer.FlushBuffer(&window, &frames), 0);
        EXPECT_EQ(analyzer.FlushBuffer(&window, &frames), 0);  // nothing comes twice
    }
    return frames.found;
}

TEST(StreamParseBase, findsTheSameFramesHoweverTheInputIsCut) {
    struct {
        const char* what;
        const char* input;
        std::vector<std::string> frames;
        std::vector<std::string> flushed;
    } cases[] = {
        {"junk between frames", "..FRM2abxFRM1c", {"2+4 FRM2ab", "9+4 FRM1c"}, {}},
        {"an identifier at a frame's end", "FRM5xFRM9FRM1a", {"0+4 FRM5xFRM9", "9+4 FRM1a"}, {}},
        {"an unfinished frame", "FRM1aFRM9abc", {"0+4 FRM1a"}, {}},
        {"a frame that ends at the next", "FRM0abcdeFRM1x", {"0+0 FRM0abcde", "9+4 FRM1x"}, {}},
        {"and at the end of the input", "FRM1aFRM0bc", {"0+4 FRM1a"}, {"5+0 FRM0bc"}},
        {"a frame shorter than its identifier", "FRM!FRM1a", {"4+4 FRM1a"}, {}},
        {"nothing", "", {}, {}},
        {"less than an identifier", "FR", {}, {}},
    };
    for (auto& [what, input, frames, flushed] : cases) {
        std::vector<std::string> all = frames;
        all.insert(all.end(), flushed.begin(), flushed.end());
        for (size_t size : {1, 2, 3, 5, 100}) {
            EXPECT_EQ(parse(input, size, false), frames) << what << ", blocks of " << size;
            EXPECT_EQ(parse(input, size, true), all) << what << ", blocks of " << size;
        }
    }
}

TEST(StreamParseBase, refusesMissingArguments) {
    ToyAnalyzer analyzer;
    CLogicData window;
    EXPECT_EQ(analyzer.ParseData(&window, nullptr), SP_ERROR_PARAMETER);
    EXPECT_EQ(analyzer.ParseData(nullptr, nullptr), SP_ERROR_PARAMETER);
}

}  // namespace
}  // namespace Norvale::Avsplit
