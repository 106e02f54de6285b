#include "cfgclient/backend/zunp/ZunpFrame.h"

#include "cfgclient/backend/zunp/ZunpMessage.h"

namespace opt_net {

void MaskFrameHeader(ZunpFrameHeader& header) {
    for (uint32_t& word : header.random) word = randomWord();
    const auto& r = header.random;
    header.padded = (header.padded ^ r[1]) + r[2];
    header.compressed = (header.compressed ^ r[2]) + r[3];
    header.raw = (header.raw ^ r[3]) + r[0];
    header.flags = (header.flags ^ r[0]) + r[1];
}

void UnmaskFrameHeader(ZunpFrameHeader& header) {
    const auto& r = header.random;
    header.padded = (header.padded - r[2]) ^ r[1];
    header.compressed = (header.compressed - r[3]) ^ r[2];
    header.raw = (header.raw - r[0]) ^ r[3];
    header.flags = (header.flags - r[1]) ^ r[0];
}

}  // namespace opt_net
