#include "storage/base/net/NetHandler.h"

#include <atomic>

#include "storage/base/net/Log.h"
#include "storage/base/net/Message.h"
#include "storage/base/net/NetSock.h"
#include "storage/base/net/NetThread.h"
#include "storage/base/net/NetTimer.h"
#include "storage/base/net/TsMemory.h"

namespace Norvale::NetFramework {

struct CNetHandler::Record {
    enum State { open, closing, orphaned };  // orphaned: without a pool

    Infra::CMutex lock;  // guards state and closed
    State state = orphaned;
    bool closed = false;  // handle_close was called
    SObjIdx index;
    std::atomic<int> references{0};
    std::atomic<int> sockets{0};
    std::atomic<long> defaultReceiver{0};
};

CNetHandler::CNetHandler() : CNetHandler(0) {}

CNetHandler::CNetHandler(int pool) : m_record(std::make_unique<Record>()) {
    m_record->index.handler = this;
    CPoolUse use(pool);
    if (!use) {
        NET_ERROR("Can't find the thread pool %d, create thread pool first!", pool);
        return;
    }
    m_record->state = Record::open;
    use->OpenObject(&m_record->index);
}

CNetHandler::~CNetHandler() {
    if (m_record->sockets > 0 && CPoolUse(poolOfId(GetID())))
        NET_ERROR(
            "some sockets registered on obj %p has not been removed, please remove it before close "
            "the obj!",
            static_cast<void*>(this));
}

int CNetHandler::handle_input(int) {
    return -1;
}
int CNetHandler::handle_output(int) {
    return -1;
}
int CNetHandler::handle_exception(int) {
    return -1;
}
int CNetHandler::handle_input_timeout(int) {
    return -1;
}
int CNetHandler::handle_output_timeout(int) {
    return -1;
}
int CNetHandler::handle_exception_timeout(int) {
    return -1;
}
long CNetHandler::handle_timeout(long) {
    return -1;
}
int CNetHandler::handle_close(CNetHandler*) {
    return -1;
}
int CNetHandler::handle_message(long, unsigned, long) {
    return -1;
}

bool CNetHandler::Close() {
    {
        Infra::CGuard guard(m_record->lock);
        if (m_record->state == Record::closing) return true;
        if (m_record->state == Record::orphaned) return false;
        m_record->state = Record::closing;
    }
    if (CMessage::NotifyCloseObj(GetID())) return true;  // the handler may be gone already
    Infra::CGuard guard(m_record->lock);
    m_record->state = Record::orphaned;
    return false;
}

bool CNetHandler::addRefIfOpen() {
    Infra::CGuard guard(m_record->lock);
    if (m_record->state != Record::open) return false;
    AddRef();
    return true;
}

int CNetHandler::RegisterSock(CSock& sock, unsigned mask, int timeout) {
    if (!addRefIfOpen()) return -1;
    int result = CNetSock::RegisterSock(this, sock, mask, timeout);
    DecRef();
    return result;
}

int CNetHandler::UnregisterSock(CSock& sock, unsigned mask) {
    return CNetSock::UnregisterSock(this, sock, mask);
}

int CNetHandler::RemoveSock(CSock& sock) {
    return CNetSock::RemoveSock(this, sock);
}

long CNetHandler::SetTimer(long interval) {
    if (!addRefIfOpen()) return -1;
    long id = CNetTimer::SetTimer(GetID(), interval);
    DecRef();
    return id;
}

void CNetHandler::DestroyTimer(long timerId) {
    CNetTimer::DestroyTimer(timerId);
}

void CNetHandler::Notify(unsigned message, long param) {
    Notify(m_record->defaultReceiver, message, param);
}
void CNetHandler::Notify(long to, unsigned message, long param) {
    CMessage::Notify(GetID(), to, message, param, false);
}
void CNetHandler::NotifyIO(unsigned message, long param) {
    NotifyIO(m_record->defaultReceiver, message, param);
}
void CNetHandler::NotifyIO(long to, unsigned message, long param) {
    CMessage::Notify(GetID(), to, message, param, true);
}

void CNetHandler::SetDefaultRcer(long id) {
    m_record->defaultReceiver = id;
}
long CNetHandler::GetID() const {
    return m_record->index.key;
}

void* CNetHandler::Malloc(unsigned size) {
    return CTsMemory::Malloc(size);
}
void CNetHandler::Free(void* block) {
    CTsMemory::Free(block);
}
void* CNetHandler::TsMalloc(unsigned size) {
    return CTsMemory::TsMalloc(size);
}
void CNetHandler::TsFree(void* block) {
    CTsMemory::TsFree(block);
}

void CNetHandler::AddRef() {
    ++m_record->references;
}

void CNetHandler::DecRef() {
    if (--m_record->references != 0) return;
    {
        Infra::CGuard guard(m_record->lock);
        if (m_record->closed) return;
        m_record->closed = true;
    }
    handle_close(this);
}

void CNetHandler::AddSock() {
    ++m_record->sockets;
}
void CNetHandler::DecSock() {
    --m_record->sockets;
}

}  // namespace Norvale::NetFramework
