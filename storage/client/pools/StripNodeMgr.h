#pragma once

#include "storage/client/pools/MemMgr.h"
#include "storage/client/pools/StripInfoNode.h"
#include "storage/client/pools/TrimThread.h"

namespace Norvale::ZELK {

// The strip nodes of the process. Thread-safe. Idle pages are freed every ten minutes.
class StripNodeMgr {
  public:
    static StripNodeMgr* instance();  // never destroyed, as CPieceMgr

    // An initialised node. dataNum and ECNum together are at most StripInfoNode::kMaxPieces.
    StripInfoNode* get(uint8_t dataNum, uint8_t ECNum, int pieceSize, uint32_t offset);
    void put(StripInfoNode* node);  // with the buffers of its parity pieces
    void reserve();                 // frees the idle pages now

  private:
    StripNodeMgr();
    void stop();

    CMemMgr<StripInfoNode> m_nodes;
    CTrimThread m_thread;
};

}  // namespace Norvale::ZELK
