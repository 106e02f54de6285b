#include <future>
#include <set>

#include "storage/messages/Oc2dnReadBlockMessage.h"
#include "storage/protocol/wire/ErrorCode.h"
#include "tests/storage/client/objects/ObjectUser.h"

using namespace Norvale::ZELK;

namespace {

constexpr uint16_t kPrepare = 2001, kWrite = 2002, kRead = 2003;
constexpr uint32_t kTimeoutMs = 4000;  // only silent nodes let it pass

class ObjectTest : public ObjectsTest {
  protected:
    void writeObject(const Layout& layout, const std::string& data) {
        ObjectUser writer(layout, metrics);
        ASSERT_TRUE(writer.connect(locate(layout), ObjectCollectionWrite));
        ASSERT_TRUE(writer.write(data));
        EXPECT_EQ(writer.health, ObjectCollectionHealthy);
    }
    // The nodes hold all that was written.
    void waitForEnd() { metrics->releaseMetrics(); }
};

TEST_F(ObjectTest, stripsAreReadAsTheyWereWritten) {
    for (Layout layout : {Layout{4, 2}, Layout{2, 1}, Layout{1, 2}, Layout{1, 0}}) {
        SCOPED_TRACE(testing::PrintToString(int{layout.dataNum}));
        for (size_t size : {size_t{1}, size_t{layout.stripSize()}, 7ul * layout.stripSize() + 20}) {
            const std::string data = randomBytes(size);
            writeObject(layout, data);
            waitForEnd();
            for (const auto& [index, block] : nodes[0]->blocks()) EXPECT_TRUE(block.isClosed);

            ObjectUser reader(layout, metrics);
            const auto located = locate(layout, static_cast<int64_t>(size), true);
            ASSERT_TRUE(reader.connect(located, ObjectCollectionRead));
            EXPECT_EQ(reader.read(size), data);
            EXPECT_TRUE(reader.isEnd);
            EXPECT_EQ(reader.rebuilt, 0);
        }
    }
}

TEST_F(ObjectTest, writingGoesOnWhereItEnded) {
    const Layout layout;
    const std::string data = randomBytes(6 * layout.stripSize());
    writeObject(layout, data.substr(0, 2 * layout.stripSize()));
    waitForEnd();
    {
        ObjectUser writer(layout, metrics);
        ASSERT_TRUE(writer.connect(locate(layout, 2 * layout.stripSize()), ObjectCollectionWrite));
        EXPECT_TRUE(writer.object->setDataAttr("key", 3, "value", 5));
        EXPECT_TRUE(writer.write(data.substr(2 * layout.stripSize())));
    }
    waitForEnd();
    ObjectUser reader(layout, metrics);
    const auto located = locate(layout, static_cast<int64_t>(data.size()), true);
    ASSERT_TRUE(reader.connect(located, ObjectCollectionRead));
    EXPECT_EQ(reader.read(data.size()), data);
}

// With drops on the way this takes longer than a test may.
TEST_F(ObjectTest, manySmallPiecesMayBeUnderWay) {
    const Layout layout{1, 0, 4096, 40 << 20};
    const std::string data = randomBytes(layout.objectSize);
    writeObject(layout, data);
    waitForEnd();
    ObjectUser reader(layout, metrics);
    const auto located = locate(layout, layout.objectSize, true);
    ASSERT_TRUE(reader.connect(located, ObjectCollectionRead, kTimeoutMs));
    EXPECT_TRUE(reader.read(data.size(), 20) == data) << reader.error;
}

struct NodeFault {
    const char* name;
    std::function<void(DataNode&)> apply;
    int error;         // of the object when too many nodes have it
    int badKind = -1;  // as which a reader reports the block
};

// A fault that the node meets after it has answered well a few times.
NodeFault answering(const char* name, uint16_t cmd, Fault fault, int error, int badKind = -1) {
    return {name, [=](DataNode& node) { node.fail(cmd, fault); }, error, badKind};
}

TEST_F(ObjectTest, writingOutlivesAsManyNodesAsThereAreParityBlocks) {
    const NodeFault faults[] = {
        answering("refuses the block", kPrepare, {Fault::kRefuse, -70001}, -70001),
        answering("refuses a piece", kWrite, {Fault::kRefuse, -70002}, -70002),
        answering("breaks the link", kWrite, {Fault::kCut}, kErrorDataNodeNetwork),
        answering("breaks off its answer", kWrite, {Fault::kHalf}, kErrorDataNodeNetwork),
        answering("never answers", kWrite, {Fault::kSilent}, kErrorDataNodeNetwork),
        answering("answers something else", kWrite, {Fault::kOtherClass}, kErrorMessageParse),
        {"is away", [](DataNode& node) { node.stop(); }, kErrorDataNodeNetwork},
    };
    const Layout layout;
    const std::string data = randomBytes(9 * layout.stripSize() + 40);
    for (const NodeFault& fault : faults) {
        SCOPED_TRACE(fault.name);
        fault.apply(*nodes[1]);
        fault.apply(*nodes[5]);
        {
            ObjectUser writer(layout, metrics);
            ASSERT_TRUE(writer.connect(locate(layout), ObjectCollectionWrite, kTimeoutMs));
            EXPECT_TRUE(writer.write(data)) << writer.error;
            EXPECT_EQ(writer.health, ObjectCollectionDegraded);
        }
        waitForEnd();
        {
            ObjectUser reader(layout, metrics);
            const auto located = locate(layout, static_cast<int64_t>(data.size()), true);
            ASSERT_TRUE(reader.connect(located, ObjectCollectionRead));
            EXPECT_EQ(reader.read(data.size()), data);
            EXPECT_GT(reader.rebuilt, 0);
        }
        fault.apply(*nodes[2]);
        {
            ObjectUser writer(layout, metrics);
            if (writer.connect(locate(layout), ObjectCollectionWrite, kTimeoutMs)) {
                EXPECT_FALSE(writer.write(data));
                EXPECT_EQ(writer.health, ObjectCollectionBroken);
            }
            EXPECT_EQ(writer.error, fault.error);
        }
        waitForEnd();
        for (int i : {1, 2, 5}) {
            nodes[i]->behave();
            if (!nodes[i]->isRunning()) nodes[i]->start();
            nodes[i]->change([](auto&, DataNode::Block& block) { block = {}; });
        }
    }
}

TEST_F(ObjectTest, readingOutlivesAsManyNodesAsThereAreParityBlocks) {
    const auto change = [](auto how) {
        return [how](DataNode& node) {
            node.change([how](auto&, DataNode::Block& b) { how(b.data); });
        };
    };
    const NodeFault faults[] = {
        answering("has lost the block", kRead, {Fault::kRefuse, kErrorBlockMissing},
                  kErrorBlockMissing, 0),
        answering("has a short block", kRead, {Fault::kRefuse, kErrorReadOffset}, kErrorReadOffset,
                  1),
        answering("closed the block early", kRead, {Fault::kRefuse, kErrorBlockClosed},
                  kErrorDataNodeLimit),
        answering("breaks the link", kRead, {Fault::kCut}, kErrorDataNodeNetwork),
        answering("breaks off its answer", kRead, {Fault::kHalf}, kErrorDataNodeNetwork),
        answering("never answers", kRead, {Fault::kSilent}, kErrorDataNodeNetwork),
        answering("answers something else", kRead, {Fault::kOtherClass}, kErrorMessageParse),
        {"is away", [](DataNode& node) { node.stop(); }, kErrorDataNodeNetwork},
        {"has less than it must have",
         change([](std::string& data) { data.resize(data.size() - 20); }), kErrorDataNodeLimit},
        {"has nothing", change([](std::string& data) { data.clear(); }), kErrorDataNodeLimit},
    };
    const Layout layout;
    const std::string data = randomBytes(9 * layout.stripSize() + 40);
    const auto located = locate(layout, static_cast<int64_t>(data.size()), true);
    for (const NodeFault& fault : faults) {
        SCOPED_TRACE(fault.name);
        writeObject(layout, data);
        waitForEnd();
        fault.apply(*nodes[0]);
        fault.apply(*nodes[2]);
        {
            ObjectUser reader(layout, metrics);
            ASSERT_TRUE(reader.connect(located, ObjectCollectionRead, kTimeoutMs));
            EXPECT_EQ(reader.read(data.size()), data) << reader.error;
            EXPECT_TRUE(reader.isEnd);
            std::set<int> kinds;
            for (const auto& [kind, block] : reader.badBlocks) kinds.insert(kind);
            EXPECT_EQ(kinds, fault.badKind < 0 ? std::set<int>() : std::set{fault.badKind});
        }
        waitForEnd();
        fault.apply(*nodes[5]);
        {
            ObjectUser reader(layout, metrics);
            if (reader.connect(located, ObjectCollectionRead, kTimeoutMs)) reader.read(data.size());
            EXPECT_EQ(reader.error, fault.error);
        }
        waitForEnd();
        for (int i : {0, 2, 5}) {
            nodes[i]->behave();
            if (!nodes[i]->isRunning()) nodes[i]->start();
        }
    }
}

// The answer that completes a strip is a failure; the piece that came short before must not pass.
TEST_F(ObjectTest, shortPieceIsFoundWhenAnotherOneFailsLater) {
    const Layout layout;
    const std::string data = randomBytes(2 * layout.stripSize());
    writeObject(layout, data);
    waitForEnd();
    nodes[0]->change(
        [](auto&, DataNode::Block& block) { block.data.resize(block.data.size() - 4); });
    nodes[2]->fail(kRead, {Fault::kSilent});
    ObjectUser reader(layout, metrics);
    const auto located = locate(layout, static_cast<int64_t>(data.size()), true);
    ASSERT_TRUE(reader.connect(located, ObjectCollectionRead, kTimeoutMs));
    EXPECT_EQ(reader.read(data.size()), data);
}

TEST_F(ObjectTest, moreDataThanAskedForIsNeverCopied) {
    struct GenerousNode : DataNode {
        GenerousNode() {
            on<COc2dnReadBlockMessage, CResOc2dnReadBlockMessage>([this](auto&, auto& response) {
                response.setBuffer(tooMuch.data(), static_cast<int>(tooMuch.size()), false);
            });
        }
        ~GenerousNode() override { stop(); }
        const std::string tooMuch = std::string(100, 'x');
    };
    const Layout layout;
    const std::string data = randomBytes(3 * layout.stripSize());
    writeObject(layout, data);
    waitForEnd();
    nodes[1] = std::make_unique<GenerousNode>();
    ObjectUser reader(layout, metrics);
    const auto located = locate(layout, static_cast<int64_t>(data.size()), true);
    ASSERT_TRUE(reader.connect(located, ObjectCollectionRead));
    EXPECT_EQ(reader.read(data.size()), data);
    EXPECT_EQ(reader.rebuilt, 3);
}

// A strip is reported as soon as it can be rebuilt. The object ends when the rest has come.
TEST_F(ObjectTest, closesWhileParityPiecesAreStillToCome) {
    struct HeldNode : DataNode {
        HeldNode() {
            on<COc2dnReadBlockMessage, CResOc2dnReadBlockMessage>(
                [this](auto&, auto&) { mayAnswer.get_future().wait(); });
        }
        ~HeldNode() override { stop(); }
        std::promise<void> mayAnswer;
    };
    const Layout layout;
    const std::string data = randomBytes(layout.stripSize());
    writeObject(layout, data);
    waitForEnd();
    nodes[0]->fail(kRead, {Fault::kRefuse, kErrorBlockMissing});
    auto* held = new HeldNode;
    nodes[5].reset(held);
    std::weak_ptr<CObject> object;
    {
        ObjectUser reader(layout, metrics);
        object = reader.object;
        const auto located = locate(layout, static_cast<int64_t>(data.size()), true);
        ASSERT_TRUE(reader.connect(located, ObjectCollectionRead));
        EXPECT_EQ(reader.read(data.size()), data);
    }
    EXPECT_FALSE(object.expired());
    held->mayAnswer.set_value();
    waitForEnd();
    EXPECT_TRUE(object.expired());
}

// Every node has closed its block early, and says so with each piece.
TEST_F(ObjectTest, whatADeadWriterStoredIsRead) {
    struct LeftNode : DataNode {
        explicit LeftNode(std::string piece) : piece(std::move(piece)) {
            on<COc2dnReadBlockMessage, CResOc2dnReadBlockMessage>([this](auto&, auto& response) {
                response.setErrorType(kErrorBlockClosed);
                response.setBuffer(this->piece.data(), static_cast<int>(this->piece.size()), true);
            });
        }
        ~LeftNode() override { stop(); }
        const std::string piece;
    };
    const Layout layout;
    const std::string data = randomBytes(layout.stripSize());
    for (size_t i = 0; i < nodes.size(); ++i)
        nodes[i] = std::make_unique<LeftNode>(
            i < layout.dataNum ? data.substr(i * layout.pieceSize, layout.pieceSize) : "");
    ObjectUser reader(layout, metrics);
    ASSERT_TRUE(reader.connect(locate(layout, layout.objectSize), ObjectCollectionRead));
    EXPECT_EQ(reader.read(data.size()), data) << reader.error;
    EXPECT_FALSE(reader.isEnd);
}

TEST_F(ObjectTest, readerFollowsAWriter) {
    const Layout layout;
    const std::string data = randomBytes(3 * layout.stripSize());
    ObjectUser writer(layout, metrics);
    ASSERT_TRUE(writer.connect(locate(layout), ObjectCollectionWrite));
    ObjectUser reader(layout, metrics);
    ASSERT_TRUE(reader.connect(locate(layout, layout.objectSize), ObjectCollectionRead));
    ASSERT_TRUE(writer.write(std::string_view(data).substr(0, 2 * layout.stripSize())));
    EXPECT_EQ(reader.read(data.size()), data.substr(0, 2 * layout.stripSize()));
    EXPECT_FALSE(reader.isEnd);
    EXPECT_EQ(reader.error, 0);
}

TEST_F(ObjectTest, manyStripsAreReportedInOrderAndOneByOne) {
    Layout layout;
    layout.objectSize = 2000 * layout.stripSize();
    const std::string data = randomBytes(layout.objectSize);
    ObjectUser writer(layout, metrics);
    ASSERT_TRUE(writer.connect(locate(layout), ObjectCollectionWrite));
    ASSERT_TRUE(writer.write(data, 20));
    ObjectUser reader(layout, metrics);
    ASSERT_TRUE(reader.connect(locate(layout, layout.objectSize, true), ObjectCollectionRead));
    EXPECT_EQ(reader.read(data.size(), 20), data);
}

TEST_F(ObjectTest, unusableLocationsAreRefused) {
    const Layout layout;
    const std::pair<const char*, std::function<void(LocatedObject&)>> cases[] = {
        {"no id", [](auto& object) { object.objectId = 0; }},
        {"no data blocks", [](auto& object) { object.dataNum = 0; }},
        {"a block is missing", [](auto& object) { object.blocks.pop_back(); }},
        {"too many blocks", [](auto& object) { object.dataNum = 127, object.blocks.resize(129); }},
        {"no piece size", [](auto& object) { object.pieceSize = 0; }},
        {"ends inside a strip", [](auto& object) { object.objectSize = 70; }},
        {"fuller than full",
         [&](auto& object) { object.objectSize = layout.objectSize + layout.stripSize(); }},
        {"no addresses",
         [](auto& object) {
             for (auto& block : object.blocks) block.dataNode.addr = "0.0.0.0";
         }},
    };
    for (const auto& [name, spoil] : cases) {
        LocatedObject located = locate(layout);
        spoil(located);
        ObjectUser writer(layout, metrics);
        EXPECT_FALSE(writer.connect(located, ObjectCollectionWrite)) << name;
        EXPECT_EQ(writer.error, kErrorMetadata) << name;
    }
}

}  // namespace
