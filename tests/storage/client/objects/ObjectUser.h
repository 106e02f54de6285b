#pragma once

#include <gtest/gtest.h>

#include <atomic>
#include <condition_variable>
#include <deque>
#include <random>

#include "storage/base/net/NetThread.h"
#include "storage/client/objects/Object.h"
#include "storage/client/pools/PieceMgr.h"
#include "storage/client/session/ZelkError.h"
#include "storage/messages/ResponseTable.h"
#include "tests/storage/cluster/DataNode.h"

// Uses objects on data nodes as the stream of a collection does.

inline std::string randomBytes(size_t size) {
    std::mt19937 random(static_cast<unsigned>(size));
    std::string bytes(size, 0);
    for (char& byte : bytes) byte = static_cast<char>(random());
    return bytes;
}

struct Layout {
    uint8_t dataNum = 4;
    uint8_t parityNum = 2;
    uint32_t pieceSize = 16;
    uint32_t objectSize = 64 * 16;

    uint32_t stripSize() const { return dataNum * pieceSize; }
};

// The pieces of one strip, with buffers as the erasure code needs them.
class TestStrip {
  public:
    TestStrip(const Layout& layout, std::string_view data) : m_layout(layout) {
        for (unsigned i = 0; i < layout.dataNum; ++i) {
            auto& piece = m_pieces.emplace_back();
            piece.buf = Norvale::ZELK::CPieceMgr::instance()->get(layout.pieceSize);
            piece.len = static_cast<uint32_t>(std::min<size_t>(data.size(), layout.pieceSize));
            data.copy(piece.buf, piece.len);
            data.remove_prefix(piece.len);
        }
    }
    ~TestStrip() {
        for (auto& piece : m_pieces)
            Norvale::ZELK::CPieceMgr::instance()->put(piece.buf, m_layout.pieceSize);
    }
    TestStrip(const TestStrip&) = delete;

    std::vector<Norvale::ZELK::DataPiece*> pieces() {
        std::vector<Norvale::ZELK::DataPiece*> result;
        for (auto& piece : m_pieces) result.push_back(&piece);
        return result;
    }
    std::string data(size_t length) const {
        std::string result;
        for (const auto& piece : m_pieces) result.append(piece.data(), piece.len);
        return result.substr(0, length);
    }

  private:
    const Layout m_layout;
    std::deque<Norvale::ZELK::DataPiece> m_pieces;
};

class ObjectUser {
  public:
    ObjectUser(const Layout& layout, std::shared_ptr<Norvale::ZELK::CSDKMetrics> metrics)
        : object(std::make_shared<Norvale::ZELK::CObject>(std::move(metrics))), m_layout(layout) {}
    // Takes over an object that is connected.
    ObjectUser(const Layout& layout, std::shared_ptr<Norvale::ZELK::CObject> connected)
        : object(std::move(connected)), m_layout(layout) {
        start();
    }
    ~ObjectUser() { object->close(); }

    bool connect(const Norvale::ZELK::LocatedObject& located,
                 Norvale::ZELK::ObjectCollectionMode mode, uint32_t timeoutMs = 60000) {
        auto proc = [this](uint16_t, int64_t, bool isReady) {
            std::lock_guard lock(m_mutex);
            error = isReady ? 0 : Norvale::ZELK::getZOSLastError();
            m_isAnswered = true;
            m_changed.notify_all();
        };
        if (!object->init(located, proc, mode, timeoutMs, m_layout.objectSize)) {
            error = Norvale::ZELK::getZOSLastError();
            return false;
        }
        std::unique_lock lock(m_mutex);
        m_changed.wait(lock, [this] { return m_isAnswered; });
        if (error != 0) return false;
        lock.unlock();
        start();
        return true;
    }

    // Both keep up to `window` strips under way and return whether all went well.
    bool write(std::string_view data, size_t window = 5) {
        while (!data.empty()) {
            const size_t size = std::min<size_t>(data.size(), m_layout.stripSize());
            if (!send(window, data.substr(0, size), 0)) break;
            data.remove_prefix(size);
        }
        return finish();
    }
    std::string read(size_t length, size_t window = 5) {
        for (size_t offset = 0; offset < length; offset += m_layout.stripSize())
            if (!send(window, {}, static_cast<uint32_t>(offset))) break;
        finish();
        return received.substr(0, length);
    }

