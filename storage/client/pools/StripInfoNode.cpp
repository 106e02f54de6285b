#include "storage/client/pools/StripInfoNode.h"

#include <algorithm>

#include "platform/infra/Time.h"
#include "storage/client/pools/PieceMgr.h"
#include "storage/client/pools/TimeCost.h"
#include "storage/protocol/runtime/Assert.h"
#include "storage/protocol/runtime/Log.h"

namespace Norvale::ZELK {

void StripInfoNode::init(uint8_t dataNum, uint8_t ECNum, int size, uint32_t stripOffset) {
    ZELK_ASSERT(dataNum + ECNum <= static_cast<int>(kMaxPieces));
    ZELK_ASSERT(ecInfo.empty());
    mask.fill(0);
    eof.fill(0);
    result.fill(0);
    dataCnt = 0;
    objectId = 0;
    offset = stripOffset;
    pieceSize = size;
    alignedPieceSize = (size + 15) / 16 * 16;
    strip.clear();
    ecInfo.resize(ECNum);
    lenChecked = false;
    ecRead = false;
    seq = 0;
    fileId = 0;
    beginTime = Infra::CTime::getCurrentMicroSecond();
    zelkLogDebug("time-begin-%lu-StripInfoNode-offset:%u\n", beginTime, offset);
}

void StripInfoNode::fini() {
    for (const DataPiece& piece : ecInfo)
        if (piece.buf) CPieceMgr::instance()->put(piece.buf, pieceSize);
    ecInfo.clear();

    const uint64_t now = Infra::CTime::getCurrentMicroSecond();
    const uint64_t cost = now - beginTime;
    if (isTimeCostLogged())
        zelkLogError("TimeCost[Strip]:fileId=%lu,objId=%u,objOffset=%u,total=%lu\n", fileId,
                     objectId, offset, cost);
    zelkLogDebug("time-end-%lu-StripInfoNode-offset:%u---strip--cost--%lu\n", now, offset, cost);
}

int StripInfoNode::eofCount(unsigned checkWidth) const {
    ZELK_ASSERT(checkWidth <= kMaxPieces);
    return static_cast<int>(checkWidth -
                            std::count(eof.begin(), eof.begin() + checkWidth, uint8_t{0}));
}

}  // namespace Norvale::ZELK
