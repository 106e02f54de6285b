#pragma once

#include <cstddef>
#include <memory>

namespace Norvale::ZELK {

// The memory of a packet. That of large ones is used again, as fresh memory costs more than the
// bytes that go into it. Idle buffers are bounded by their bytes, and the oldest go first.
struct GiveBackPacketBuffer {
    size_t size = 0;
    void operator()(char* memory) const;
};
using PacketBuffer = std::unique_ptr<char[], GiveBackPacketBuffer>;

PacketBuffer newPacketBuffer(size_t size);  // of at least so many bytes, with any contents

}  // namespace Norvale::ZELK
