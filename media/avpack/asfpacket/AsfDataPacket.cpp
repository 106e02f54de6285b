#include "media/avpack/asfpacket/AsfDataPacket.h"

#include <algorithm>
#include <cstring>

#include "media/common/Bytes.h"

namespace Norvale::Avpack {
namespace {

#pragma pack(push, 1)
struct Asf_Data_Packet {
    uint8_t errorCorrection[3] = {0x82, 0, 0};  // two bytes that say nothing
    uint8_t lengthTypes = 0x90;    // one payload; 16 bits for the padding length, no packet length
    uint8_t propertyFlags = 0x5D;  // the widths of the fields behind the stream's number
    uint16_t paddingLength;
    uint32_t sendTime;
    uint16_t duration = 0;
    uint8_t stream;
    uint8_t frameNumber;
    uint32_t offset;  // in the frame
    uint8_t replicatedDataSize = 8;
    uint32_t frameSize;
    uint32_t presentationTime;
};
#pragma pack(pop)
static_assert(sizeof(Asf_Data_Packet) + kAsfPayloadSize == kAsfPacketSize);

}  // namespace

uint8_t* writeAsfPackets(uint8_t* to, const AsfFrame& frame) {
    Asf_Data_Packet head{.paddingLength = 0,
                         .sendTime = frame.time,
                         .stream = frame.stream,
                         .frameNumber = frame.number,
                         .offset = 0,
                         .frameSize = static_cast<uint32_t>(frame.bytes.size()),
                         .presentationTime = frame.time};
    for (auto left = frame.bytes; !left.empty();) {
        const auto piece = left.first(std::min<size_t>(left.size(), kAsfPayloadSize));
        head.paddingLength = static_cast<uint16_t>(kAsfPayloadSize - piece.size());
        to = Media::writeLe(to, head);
        to = Media::writeBytes(to, piece.data(), piece.size());
        std::memset(to, 0, head.paddingLength);
        to += head.paddingLength;
        head.offset += kAsfPayloadSize;
        left = left.subspan(piece.size());
    }
    return to;
}

}  // namespace Norvale::Avpack
