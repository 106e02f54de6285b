#include "storage/protocol/transport/Stream.h"

#include "storage/protocol/transport/StreamCore.h"

namespace Norvale::ZELK {

CStream::CStream() : m_core(std::make_shared<CStreamCore>()) {}
CStream::~CStream() {
    m_core->close();
}

int CStream::setAutoReconnect(int count, const LoginProc& loginReqProc,
                              const LoginProc& loginRspProc) {
    return m_core->setAutoReconnect(count, loginReqProc, loginRspProc);
}
int CStream::setConnectOption(uint32_t timeoutMs, bool sync) {
    return m_core->setConnectOption(timeoutMs, sync);
}
int CStream::setSendBufSize(uint32_t size) {
    return m_core->setSendBufSize(size);
}
int CStream::setRecvBufSize(uint32_t size) {
    return m_core->setRecvBufSize(size);
}
int CStream::setNoDelay(bool on) {
    return m_core->setNoDelay(on);
}

int CStream::connect(const StateProc& stateProc, const NetFramework::CSockAddr* remote,
                     const NetFramework::CSockAddr* local) {
    return m_core->connect(stateProc, remote, local);
}
void CStream::close() {
    m_core->close();
}
void CStream::reset() {
    m_core->reset();
}

int CStream::send(const Packet& packet) {
    return m_core->send(packet);
}
int CStream::call(const Packet& packet, const ResponseProc& responseProc, uint32_t timeoutMs,
                  bool isMore) {
    return m_core->call(packet, responseProc, timeoutMs, isMore);
}
void CStream::flush() {
    m_core->flush();
}
int CStream::call(const Packet& packet, Packet* response, uint32_t timeoutMs) {
    return m_core->call(packet, response, timeoutMs);
}

int CStream::attachNotifyProc(int16_t cmd, const NotifyProc& proc) {
    return m_core->attachNotifyProc(cmd, proc);
}
int CStream::detachNotifyProc(int16_t cmd) {
    return m_core->detachNotifyProc(cmd);
}

}  // namespace Norvale::ZELK
