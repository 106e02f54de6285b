#include <gtest/gtest.h>

#include <atomic>
#include <condition_variable>
#include <cstring>
#include <future>
#include <mutex>
#include <thread>

#include "media/avsplit/detection/ParserCreator.h"
#include "media/avsplit/io/FileFactory.h"
#include "tests/media/avsplit/AnyCut.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/Samples.h"

namespace {

// A file parser with what its callback was told.
struct Indexed {
    struct Entry {
        SP_INDEX_INFO index;
        SP_FRAME_INFO frame;
    };

    static int onIndex(void*, SP_FRAME_INFO* frame, SP_INDEX_INFO* index, int progress,
                       void* user) {
        auto* self = static_cast<Indexed*>(user);
        std::unique_lock lock(self->mutex);
        if (frame) {
            self->entries.push_back({*index, *frame});
        } else {
            EXPECT_EQ(progress, 100);
            self->done = true;
            self->changed.notify_all();
        }
        return 0;
    }
    void wait() {
        std::unique_lock lock(mutex);
        changed.wait(lock, [&] { return done; });
    }

    std::mutex mutex;
    std::condition_variable changed;
    std::vector<Entry> entries;
    bool done = false;
};

// One frame read back, with its bytes.
std::vector<uint8_t> readBack(void* parser, SP_INDEX_INFO index) {
    SP_FRAME_INFO frame;
    if (SP_GetFrameByIndex(parser, &index, &frame) != SP_SUCCESS) return {};
    return {frame.framePointer, frame.framePointer + frame.frameLen};
}

TEST(FileParser, indexesAFileAndReadsItsFramesBack) {
    const std::string name = "large.h264";  // several blocks long
    std::vector<uint8_t> stream = sample(name);
    std::vector<OwnedFrame> frames =
        parseInBlocks(SP_STREAM_TYPE_RAW_H264, stream, {stream.size()});
    Indexed told;
    void* parser = SP_CreateFileParser(samplePath(name).c_str(), Indexed::onIndex, &told);
    ASSERT_NE(parser, nullptr);
    told.wait();

    int count = 0, progress = 0;
    EXPECT_EQ(SP_GetIndexCount(parser, SP_INDEX_BIT_FLAG_ALL, &count), SP_SUCCESS);
    EXPECT_EQ(SP_GetProcess(parser, &progress), SP_SUCCESS);
    EXPECT_EQ(progress, 100);
    ASSERT_EQ(static_cast<size_t>(count), frames.size());
    ASSERT_EQ(told.entries.size(), frames.size());
    for (int i = 0; i < count; ++i) {
        SP_INDEX_INFO index;
        SP_FRAME_INFO frame;
        ASSERT_EQ(SP_GetOneIndex(parser, i, &index, &frame), SP_SUCCESS);
        EXPECT_EQ(frame.framePointer, nullptr);
        EXPECT_EQ(std::memcmp(&index, &told.entries[static_cast<size_t>(i)].index, sizeof index),
                  0);
        const OwnedFrame& expected = frames[static_cast<size_t>(i)];
        EXPECT_EQ(frame.frameSeq, expected.info.frameSeq);
        EXPECT_TRUE(readBack(parser, index) == expected.frame) << i;
    }

    SP_INDEX_INFO index;
    EXPECT_EQ(SP_GetOneIndex(parser, count, &index, nullptr), SP_ERROR_INDEX_OUTOFRANGE);
    EXPECT_EQ(SP_GetOneIndex(parser, -1, &index, nullptr), SP_ERROR_INDEX_OUTOFRANGE);
    SP_GetOneIndex(parser, 1, &index, nullptr);
    SP_FRAME_INFO frame;
    index.streamOffset = -5;  // outside the frame: the payload's place is known better
    ASSERT_EQ(SP_GetFrameByIndex(parser, &index, &frame), SP_SUCCESS);
    EXPECT_EQ(frame.streamPointer, frame.framePointer);
    ++index.frameOffset;
    EXPECT_EQ(SP_GetFrameByIndex(parser, &index, &frame), -1);
    SP_Destroy(parser);
}

// Recorders reserve room, and may leave the first part of it unused.
TEST(FileParser, findsARecordingBehindUnusedRoom) {
    constexpr size_t kUnused = (5 << 20) + 1;
    for (const char* name : {"large.h264", "h264_alaw.avi", "h264_aac.flv", "h264_aac.mkv"}) {
        SCOPED_TRACE(name);
        const std::vector<uint8_t> recording = sample(name);
        std::string bytes(kUnused, '\0');
        bytes.append(recording.begin(), recording.end());
        TempFolder folder;
        const std::string path = folder.write("recording", bytes);
        Indexed alone, behind;
        for (auto [file, indexed] : {std::pair(samplePath(name), &alone), {path, &behind}}) {
            void* parser = SP_CreateFileParser(file.c_str(), Indexed::onIndex, indexed);
            ASSERT_TRUE(parser);
            indexed->wait();
            SP_Destroy(parser);
        }
        ASSERT_EQ(behind.entries.size(), alone.entries.size());
        for (size_t i = 0; i < alone.entries.size(); ++i)
            EXPECT_EQ(behind.entries[i].index.frameOffset,
                      alone.entries[i].index.frameOffset + int64_t{kUnused});
    }
}

TEST(FileParser, tellsItsResultWhenItEnds) {
    TempFolder folder;
    std::vector<uint8_t> movie = sample("mpeg4_pcm.mov");  // the index stands in front
    movie.resize(movie.size() / 2);
    struct Ending {
        std::promise<void*> handle;
        std::promise<int> error;
    } ending;
    auto end = [](void*, SP_FRAME_INFO* frame, SP_INDEX_INFO*, int, void* user) {
        auto& ending = *static_cast<Ending*>(user);
        if (!frame) ending.error.set_value(SP_GetLastError(ending.handle.get_future().get()));
        return 0;
    };
    const std::string path = folder.write("a.mov", {movie.begin(), movie.end()});
    void* parser = SP_CreateFileParser(path.c_str(), end, &ending);
    ending.handle.set_value(parser);
    EXPECT_EQ(ending.error.get_future().get(), SP_ERROR_FILE_READ);
    SP_Destroy(parser);
}

TEST(FileParser, selectsEntriesByKind) {
    Indexed told;
    void* parser = SP_CreateFileParser(samplePath("bframes.h264").c_str(), Indexed::onIndex, &told);
    told.wait();
    auto count = [&](int flags) {
        int n = -1;
        SP_GetIndexCount(parser, flags, &n);
        return n;
    };
    int keys = count(SP_INDEX_BIT_FLAG_VIDEO_I), others = count(SP_INDEX_BIT_FLAG_VIDEO_P),
        between = count(SP_INDEX_BIT_FLAG_VIDEO_B);
    EXPECT_GE(keys, 5);
    EXPECT_EQ(keys + others + between, 50);
    EXPECT_EQ(count(SP_INDEX_BIT_FLAG_AUDIO | SP_INDEX_BIT_FLAG_DATA), 0);

    std::vector<SP_FRAME_INFO> frames(50);
    int copied = -1;
    EXPECT_EQ(
        SP_GetAllIndex(parser, SP_INDEX_BIT_FLAG_VIDEO_I, nullptr, frames.data(), 50, &copied),
        SP_SUCCESS);
    EXPECT_EQ(copied, keys);
    for (int i = 0; i < copied; ++i) EXPECT_EQ(frames[static_cast<size_t>(i)].frameSubType, 0);
    SP_GetAllIndex(parser, SP_INDEX_BIT_FLAG_ALL, nullptr, frames.data(), 2, &copied);
    EXPECT_EQ(copied, 2);
    SP_GetAllIndex(parser, SP_INDEX_BIT_FLAG_ALL, nullptr, nullptr, 0, &copied);
    EXPECT_EQ(copied, 0);
    SP_Destroy(parser);
}

TEST(FileParser, parsesASlice) {
    const std::string path = samplePath("bframes.h264");
    auto offsets = [&](int64_t from, int64_t size) {
        Indexed told;
        void* parser = SP_CreateSliceParser(path.c_str(), Indexed::onIndex, &told, from, size);
        told.wait();
        int progress = 0;
        SP_GetProcess(parser, &progress);
        EXPECT_EQ(progress, 100);
        SP_Destroy(parser);
        std::vector<int64_t> found;
        for (const auto& entry : told.entries) found.push_back(entry.index.frameOffset);
        return found;
    };
    std::vector<int64_t> all = offsets(-1, 5);
    ASSERT_EQ(all.size(), 50u);
    using Offsets = std::vector<int64_t>;
    // A frame that the slice's end cuts is none, the file's last one is.
    EXPECT_EQ(offsets(all[10], all[21] - all[10] - 50),
              Offsets(all.begin() + 10, all.begin() + 20));
    EXPECT_EQ(offsets(all[45], 1 << 30), Offsets(all.begin() + 45, all.end()));
    EXPECT_EQ(offsets(all[10], 0), Offsets());
    EXPECT_EQ(offsets(1 << 30, 5000), Offsets());
}

// Frames that wait for their end are delivered at the end of the file, not after a stop.
TEST(FileParser, closesNoFrameAfterAStop) {
    using namespace Norvale::Avsplit;
    struct Stopper : IIndexCallBack {
        std::unique_ptr<IFileAnalyzer> analyzer =
            CParserCreator::CreateFileAnalyzer(SP_STREAM_TYPE_RAW_H264);
        int frames = 0;
        int OnIndex(SP_INDEX_INFO*, SP_FRAME_INFO*) override {
            ++frames;
            return analyzer->StopParse();
        }
    } stopper;
    IFileManipPtr file =
        CFileFactory::createFileManipObj(samplePath("bframes.h264").c_str(), READ_ONLY);
    EXPECT_EQ(stopper.analyzer->ParseFile(file, &stopper), SP_SUCCESS);
    EXPECT_EQ(stopper.frames, 49);  // of the block that was being parsed
}

TEST(FileParser, refusesWhatItCannotParse) {
    TempFolder folder;
    std::string noise = folder.write("noise", std::string(3 << 20, 'x'));
    std::string small = folder.write("small", "FLV");
    for (const std::string& name : {std::string("/nowhere/file"), noise, small})
        EXPECT_EQ(SP_CreateFileParser(name.c_str(), nullptr, nullptr), nullptr) << name;
    EXPECT_EQ(SP_CreateFileParser(nullptr, nullptr, nullptr), nullptr);
    EXPECT_EQ(SP_CreateFileParserEx(SP_STREAM_TYPE_PS, noise.c_str(), nullptr, nullptr), nullptr);
}

// Callers ask and read while the worker thread still indexes, and so does its own callback. (The
// bytes are the next reader's at once, so nobody looks at them here.)
TEST(FileParser, answersWhileItIndexes) {
    struct Shared {
        std::atomic<void*> parser = nullptr;
        std::atomic<bool> done = false;
        std::atomic<int> readInCallback = 0;
    } shared;
    auto callback = [](void*, SP_FRAME_INFO* frame, SP_INDEX_INFO* index, int, void* user) {
        auto* shared = static_cast<Shared*>(user);
        while (!shared->parser) std::this_thread::yield();
        if (!frame)
            shared->done = true;
        else if (SP_GetFrameByIndex(shared->parser, index, frame) == SP_SUCCESS)
            ++shared->readInCallback;
        return 0;
    };
    void* parser = SP_CreateFileParser(samplePath("large.h264").c_str(), callback, &shared);
    shared.parser = parser;
    auto ask = [&] {
        for (bool last = false; !last;) {
            last = shared.done;
            int count = 0, progress;
            SP_GetIndexCount(parser, SP_INDEX_BIT_FLAG_ALL, &count);
            SP_GetProcess(parser, &progress);
            SP_INDEX_INFO index;
            SP_FRAME_INFO frame;
            if (count == 0) continue;
            EXPECT_EQ(SP_GetOneIndex(parser, count - 1, &index, nullptr), SP_SUCCESS);
            EXPECT_EQ(SP_GetFrameByIndex(parser, &index, &frame), SP_SUCCESS);
        }
    };
    std::thread other(ask);
    ask();
    other.join();
    EXPECT_EQ(shared.readInCallback, 30);
    SP_Destroy(parser);
}

// The callback may give the parser back, and another thread may while the callback runs.
TEST(FileParser, isDestroyedWhileItsCallbackRuns) {
    for (bool byCallback : {true, false}) {
        struct Shared {
            bool byCallback;
            std::atomic<void*> parser = nullptr;
            std::atomic<int> calls = 0;
            std::atomic<bool> over = false;
        } shared{byCallback};
        auto callback = [](void*, SP_FRAME_INFO* frame, SP_INDEX_INFO*, int, void* user) {
            auto* shared = static_cast<Shared*>(user);
            while (!shared->parser) std::this_thread::yield();
            if (++shared->calls == 1 && shared->byCallback) {
                EXPECT_EQ(SP_Destroy(shared->parser), SP_SUCCESS);
            }
            if (!frame) shared->over = true;
            return 0;
        };
        void* parser = SP_CreateFileParser(samplePath("large.h264").c_str(), callback, &shared);
        shared.parser = parser;
        while (!shared.calls) std::this_thread::yield();
        if (!byCallback) {
            EXPECT_EQ(SP_Destroy(parser), SP_SUCCESS);
        }
        while (!shared.over) std::this_thread::yield();
        EXPECT_EQ(SP_GetLastError(parser), SP_ERROR_INVALID_HANDLE);
    }
}

TEST(FileParser, doesNotHoldUpAForkedChildThatExits) {
    GTEST_FLAG_SET(death_test_style, "fast");  // forks, no more
    struct Shared {
        std::atomic<bool> entered = false, leave = false;
    } shared;
    auto callback = [](void*, SP_FRAME_INFO*, SP_INDEX_INFO*, int, void* user) {
        auto* shared = static_cast<Shared*>(user);
        shared->entered = true;
        while (!shared->leave) std::this_thread::yield();
        return 0;
    };
    void* parser = SP_CreateFileParser(samplePath("large.h264").c_str(), callback, &shared);
    while (!shared.entered) std::this_thread::yield();
    EXPECT_EXIT(exit(0), testing::ExitedWithCode(0), "");
    shared.leave = true;
    EXPECT_EQ(SP_Destroy(parser), SP_SUCCESS);
}

// A callback that waits for a thread in another call, and what it uses gone after SP_Destroy.
TEST(FileParser, isDestroyedWhileOthersReadFramesThatTheCallbackWaitsFor) {
    for (int round = 0; round < 50; ++round) {
        struct Shared {
            std::atomic<bool> hasFrame = false, readerDone = false, destroyed = false;
            std::atomic<int> late = 0;
        } shared;
        auto callback = [](void*, SP_FRAME_INFO* frame, SP_INDEX_INFO*, int, void* user) {
            auto* shared = static_cast<Shared*>(user);
            if (shared->destroyed) ++shared->late;
            shared->hasFrame = true;
            while (frame && !shared->readerDone) std::this_thread::yield();
            return 0;
        };
        void* parser = SP_CreateFileParser(samplePath("large.h264").c_str(), callback, &shared);
        while (!shared.hasFrame) std::this_thread::yield();
        std::atomic<bool> reading = false;
        std::thread reader([&] {
            SP_INDEX_INFO index;
            SP_FRAME_INFO frame;
            SP_GetOneIndex(parser, 0, &index, nullptr);
            while (SP_GetFrameByIndex(parser, &index, &frame) == SP_SUCCESS) reading = true;
            shared.readerDone = true;
        });
        while (!reading) std::this_thread::yield();
        EXPECT_EQ(SP_Destroy(parser), SP_SUCCESS);
        shared.destroyed = true;
        reader.join();
        EXPECT_EQ(shared.late, 0);
    }
}

}  // namespace
