#include <future>

#include "storage/client/objects/DataNodeClient.h"
#include "storage/protocol/wire/ErrorCode.h"
#include "tests/storage/client/objects/ObjectUser.h"

using namespace Norvale::ZELK;

namespace {

class BlockTest : public ObjectsTest {
  protected:
    std::shared_ptr<CBlock> create(const DataNodeId& dataNode) const {
        CBlock::Place place;
        place.id = 3;
        place.index.fileId = 70;
        place.dataNode = dataNode;
        place.dataNum = 1;
        place.pieceSize = 16;
        return CBlock::create(place);
    }
    // The last error of a failed connection, or 0.
    static int connect(CBlock& block) {
        std::promise<int> result;
        auto proc = [&](uint8_t, bool isConnected) {
            result.set_value(isConnected ? 0 : getZOSLastError());
        };
        if (!block.init(ObjectCollectionRead, 0, 60000, proc)) return getZOSLastError();
        return result.get_future().get();
    }
    static void close(const std::shared_ptr<CBlock>& block) {
        std::promise<void> closed;
        if (block->close([&](uint8_t) { closed.set_value(); })) closed.get_future().wait();
    }
};

TEST_F(BlockTest, tellsWhetherItIsConnected) {
    const DataNodeId node = nodes[0]->id();
    auto block = create(node);
    EXPECT_EQ(connect(*block), 0);
    EXPECT_NE(block->print_string().find("id:3"), std::string::npos);
    close(block);

    nodes[0]->stop();
    EXPECT_EQ(connect(*create(node)), kErrorDataNodeNetwork);
    EXPECT_EQ(connect(*create({})), kErrorMetadata);
}

// Four heartbeats stay unanswered; when the fifth is due, the block gives up.
TEST_F(BlockTest, silentNodeIsGivenUp) {
    nodes[0]->fail(2005, {Fault::kSilent});
    auto block = create(nodes[0]->id());
    ASSERT_EQ(connect(*block), 0);
    DataPiece piece;
    char buffer[16];
    piece.buf = buffer;
    std::promise<int> result;
    block->setIoProc([&](uint8_t, DataPiece*, int length, bool, int) { result.set_value(length); });
    // Only the heartbeat ends this read within a minute.
    nodes[0]->fail(2003, {Fault::kSilent});
    ASSERT_EQ(block->read(&piece), 0);
    EXPECT_EQ(result.get_future().get(), -1);
    EXPECT_EQ(nodes[0]->count(2005), 4);
    EXPECT_EQ(block->read(&piece), -1);
    close(block);
}

TEST_F(BlockTest, clientAsksForTheSizeOfABlock) {
    BlockIndex index;
    index.fileId = 70;
    uint32_t size = 5;
    {
        CDataNodeClient client("127.0.0.1", nodes[0]->port());
        EXPECT_EQ(client.getBlockInfo(index, size), -1);  // the node has no such block
        nodes[0]->fail(2004, {Fault::kOtherClass}, 1);
        EXPECT_EQ(client.getBlockInfo(index, size), -1);
        nodes[0]->fail(2004, {Fault::kCut}, 1);
        EXPECT_EQ(client.getBlockInfo(index, size), -1);
    }
    nodes[0]->stop();
    CDataNodeClient client("127.0.0.1", nodes[0]->port());
    EXPECT_EQ(client.getBlockInfo(index, size), -1);
    EXPECT_EQ(size, 5u);
}

}  // namespace
