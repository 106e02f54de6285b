#include <gtest/gtest.h>

#include "media/avpack/include/AvpackComponents.h"
#include "platform/component/ComponentTypes.h"
#include "tests/support/FullDisk.h"
#include "tests/support/MakeComponent.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/MediaFile.h"
#include "tests/support/media/SourceStream.h"

// Recordings whose writer was killed, or whose disk has filled up.
namespace Norvale::Avpack {
namespace {

using namespace Component;

class UnfinishedFile : public testing::TestWithParam<const char*> {
  protected:
    static const SourceStream& video() {
        static const SourceStream stream = makeVideo({.count = 50, .encoder = "-qp 10"});
        return stream;
    }
    static const SourceStream& sound() {
        static const SourceStream stream = makeAudio({.codec = "pcm_s16le", .sampleRate = 8000});
        return stream;
    }

    // Puts frames in until one is refused.
    void record(size_t most) {
        for (const SGFrameInfo& frame : interleave({&video(), &sound()})) {
            if (most-- == 0) return;
            const bool isVideo = frame.frame_type == SG_FRAME_TYPE_VIDEO;
            AttrMap attributes{{"frametype", isVideo ? frameTypeVideo : frameTypeAudio},
                               {"encodetype", isVideo ? encodeTypeH264 : encodeTypePcm16}};
            if (isVideo) {
                attributes["framesubtype"] = frame.frame_sub_type + 1;
                attributes["width"] = frame.width;
                attributes["height"] = frame.heigth;
                attributes["rate"] = frame.frame_rate;
            } else {
                attributes["samplespersec"] = frame.sample_rate;
                attributes["bitspersample"] = frame.bit_per_sample;
                attributes["channels"] = frame.channels;
            }
            if (!isVideo && !m_hasSound) continue;
            if (!m_writer->inputFrame(frame.frame_pointer, frame.frame_size, attributes)) return;
            if (isVideo)
                ++m_pictures;
            else
                m_soundBytes += frame.frame_size;
        }
    }

    void expectPlays() {
        const std::string path = m_folder.path("a"), quiet = "-v error ";
        const std::vector<std::string> all = video().decoded;
        EXPECT_EQ(decodedPictures(path, quiet),
                  std::vector(all.begin(), all.begin() + static_cast<ptrdiff_t>(m_pictures)));
        if (!m_hasSound) return;
        const std::string raw = m_folder.write(
            "raw",
            {sound().bytes.begin(), sound().bytes.begin() + static_cast<ptrdiff_t>(m_soundBytes)});
        EXPECT_EQ(decodedSound(path, quiet), decodedSound(raw, quiet + "-f s16le -ar 8000 -ac 1"));
    }

    const bool m_hasSound = std::string_view(GetParam()) != "mkv";
    const TempFolder m_folder;
    TComPtr<IFilePackage> m_writer = [] {
        initAvpackComponentLibrary();
        return makeComponent<IFilePackage>("FilePackage", GetParam());
    }();
    size_t m_pictures = 0, m_soundBytes = 0;
};

TEST_P(UnfinishedFile, PlaysWhenItsWriterWasKilled) {
    ASSERT_TRUE(m_writer->open(m_folder.path("a").c_str()));
    record(60);
    ASSERT_EQ(m_pictures, 30u);
    expectPlays();  // what the file is now would be left of it
}

TEST_P(UnfinishedFile, PlaysWhenTheDiskWasFull) {
    {
        FullDisk disk(video().bytes.size() / 2);
        ASSERT_TRUE(m_writer->open(m_folder.path("a").c_str()));
        record(1000);
        EXPECT_FALSE(m_writer->close());
    }
    ASSERT_GT(m_pictures, 10u);
    ASSERT_LT(m_pictures, 40u);
    expectPlays();
}

INSTANTIATE_TEST_SUITE_P(Formats, UnfinishedFile, testing::Values("avi", "asf", "flv", "mkv"),
                         [](const auto& info) { return std::string(info.param); });

}  // namespace
}  // namespace Norvale::Avpack