    const std::shared_ptr<Norvale::ZELK::CObject> object;
    // Of the latest report, unless told otherwise.
    std::atomic<Norvale::ZELK::ObjectCollectionState> health{};
    std::string received;  // of all
    std::vector<std::pair<int, Norvale::ZELK::Block>> badBlocks;
    bool isEnd = false;
    int rebuilt = 0;  // strips
    int error = 0;

  private:
    void start() {
        object->start([this](uint32_t offset, int length, bool isEnd, bool isRebuilt,
                             const auto* bad) { onReport(offset, length, isEnd, isRebuilt, bad); },
                      [this](auto state) { health = state; }, Norvale::ZELK::SingleFileCollection);
    }
    bool send(size_t window, std::string_view data, uint32_t offset) {
        std::unique_lock lock(m_mutex);
        m_changed.wait(lock, [&] { return m_underWay.size() < window; });
        if (error != 0) return false;
        TestStrip& strip = *m_underWay.emplace_back(std::make_unique<TestStrip>(m_layout, data));
        lock.unlock();
        const int result =
            data.empty() ? object->read(offset, strip.pieces()) : object->append(strip.pieces());
        object->flush();
        if (result == 0) return true;
        lock.lock();
        error = Norvale::ZELK::getZOSLastError();
        m_underWay.pop_back();
        return false;
    }
    bool finish() {
        std::unique_lock lock(m_mutex);
        m_changed.wait(lock, [&] { return m_underWay.empty(); });
        return error == 0;
    }

    void onReport(uint32_t offset, int length, bool end, bool isRebuilt,
                  const Norvale::ZELK::CObject::BadBlocks* bad) {
        EXPECT_FALSE(m_isReporting.exchange(true)) << "two reports at once";
        const int reason = Norvale::ZELK::getZOSLastError();
        std::lock_guard lock(m_mutex);
        EXPECT_TRUE(m_reported == 0 || offset == m_reported + m_layout.stripSize());
        m_reported = offset;
        if (length < 0)
            error = reason;
        else
            received += m_underWay.front()->data(length);
        isEnd = end;
        rebuilt += isRebuilt;
        if (bad) badBlocks.insert(badBlocks.end(), bad->begin(), bad->end());
        m_underWay.pop_front();
        m_isReporting = false;
        m_changed.notify_all();
    }

    const Layout m_layout;
    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::deque<std::unique_ptr<TestStrip>> m_underWay;
    uint32_t m_reported = 0;
    bool m_isAnswered = false;
    std::atomic<bool> m_isReporting{false};
};

// Data nodes and the reactor. Afterwards every object must have ended.
class ObjectsTest : public testing::Test {
  protected:
    static void SetUpTestSuite() {
        Norvale::ZELK::registerResponses();
        ASSERT_EQ(Norvale::NetFramework::CNetThread::CreateThreadPool(4, false), 0);
    }
    static void TearDownTestSuite() { Norvale::NetFramework::CNetThread::DestroyThreadPool(); }

    ObjectsTest() {
        for (auto& node : nodes) node = std::make_unique<DataNode>();
    }
    ~ObjectsTest() override { metrics->releaseMetrics(); }

    Norvale::ZELK::LocatedObject locate(const Layout& layout, int64_t size = 0,
                                        bool isClosed = false) const {
        Norvale::ZELK::LocatedObject object;
        object.fileId = 70;
        object.objectId = 1;
        object.objectSize = size;
        object.objectStatus = isClosed;
        object.dataNum = layout.dataNum;
        object.parityNum = layout.parityNum;
        object.pieceSize = static_cast<int>(layout.pieceSize);
        object.blocks.resize(layout.dataNum + layout.parityNum);
        for (size_t i = 0; i < object.blocks.size(); ++i) {
            object.blocks[i].blockId = static_cast<uint8_t>(i);
            object.blocks[i].dataNode = nodes[i]->id();
        }
        return object;
    }

    std::array<std::unique_ptr<DataNode>, 6> nodes;
    std::shared_ptr<Norvale::ZELK::CSDKMetrics> metrics =
        std::make_shared<Norvale::ZELK::CSDKMetrics>();
};
