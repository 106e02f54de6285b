#pragma once

#include <sys/uio.h>

#include <deque>
#include <memory>
#include <span>

#include "storage/protocol/transport/PacketBase.h"

namespace Norvale::ZELK {

// Cuts the bytes of one connection into packets. The connection receives into getSpace(), passes
// the number of bytes to putDataLen and takes the finished packets with getPacket. After a protocol
// error every further call fails.
class CProtoParser {
  public:
    using PacketFactory = PacketPtr (*)();

    // One factory for each packet type and command, for the whole process; the latest counts.
    // Returns 1.
    static int setPacketFactory(uint8_t type, uint16_t cmd, PacketFactory factory);
    // An empty packet, or null when the pair has no factory.
    static PacketPtr createPacket(uint8_t type, uint16_t cmd);

    // Between 8 and 160 KiB; other sizes are taken to the nearer end. Returns 1.
    int setBufferSize(uint32_t size);
    char* getBuffer();
    uint32_t getLength() const { return m_bufferSize; }

    // Where the next bytes go, valid until putDataLen: the rest of a body straight into its packet,
    // if that can take it, and a little of what follows into the buffer. Only little, so that the
    // next body comes to its own packet as well.
    std::span<const iovec> getSpace();

    // So many bytes are in the space, or in the buffer if getSpace() wasn't asked. The number of
    // packets that wait, or -1 after a protocol error.
    int putDataLen(uint32_t len);
    // The oldest waiting packet; null when there is none.
    PacketPtr getPacket();

    // More bytes of a packet must follow.
    bool isInsideBody() const { return m_bodyMissing > 0; }

    // Takes bytes from anywhere: 1, or 0 on a protocol error.
    int parser(const char* data, uint32_t len);

  private:
    bool startPacket();
    void finishPacket();

    std::unique_ptr<char[]> m_buffer;
    uint32_t m_bufferSize = 32768;
    iovec m_space[2] = {};  // in the packet, in the buffer

    ProtoHeader m_header;
    uint32_t m_headerMissing = sizeof(ProtoHeader);
    uint32_t m_bodyMissing = 0;
    PacketPtr m_packet;  // null while the body of an unknown packet is skipped
    bool m_appended = false;
    std::deque<PacketPtr> m_ready;
};

}  // namespace Norvale::ZELK
