#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "media/avsplit/include/avsplit.h"
#include "media/avsplit/io/FileParseContext.h"

// What the header and the packets of an ASF file say.
namespace Norvale::Avsplit::Asf {

struct Header {
    static constexpr int kNone = -1;
    int videoStream = kNone;  // of several, the last
    int audioStream = kNone;
    SP_FRAME_INFO video{};  // what all frames of the stream have in common
    SP_FRAME_INFO audio{};
    std::vector<uint8_t> codecData;  // of the first video stream that has some
    std::vector<uint8_t> keyHeader;  // what a decoder needs of it in front of key frames
    bool hasLengths = false;         // H.264 units stand behind their lengths, not start codes
    uint32_t packetSize = 0;
};
Header readHeader(std::span<const uint8_t> object);

// A piece of a frame.
struct Payload {
    uint8_t stream;
    bool isKey;
    uint32_t object;  // the frame's number, of which a few bits are kept
    uint32_t offset;  // in the frame
    uint32_t objectSize;
    uint32_t time;  // ms
    int32_t size;
    int64_t at;  // in the file
};

// Adds the payloads of the packet at a place, and returns where the next one begins. Leaves out
// those that lie behind `end`.
int64_t readPacket(CFileParseContext& file, int64_t at, int64_t end, uint32_t packetSize,
                   std::vector<Payload>& payloads);

}  // namespace Norvale::Avsplit::Asf
