#pragma once

#include <cstdint>
#include <string>

#include "platform/infra/Semaphore.h"
#include "storage/base/net/SockAddrStorage.h"
#include "storage/protocol/transport/Stream.h"
#include "storage/protocol/wire/BlockRecords.h"

namespace Norvale::ZELK {

// Asks one data node about the blocks that it holds, and waits for the answers. For one thread.
class CDataNodeClient {
  public:
    CDataNodeClient(const std::string& address, uint16_t port);
    ~CDataNodeClient();  // waits for the end of the connection; not on a thread of the reactor
    CDataNodeClient(const CDataNodeClient&) = delete;
    CDataNodeClient& operator=(const CDataNodeClient&) = delete;

    // Connects when it has to. 0 and the number of bytes in the block, or -1.
    int getBlockInfo(const BlockIndex& blockIndex, uint32_t& usedSize);

  private:
    bool connectDataNode();
    void connectCallback(int event, PacketPtr packet);

    NetFramework::CSockAddrStorage m_address;
    std::unique_ptr<CStream> m_stream;  // set while connected
    uint32_t m_sequence = 1;
    Infra::CSemaphore m_closed;
};

}  // namespace Norvale::ZELK
