#pragma once

#include "storage/protocol/transport/ProtoParser.h"
#include "tests/storage/base/net/Reactor.h"
#include "tests/storage/protocol/transport/TestPacket.h"
#include "tests/support/StorageServer.h"

// What the tests of connections and streams share: a command whose responses can be received, and
// the packets to send.
using Packet = Norvale::ZELK::TSmartObjectPtr<Norvale::ZELK::CPacketBase>;

constexpr uint16_t kCommand = 200;
constexpr uint16_t kLogin = 201;

inline void expectPackets() {
    for (uint8_t type : {0x10, 0x20, 0x30})
        for (uint16_t cmd : {kCommand, kLogin})
            Norvale::ZELK::CProtoParser::setPacketFactory(type, cmd,
                                                          [] { return Packet(new TestPacket); });
}

inline Packet makePacket(const StoragePacket& content) {
    auto* packet = new TestPacket;
    std::string bytes = content.bytes();
    packet->append(bytes.data(), static_cast<unsigned>(bytes.size()));
    return Packet(packet);
}

inline Packet makeRequest(uint32_t seq, const std::string& body = "", uint16_t cmd = kCommand) {
    return makePacket({0x10, cmd, seq, body});
}

inline std::string bodyOf(const Packet& packet) {
    return packet ? dynamic_cast<TestPacket&>(*packet).bytes.substr(16) : "none";
}
