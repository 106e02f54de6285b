#pragma once

#include <bit>
#include <cstdint>

#include "storage/protocol/wire/Serialization.h"

namespace Norvale::ZELK {

enum PacketType : uint8_t {
    kRequest = 0x10,
    kResponse = 0x20,
    kNotify = 0x30,  // one way, never answered
};

// The 16 bytes at the start of every packet, laid out in memory as they travel.
struct ProtoHeader {
    static constexpr uint32_t kMaxBodyLength = (1u << 22) - 1;

    uint8_t version = 1;
    uint8_t type = 0;
    uint16_t cmd = 0;
    uint32_t seq = 0;
    uint32_t bodyLength : 22 = 0;
    uint32_t reserved : 10 = 0;
    char magic[4] = {'N', 'V', 'C', 'S'};

    int length() const { return sizeof *this; }
    bool Serialize(Serialization& out) const { return out.writeBytes(this, sizeof *this) == 0; }
    bool Deserialize(Serialization& in) { return in.readBytes(this, sizeof *this) == 0; }
    bool hasMagic() const { return memcmp(magic, "NVCS", sizeof magic) == 0; }
};
static_assert(sizeof(ProtoHeader) == 16 && std::endian::native == std::endian::little);

}  // namespace Norvale::ZELK
