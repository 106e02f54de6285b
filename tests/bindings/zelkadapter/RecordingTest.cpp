#include <gtest/gtest.h>

#include <atomic>
#include <cstdio>
#include <filesystem>
#include <thread>

#include "bindings/zelkadapter/include/zelk_api.h"
#include "media/avsplit/include/avsplit.h"
#include "tests/support/Shell.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/Samples.h"

// The whole road of a recording, with the libraries as hosts load them.
namespace {

// A storage cluster in a process of its own.
class ClusterProgram {
  public:
    explicit ClusterProgram(const TempFolder& folder)
        : m_output(folder.path("cluster.txt")),
          m_input(popen((quoted(CLUSTER_PROGRAM) + " > " + m_output).c_str(), "w")) {
        std::string greeting = waitFor("password");
        port = atoi(greeting.substr(greeting.find(':') + 1).c_str());
    }
    ~ClusterProgram() { pclose(m_input); }

    void order(const std::string& command) {
        fprintf(m_input, "%s\n", command.c_str());
        fflush(m_input);
        waitFor(command + " done");
    }

    int port = 0;

  private:
    std::string waitFor(const std::string& text) const {
        for (;;) {
            std::ifstream file(m_output);
            std::string all{std::istreambuf_iterator<char>(file), {}};
            if (all.find(text) != all.npos) return all;
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
    }

    const std::string m_output;
    FILE* const m_input;
};

// The frames of a file, by its index.
std::vector<std::vector<uint8_t>> framesOf(const std::string& name) {
    std::atomic<bool> isDone{false};
    fFileIndex onIndex = [](void*, SP_FRAME_INFO* frame, SP_INDEX_INFO*, int, void* user) {
        auto* done = static_cast<std::atomic<bool>*>(user);
        if (!frame) {
            *done = true;
            done->notify_all();
        }
        return 0;
    };
    std::vector<std::vector<uint8_t>> frames;
    void* parser = SP_CreateFileParser(name.c_str(), onIndex, &isDone);
    if (!parser) return frames;
    isDone.wait(false);
    int count = 0;
    SP_GetIndexCount(parser, SP_INDEX_BIT_FLAG_ALL, &count);
    for (int i = 0; i < count; ++i) {
        SP_INDEX_INFO entry;
        SP_FRAME_INFO frame;
        SP_GetOneIndex(parser, i, &entry, &frame);
        if (SP_GetFrameByIndex(parser, &entry, &frame) == SP_SUCCESS)
            frames.emplace_back(frame.framePointer, frame.framePointer + frame.frameLen);
    }
    SP_Destroy(parser);
    return frames;
}

TEST(RecordingTest, isWrittenToTheClusterIndexedAndReadBack) {
    TempFolder folder;
    std::filesystem::current_path(folder.path());
    ClusterProgram cluster(folder);
    ZELKConfig config{};
    config.address = "127.0.0.1";
    config.port = cluster.port;
    config.userName = "admin";
    config.password = "secret";
    ZELKHandle fs = zelkCreate(&config);
    ASSERT_TRUE(isZELKHandleValid(fs)) << zelkGetLastError();
    ASSERT_TRUE(zelkCloseBucket(zelkCreateBucket(fs, "b")));

    const std::vector<uint8_t> stream = sample("large.h264");
    ZELKFileHandle file = zelkCreateFile(fs, "b/recording.h264", 4, 2, 1);
    for (size_t done = 0; done < stream.size();) {
        int taken = zelkWrite(file, reinterpret_cast<const char*>(stream.data()) + done,
                              static_cast<uint32_t>(stream.size() - done));
        ASSERT_GE(taken, 0);
        done += taken;
    }
    ASSERT_TRUE(zelkCloseFile(file)) << zelkGetLastError();
    ASSERT_TRUE(zelkClose(fs));

    const std::string url =
        "zelk://admin:secret@127.0.0.1:" + std::to_string(cluster.port) + "/b/recording.h264";
    const auto expected = framesOf(samplePath("large.h264"));
    ASSERT_FALSE(expected.empty());
    EXPECT_TRUE(framesOf(url) == expected);
    cluster.order("stop 1");
    EXPECT_TRUE(framesOf(url) == expected);
    std::filesystem::current_path("/");
}

}  // namespace
