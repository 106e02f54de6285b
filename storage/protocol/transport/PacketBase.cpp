#include "storage/protocol/transport/PacketBase.h"

namespace Norvale::ZELK {

int CPacketBase::set_proto_header(const char* header, unsigned int len) {
    ProtoHeader received;
    if (!header || len < sizeof received) return 0;
    memcpy(&received, header, sizeof received);
    if (!received.hasMagic()) return 0;
    m_header = received;
    return 1;
}

void CPacketBaseRefOperator::addRef(CPacketBase* packet) {
    if (packet) packet->m_references.fetch_add(1, std::memory_order_relaxed);
}

void CPacketBaseRefOperator::release(CPacketBase* packet) {
    if (packet && packet->m_references.fetch_sub(1, std::memory_order_acq_rel) == 1)
        packet->destroy();
}

}  // namespace Norvale::ZELK
