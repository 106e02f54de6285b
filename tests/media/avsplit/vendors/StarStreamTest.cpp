#include <gtest/gtest.h>

#include <future>

#include "tests/media/avsplit/vendors/RecordingTable.h"
#include "tests/support/TempFolder.h"

namespace {

std::string parse(const std::string& stream) {
    EXPECT_EQ(differencesByCut(SP_STREAM_TYPE_STAR, spanOf(stream), 3), "");
    return tellAll(parseInBlocks(SP_STREAM_TYPE_STAR, spanOf(stream), {stream.size()}));
}

TEST(Star, endsSegmentsWithUnitsForItemsWithoutBytes) {
    const std::string stream = segment({{3, "H264", kKey}, {2, "H264", ""}, {2, "H264", kOther}});
    EXPECT_EQ(parse(stream + segment({}) + stream.substr(0, stream.size() - 1)),
              "I4 640x480@20 #1 t1000 key\n"
              "P4 640x480@20 #2 t1100 other\n"
              "unit #0 t0 0 of 0 error 2\n"
              "I4 640x480@20 #3 t1000 key\n");
}

TEST(Star, leavesSegmentsThatCannotBe) {
    const std::string good = segment({{3, "H264", kKey}});
    std::string endless = segment({{3, "H264", kKey}, {2, "H264", kOther}});
    endless.replace(20 + 20, 4, le(0x1400000, 4));  // the second frame's length
    std::string negative = good;
    negative.replace(16, 2, le(0xFFFF, 2));
    const std::string frame = "I4 640x480@0 #1 t1000 key\n";
    EXPECT_EQ(parse(negative + good), frame);
    const std::string both = "I4 640x480@20 #1 t1000 key\nI4 640x480@20 #2 t1000 key\n";
    EXPECT_EQ(parse(endless + good), both);
    for (size_t excess : {1, 4, 30}) {  // into the head of the next segment
        endless.replace(20 + 20, 4, le(kOther.size() + excess, 4));
        EXPECT_EQ(parse(endless + good), both) << excess;
    }
}

struct Indexed {
    std::vector<std::pair<SP_INDEX_INFO, OwnedFrame>> entries;
    std::promise<void> done;

    static int onIndex(void*, SP_FRAME_INFO* frame, SP_INDEX_INFO* index, int, void* user) {
        auto& self = *static_cast<Indexed*>(user);
        if (frame)
            self.entries.emplace_back(*index, own(*frame));
        else
            self.done.set_value();
        return 0;
    }
};

TEST(Star, readsInnerFramesBackInAnyOrder) {
    TempFolder folder;
    const std::string star = "STARSTARSTAR",
                      path = folder.write("a.star", star + gap(5000) + segment(kStarFrames));
    Indexed told;
    void* parser = SP_CreateFileParser(path.c_str(), Indexed::onIndex, &told);
    ASSERT_NE(parser, nullptr);
    told.done.get_future().wait();
    ASSERT_EQ(told.entries.size(), kStarFrames.size());
    for (size_t i = kStarFrames.size(); i-- > 0;) {
        auto& [index, expected] = told.entries[i];
        SP_FRAME_INFO frame;
        ASSERT_EQ(SP_GetFrameByIndex(parser, &index, &frame), SP_SUCCESS);
        EXPECT_TRUE(own(frame) == expected) << tell(own(frame)) << tell(expected);
        EXPECT_EQ(std::string(frame.framePointer, frame.framePointer + frame.frameLen),
                  kStarFrames[i].bytes);
    }
    SP_Destroy(parser);
}

}  // namespace
