#include "media/avsplit/framework/IndexedFile.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "media/avsplit/io/FileFactory.h"
#include "tests/support/TempFolder.h"

using namespace Norvale::Avsplit;

namespace {

std::string randomText(size_t size) {
    std::mt19937 random(1);
    std::string text(size, 0);
    std::generate(text.begin(), text.end(), [&] { return static_cast<char>(random()); });
    return text;
}

IFileManipPtr openFile(const std::string& name) {
    return CFileFactory::createFileManipObj(name.c_str(), READ_ONLY);
}

TEST(FileParseContext, readsTheFileHoweverItIsCut) {
    TempFolder folder;
    const std::string text = randomText(50'000), name = folder.write("file", text);
    std::mt19937 random(2);
    for (int window : {0, 100, 64 << 10}) {
        CFileParseContext file(openFile(name), window);
        for (int i = 0; i < 2000; ++i) {
            size_t at = random() % (text.size() + 10);
            std::string read(random() % (1U << random() % 12), 0);
            std::string expected = at < text.size() ? text.substr(at, read.size()) : "";
            ASSERT_TRUE(file.SetAbPos(static_cast<int64_t>(at)));
            read.resize(
                static_cast<size_t>(file.ReadBuffer(read.data(), static_cast<long>(read.size()))));
            ASSERT_TRUE(read == expected) << at;
            ASSERT_EQ(file.Position(), static_cast<int64_t>(at + expected.size()));
        }
        file.SetAbPos(49'998);
        EXPECT_EQ(file.ReadInt32(),
                  static_cast<uint8_t>(text[49'998]) | static_cast<uint8_t>(text[49'999]) << 8);
        EXPECT_FALSE(file.OffSetFilePos(-60'000));
    }
    CFileParseContext none;
    EXPECT_EQ(none.ReadInt32(), 0);
    EXPECT_FALSE(none.SetAbPos(1));
}

// Frames of 1000 bytes, each with a mark in front that the file doesn't hold.
class Thousands : public IndexedFile {
  protected:
    int Walk(CFileParseContext& file) override {
        for (int64_t at = 0; at < file.FileSize() && !Stopped(); at += 1000) {
            SP_INDEX_INFO index{at, at, {}};
            SP_FRAME_INFO frame{};
            if (WantsBytes()) ReadFrame(index, frame, ReportedFrame());
            SetProcess(at, file.FileSize());
            Report(index, frame);
        }
        return SP_SUCCESS;
    }
    int ReadFrame(const SP_INDEX_INFO& index, SP_FRAME_INFO& frame, FrameReader& reader) override {
        constexpr uint8_t kMark[] = {'m', 'a', 'r', 'k'};
        reader.Clear();
        reader.Append(kMark);
        if (int error = reader.AppendFromFile(index.frameOffset, 1000)) return error;
        reader.Describe(frame);
        return SP_SUCCESS;
    }
};

std::string textOf(const SP_FRAME_INFO& frame) {
    return {reinterpret_cast<char*>(frame.framePointer), static_cast<size_t>(frame.frameLen)};
}

// Who is told of a frame may read others back and still has the first.
TEST(IndexedFile, readsFramesBackWhileItReports) {
    struct Reader : IIndexCallBack {
        Thousands file;
        std::string text = randomText(9'500);
        int count = 0, withBytes = 0;

        int OnIndex(SP_INDEX_INFO* index, SP_FRAME_INFO* frame) override {
            int process = -1;
            file.GetProcess(&process);
            EXPECT_EQ(process, index->frameOffset * 100 / 9'500);
            SP_INDEX_INFO first{};
            SP_FRAME_INFO again{};
            EXPECT_EQ(file.GetFrameByIndex(&first, &again), SP_SUCCESS);
            EXPECT_TRUE(textOf(again) == "mark" + text.substr(0, 1000));
            if (frame->framePointer) {
                ++withBytes;
                EXPECT_TRUE(textOf(*frame) ==
                            "mark" + text.substr(static_cast<size_t>(index->frameOffset), 1000));
            }
            return ++count == 5 ? -1 : 0;  // the bytes of later ones aren't wanted
        }
    } reader;
    TempFolder folder;
    IFileManipPtr file = openFile(folder.write("file", reader.text));
    EXPECT_EQ(reader.file.ParseFile(file, &reader), SP_SUCCESS);
    EXPECT_EQ(reader.count, 10);
    EXPECT_EQ(reader.withBytes, 5);

    SP_INDEX_INFO last{9'000, 9'000, {}};
    SP_FRAME_INFO cut{};
    EXPECT_EQ(reader.file.GetFrameByIndex(&last, &cut), SP_ERROR_FILE_READ);
    EXPECT_EQ(cut.framePointer, nullptr);
}

}  // namespace
