#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "media/common/Bytes.h"

namespace Norvale::Avsplit {

// One packet of RTP.
struct RtpPacket {
    bool isLast;  // of its frame
    uint16_t sequence;
    uint32_t timeStamp;
    std::span<const uint8_t> payload;  // perhaps empty: the end of a frame may come by itself

    static bool isRtp(std::span<const uint8_t> bytes, long payloadType) {
        return bytes.size() >= 12 && bytes[0] >> 6 == 2 && (bytes[1] & 0x7F) == payloadType;
    }
    // Of bytes that are RTP. Nothing when the lengths in the header reach behind them.
    static std::optional<RtpPacket> read(std::span<const uint8_t> bytes) {
        constexpr size_t kFixedHeader = 12, kExtensionHead = 4;
        const bool isPadded = bytes[0] & 0x20, isExtended = bytes[0] & 0x10;
        size_t header = kFixedHeader + (bytes[0] & 15) * 4u;
        if (isExtended) {
            header += kExtensionHead;
            if (header > bytes.size()) return {};
            header += Media::readBe16(&bytes[header - 2]) * 4u;
        }
        const size_t padding = isPadded ? bytes.back() : 0;
        if (header + padding > bytes.size()) return {};
        return RtpPacket{(bytes[1] & 0x80) != 0, Media::readBe16(&bytes[2]),
                         Media::readBe32(&bytes[4]),
                         bytes.subspan(header, bytes.size() - header - padding)};
    }
};

}  // namespace Norvale::Avsplit
