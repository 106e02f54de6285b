#include <gtest/gtest.h>

#include "tests/media/avsplit/files/IfvRecording.h"
#include "tests/media/avsplit/files/IndexedFrames.h"
#include "tests/support/TempFolder.h"

namespace {

IndexedFrames parse(const std::string& bytes) {
    TempFolder folder;
    return IndexedFrames(SP_STREAM_TYPE_IFV, folder.write("a.ifv", bytes));
}

TEST(IfvFile, hasTheFramesOfAllSegments) {
    IndexedFrames file = parse(kIfvRecording);
    EXPECT_EQ(file.result, SP_SUCCESS);
    EXPECT_EQ(tellAll(file.readAll()),
              "I4 176x288@25 #1 t40 key\n"
              "P4 176x288@25 #2 t80 other\n"
              "I4 176x288@25 #3 t120 key\n");
    // The table is believed where the pictures can't be read.
    EXPECT_EQ(tellAll(parse(ifvRecording("m4s2", {{{3, 0, "abcde"}, {0, 0, "f"}}})).frames),
              "I1 704x576@0 #1 t0 5 of 5\nP1 704x576@0 #2 t0 1 of 1\n");
    EXPECT_EQ(tellAll(parse(ifvRecording("h264", {{{2, 0, kKey}}})).frames),
              "P0 704x576@0 #1 t0 key\n");
}

TEST(IfvFile, endsWithWhatItIsWhenDamaged) {
    const std::string& whole = kIfvRecording;
    const size_t fileSizeAt = 60, segmentAt = 200, tableAt = 248;
    const auto with = [&](size_t at, uint64_t value) {
        return parse(std::string(whole).replace(at, 4, le(value, 4)));
    };
    const struct {
        const char* what;
        const IndexedFrames file;
        int result;
        size_t frames;
    } cases[] = {
        {"a size that isn't known yet", with(fileSizeAt, 0), SP_SUCCESS, 3},
        {"objects in another order", with(68, 0), SP_ERROR_BAD_FORMATTED, 0},
        {"no segment", with(segmentAt, 0), SP_ERROR_BAD_FORMATTED, 0},
        {"a segment without a size", with(segmentAt + 16, 0), SP_ERROR_BAD_FORMATTED, 0},
        {"more entries than the segment holds", with(segmentAt + 28, ~0u), SP_ERROR_BAD_FORMATTED,
         0},
        {"a frame behind the end", with(tableAt, ~0u), SP_SUCCESS, 2},
        {"a frame larger than the file", with(tableAt + 4, ~0u), SP_SUCCESS, 2},
        {"cut in the last frame", parse(whole.substr(0, whole.size() - 1)), SP_SUCCESS, 2},
        {"cut in the first table", parse(whole.substr(0, tableAt + 30)), SP_ERROR_FILE_READ, 0},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.file.result, c.result) << c.what;
        EXPECT_EQ(c.file.frames.size(), c.frames) << c.what;
    }
    EXPECT_EQ(damageFound(SP_STREAM_TYPE_IFV, {whole.begin(), whole.end()}), "");
}

}  // namespace
