#pragma once

#include <gtest/gtest.h>

#include <random>

#include "storage/client/include/ZelkFileSystem.h"
#include "storage/protocol/runtime/LogWriter.h"
#include "tests/storage/cluster/Cluster.h"
#include "tests/support/LogCapture.h"

// The client's log comes to the base runtime's while this lives.
struct LogRoute {
    LogRoute() { set(true); }
    ~LogRoute() { set(false); }
    static void set(bool isCaptured) {
        Norvale::ZELK::CLog::instance()->init("./log", "SDK", 4, false, true, 10, 2, 4 << 20,
                                              isCaptured);
    }
};
struct ClientLog : private LogRoute, public LogCapture {};

// A file system that is logged in to a cluster of its own.
struct ClusterTest : testing::Test {
    explicit ClusterTest(size_t nodeCount = 6, MetadataServer::Sizes sizes = {})
        : cluster(nodeCount, sizes) {}

    void SetUp() override {
        ASSERT_TRUE(fileSystem.initialize(config())) << lastError();
        ASSERT_TRUE(fileSystem.createBucket("b").isValid()) << lastError();
    }

    Norvale::ZELK::Config config(const char* password = "secret") const {
        return {.address = "127.0.0.1",
                .port = cluster.catalog.port(),
                .userName = "admin",
                .password = password};
    }
    static std::string lastError() {
        int code = Norvale::ZELK::getLastError();
        return std::to_string(code) + " " + Norvale::ZELK::getErrorMsg(code);
    }

    static std::string randomData(size_t size) {
        std::string data(size, 0);
        std::mt19937_64 random(size);
        for (char& each : data) each = static_cast<char>(random());
        return data;
    }

    // Writes in pieces of odd sizes.
    static bool writeAll(Norvale::ZELK::CFile& file, std::string_view data) {
        std::mt19937 random(1);
        while (!data.empty()) {
            auto size = static_cast<uint32_t>(std::min<size_t>(data.size(), 1 + random() % 99991));
            int taken = file.write(data.data(), size);
            if (taken < 0) return false;
            if (taken == 0) std::this_thread::sleep_for(std::chrono::microseconds(50));
            data.remove_prefix(taken);
        }
        return true;
    }
    // As much as there is, up to `size`; an error ends it too.
    static std::string readAll(Norvale::ZELK::CFile& file, size_t size) {
        std::string data(size, 0);
        size_t done = 0;
        while (done < size) {
            auto want = static_cast<uint32_t>(std::min<size_t>(size - done, 777777));
            int taken = file.read(data.data() + done, want);
            if (taken < 0) break;
            done += taken;
        }
        data.resize(done);
        return data;
    }
    Norvale::ZELK::CFile openToRead(const char* path) {
        Norvale::ZELK::CFile file = fileSystem.open(path, Norvale::ZELK::FileModeRead);
        uint32_t on = 1;
        if (file.isValid()) file.setOption(Norvale::ZELK::zelkOptSyncWrite, &on, sizeof on);
        return file;
    }

    Cluster cluster;
    Norvale::ZELK::CZFileSystem fileSystem;
};
