#include "storage/client/pools/StripNodeMgr.h"

#include "platform/infra/AtExit.h"
#include "storage/protocol/runtime/LogWriter.h"

namespace Norvale::ZELK {

StripNodeMgr* StripNodeMgr::instance() {
    static StripNodeMgr* const manager = [] {
        CLog::instance();  // made first, so that the log ends after the pool
        Infra::atExit([] { instance()->stop(); });
        return new StripNodeMgr;
    }();
    return manager;
}

StripNodeMgr::StripNodeMgr() : m_thread("StripNodeMgr", {&StripNodeMgr::reserve, this}) {}

void StripNodeMgr::stop() {
    m_thread.stop();
    m_nodes.logLeaks();
}

StripInfoNode* StripNodeMgr::get(uint8_t dataNum, uint8_t ECNum, int pieceSize, uint32_t offset) {
    StripInfoNode* node = m_nodes.get();
    node->init(dataNum, ECNum, pieceSize, offset);
    return node;
}

void StripNodeMgr::put(StripInfoNode* node) {
    ZELK_ASSERT(node);
    node->fini();
    m_nodes.put(node);
}

void StripNodeMgr::reserve() {
    m_nodes.reserve();
}

}  // namespace Norvale::ZELK
