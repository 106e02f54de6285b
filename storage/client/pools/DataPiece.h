#pragma once

#include <cstdint>
#include <cstring>
#include <utility>

#include "storage/protocol/transport/PacketBase.h"

namespace Norvale::ZELK {

// One piece of a strip on its way between a stream's buffer and a block. Whoever created the
// record owns it and its buffer; objects and blocks point to it while a request is under way.
struct DataPiece {
    char* buf = nullptr;  // from CPieceMgr
    uint32_t len = 0;     // bytes of data, at most the piece size

    // Read: the bytes stay in the answer that brought them, which is mostly all that's needed.
    PacketPtr answer;
    const char* answered = nullptr;

    const char* data() const { return answer ? answered : buf; }
    char* dataInBuf() {
        if (PacketPtr packet = std::exchange(answer, nullptr)) memcpy(buf, answered, len);
        return buf;
    }

    uint64_t fileOffset = 0;  // of the first byte in the collection
    bool confirmed = false;   // read: the end of a file still being written cannot cut it

    uint64_t fileId = 0;  // the collection
    uint16_t objId = 0;
    uint32_t stripSeq = 0;   // StripInfoNode::seq
    uint32_t objOffset = 0;  // in the block

    // Microseconds, for the TimeCost lines.
    uint64_t buffeFree = 0;  // waited in the write buffer
    uint64_t dnSend = 0;     // being handed to the data node
    uint64_t dnReceive = 0;  // until the data node answered
    uint64_t total = 0;      // the clock at the hand-out; once back, the time since then
};

}  // namespace Norvale::ZELK
