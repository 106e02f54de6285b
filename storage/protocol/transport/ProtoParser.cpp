#include "storage/protocol/transport/ProtoParser.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <shared_mutex>

#include "storage/protocol/runtime/Log.h"

namespace Norvale::ZELK {
namespace {

constexpr uint32_t kLittle = 4096;  // many small packets

struct Factories {
    std::shared_mutex mutex;  // a client may start while the connections of others receive
    std::map<uint32_t, CProtoParser::PacketFactory> byKey;
};

Factories& factories() {
    // Never destroyed: connections may still receive while the process exits.
    static auto& factories = *new Factories;
    return factories;
}

uint32_t factoryKey(uint8_t type, uint16_t cmd) {
    return (uint32_t{type} << 16) + cmd;
}

}  // namespace

int CProtoParser::setPacketFactory(uint8_t type, uint16_t cmd, PacketFactory factory) {
    std::unique_lock lock(factories().mutex);
    factories().byKey[factoryKey(type, cmd)] = factory;
    return 1;
}

PacketPtr CProtoParser::createPacket(uint8_t type, uint16_t cmd) {
    std::shared_lock lock(factories().mutex);
    auto found = factories().byKey.find(factoryKey(type, cmd));
    return found == factories().byKey.end() ? nullptr : found->second();
}

int CProtoParser::setBufferSize(uint32_t size) {
    size = std::clamp(size, 8192u, 163840u);
    if (size != m_bufferSize) m_buffer.reset();
    m_bufferSize = size;
    return 1;
}

char* CProtoParser::getBuffer() {
    if (!m_buffer) m_buffer = std::make_unique_for_overwrite<char[]>(m_bufferSize);
    return m_buffer.get();
}

std::span<const iovec> CProtoParser::getSpace() {
    const bool isInPacket = m_bodyMissing > 0 && m_packet && m_appended;
    char* rest = isInPacket ? m_packet->getSpace() : nullptr;
    const bool isInBuffer = m_bodyMissing > 0 && !rest;
    m_space[0] = {rest, rest ? m_bodyMissing : 0};
    m_space[1] = {getBuffer(), isInBuffer ? m_bufferSize : kLittle};
    return std::span(m_space).subspan(rest ? 0 : 1);
}

int CProtoParser::putDataLen(uint32_t len) {
    const iovec inPacket = std::exchange(m_space[0], {});
    const auto count = std::min(len, static_cast<uint32_t>(inPacket.iov_len));
    const bool isGood = parser(static_cast<char*>(inPacket.iov_base), count) == 1 &&
                        parser(getBuffer(), len - count) == 1;
    return isGood ? static_cast<int>(m_ready.size()) : -1;
}

PacketPtr CProtoParser::getPacket() {
    if (m_ready.empty()) return nullptr;
    PacketPtr packet = std::move(m_ready.front());
    m_ready.pop_front();
    return packet;
}

int CProtoParser::parser(const char* data, uint32_t len) {
    while (len > 0) {
        bool inBody = m_bodyMissing > 0;
        uint32_t& missing = inBody ? m_bodyMissing : m_headerMissing;
        uint32_t count = std::min(missing, len);
        if (inBody && m_packet)
            m_appended = m_packet->append(data, count);
        else if (!inBody)
            memcpy(reinterpret_cast<char*>(&m_header) + sizeof m_header - missing, data, count);
        missing -= count;
        data += count;
        len -= count;

        if (missing > 0) continue;
        if (!inBody && !startPacket()) return 0;
        if (m_bodyMissing == 0) finishPacket();
    }
    return 1;
}

// The header is complete: checks it and makes the packet that takes the body.
bool CProtoParser::startPacket() {
    if (m_header.version != 1 || !m_header.hasMagic()) {
        zelkLogError(
            "#%d,CProtoParser::startPacket %d,Protocol Parser error! Error version or magic!\n", 0,
            __LINE__);
        return false;
    }
    m_bodyMissing = m_header.bodyLength;
    m_packet = createPacket(m_header.type, m_header.cmd);
    if (m_packet)
        m_appended = m_packet->append(reinterpret_cast<const char*>(&m_header), sizeof m_header);
    else
        zelkLogError(
            "#%d,CProtoParser::startPacket %d,Protocol Parser error! The class:%d or type:%d, "
            "seq:%u not support!\n",
            0, __LINE__, m_header.type, m_header.cmd, m_header.seq);
    return true;
}

void CProtoParser::finishPacket() {
    if (m_packet) {
        if (!m_appended) m_packet->markUndecodable();
        m_ready.push_back(std::move(m_packet));
    }
    m_headerMissing = sizeof m_header;
}

}  // namespace Norvale::ZELK
