#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <random>
#include <thread>

#include "tests/media/avsplit/AnyCut.h"
#include "tests/support/media/Samples.h"

// What hosts may do with an indexed file while its index is still being built, through the C
// interface. The thread sanitizer runs these tests too.
namespace {

class IndexedFileThreads : public testing::TestWithParam<const char*> {
  protected:
    struct Host {
        std::atomic<void*> parser = nullptr;
        std::atomic<int> told = 0;
        std::atomic<bool> isDestroyed = false;
        std::atomic<bool> isOver = false;
        bool compares = false;

        int onFrame(SP_FRAME_INFO* frame, SP_INDEX_INFO* index) {
            while (!parser) std::this_thread::yield();
            if (!frame) {
                isOver = true;
                return 0;
            }
            ++told;
            SP_FRAME_INFO again;
            const int result = SP_GetFrameByIndex(parser, index, &again);
            if (result == SP_ERROR_INVALID_HANDLE && isDestroyed) return 0;
            EXPECT_EQ(result, SP_SUCCESS);
            EXPECT_EQ(again.frameLen, frame->frameLen);
            if (again.streamType == SP_STREAM_TYPE_FLV) again.streamLen = again.frameLen;
            if (compares && frame->framePointer) {
                EXPECT_TRUE(own(again) == own(*frame));
            }
            return 0;
        }
        static int callback(void*, SP_FRAME_INFO* frame, SP_INDEX_INFO* index, int, void* user) {
            return static_cast<Host*>(user)->onFrame(frame, index);
        }
        void open(const char* name) {
            parser = SP_CreateFileParser(samplePath(name).c_str(), callback, this);
            ASSERT_NE(parser, nullptr);
        }
        void destroy() {
            isDestroyed = true;
            EXPECT_EQ(SP_Destroy(parser), SP_SUCCESS);
            EXPECT_TRUE(isOver);
        }
    };
};

TEST_P(IndexedFileThreads, readBackFramesFromTheCallback) {
    Host host;
    host.compares = true;
    host.open(GetParam());
    while (!host.isOver) std::this_thread::yield();
    EXPECT_GT(host.told, 50);
    host.destroy();
}

TEST_P(IndexedFileThreads, readBackFramesBesideTheParse) {
    Host host;
    host.open(GetParam());
    auto readFrames = [&](unsigned seed) {
        std::mt19937 random(seed);
        for (int left = 100; left > 0;) {
            int count = 0;
            SP_GetIndexCount(host.parser, SP_INDEX_BIT_FLAG_ALL, &count);
            if (count == 0) continue;
            SP_INDEX_INFO index;
            SP_FRAME_INFO told, frame;
            const auto i = static_cast<int>(random() % static_cast<unsigned>(count));
            SP_GetOneIndex(host.parser, i, &index, &told);
            EXPECT_EQ(SP_GetFrameByIndex(host.parser, &index, &frame), SP_SUCCESS);
            EXPECT_EQ(frame.frameLen, told.frameLen);
            --left;
        }
    };
    std::thread other(readFrames, 1);
    readFrames(2);
    other.join();
    host.destroy();
}

TEST_P(IndexedFileThreads, areDestroyedInTheMiddle) {
    for (int frames = 0; frames < 60; frames += 7) {
        Host host;
        host.open(GetParam());
        while (host.told < frames) std::this_thread::yield();
        host.destroy();
    }
}

INSTANTIATE_TEST_SUITE_P(Formats, IndexedFileThreads,
                         testing::Values("h264_aac.asf", "h264_aac.flv", "h264_aac.mp4",
                                         "mpeg4_pcm.mov", "h264_aac.mkv"),
                         [](const auto& info) {
                             std::string name = info.param;
                             std::replace(name.begin(), name.end(), '.', '_');
                             return name;
                         });

}  // namespace
