#pragma once

#include "storage/protocol/wire/BlockRecords.h"
#include "tests/storage/cluster/ClusterServer.h"

// Keeps blocks in memory.
class DataNode : public ClusterServer {
  public:
    struct Block {
        std::string data;
        bool isClosed = false;  // by the client that wrote it
    };

    DataNode();
    ~DataNode() override { stop(); }

    Norvale::ZELK::DataNodeId id() const;
    std::map<Norvale::ZELK::BlockIndex, Block> blocks() const;
    // Changes what it holds, to make a damaged disk.
    void change(const std::function<void(const Norvale::ZELK::BlockIndex&, Block&)>& change);

  private:
    std::map<Norvale::ZELK::BlockIndex, Block> m_blocks;
};
