#pragma once

#include <atomic>

#include "storage/protocol/transport/ProtoHeader.h"
#include "storage/protocol/transport/SmartObjectPtr.h"

namespace Norvale::ZELK {

// One packet: a header and the body that the message class behind it knows. Packets are
// shared through PacketPtr; the last handle destroys the packet, on whatever thread that is. Only
// the reference count and isRepeatable() may be used by several threads at once.
class CPacketBase {
  public:
    CPacketBase() = default;
    CPacketBase(const CPacketBase&) = delete;
    CPacketBase& operator=(const CPacketBase&) = delete;
    virtual ~CPacketBase() = default;
    virtual void destroy() { delete this; }

    // Feeds received bytes, the whole header first. False when they are refused or, with
    // the last ones, when the body cannot be decoded.
    virtual bool append(const char* data, unsigned int len) = 0;

    // Where the rest of the body may be received before append() gets it from there, which saves a
    // copy; null in packets that take it from anywhere only. Asked after a successful append().
    virtual char* getSpace() { return nullptr; }

    // Serialises header and body; null when that fails. The bytes belong to the packet and
    // stay valid until the next getData().
    virtual char* getData() = 0;

    // The number of bytes that the last getData() made.
    virtual unsigned int getDataLen() = 0;

    // Writes the packet to the storage log at debug level, without its secrets.
    virtual void printPacket() const = 0;

    uint8_t getPktType() const { return m_header.type; }
    uint16_t getPktCmd() const { return m_header.cmd; }
    uint32_t getSequence() const { return m_header.seq; }
    void setSequence(uint32_t sequence) { m_header.seq = sequence; }

    // Replaces the header by 16 bytes that end with the magic; returns 1, else 0.
    int set_proto_header(const char* header, unsigned int len);

    // A pointer that travels with the packet, such as the context of a request. It is never
    // freed here and getPriData hands it out once; peekPriData leaves it with the packet.
    void setPriData(void* data) { m_privateData = data; }
    void getPriData(void** out) { *out = std::exchange(m_privateData, nullptr); }
    void* peekPriData() const { return m_privateData; }

    // Set by the parser on a packet whose body could not be decoded. Such a response must
    // not be taken for a success, whatever its fields say.
    void markUndecodable() { m_undecodable = true; }
    bool isUndecodable() const { return m_undecodable; }

    // Whether a call goes out again after a new login when its link broke. Else it ends without a
    // response then.
    void setRepeatable(bool on) { m_repeatable = on; }
    bool isRepeatable() const { return m_repeatable; }

  protected:
    ProtoHeader m_header;

  private:
    friend struct CPacketBaseRefOperator;

    void* m_privateData = nullptr;
    std::atomic<int> m_references{1};
    bool m_undecodable = false;
    std::atomic<bool> m_repeatable{true};
};

struct CPacketBaseRefOperator {
    static void addRef(CPacketBase* packet);
    static void release(CPacketBase* packet);
};

inline void addObjectRef(CPacketBase* packet) {
    CPacketBaseRefOperator::addRef(packet);
}
inline void releaseObject(CPacketBase* packet) {
    CPacketBaseRefOperator::release(packet);
}

using PacketPtr = TSmartObjectPtr<CPacketBase>;

}  // namespace Norvale::ZELK
