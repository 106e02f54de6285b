#include "storage/base/net/GetHostByName.h"

#include <netdb.h>

#include <cstring>
#include <utility>

#include "platform/infra/Mutex.h"
#include "platform/infra/Thread.h"
#include "platform/infra/Time.h"
#include "storage/base/net/Log.h"

namespace Norvale::NetFramework {

namespace {

constexpr int kPollMs = 10;

// Guard the instance, its uses and its requests. Never held while a lookup is waited for.
Infra::CMutex& s_lock = *new Infra::CMutex;
CGetHostByName* m_instance = nullptr;
int s_uses = 0;

}  // namespace

CGetHostByName* CGetHostByName::Instance() {
    Infra::CGuard guard(s_lock);
    if (s_uses++ == 0) m_instance = new CGetHostByName;
    return m_instance;
}

void CGetHostByName::Destroy() {
    CGetHostByName* last = nullptr;
    {
        Infra::CGuard guard(s_lock);
        if (s_uses > 0 && --s_uses == 0) last = std::exchange(m_instance, nullptr);
    }
    delete last;
}

CGetHostByName::~CGetHostByName() {
    for (Request& request : m_requests) request.timer.stopAndWait();
}

bool CGetHostByName::GetAddressInfo(const char* name, int family, sockaddr* out, unsigned length,
                                    unsigned timeout) {
    Request* request = addRequest(name, family);
    if (!request) {
        NET_STATIC_WARN("getHostByName failed, there is no more resouce to deal the request!");
        return false;
    }
    bool found = false;
    bool over = false;
    uint64_t start = Infra::CTime::getCurrentMilliSecond();
    while (!found && !over) {
        {
            Infra::CGuard guard(s_lock);
            found = getAddr(*request, out, length);
            over = timeout == 0 ? request->done
                                : Infra::CTime::getCurrentMilliSecond() - start >= timeout;
        }
        if (!found && !over) Infra::CThread::sleep(kPollMs);
    }
    if (!found) NET_STATIC_ERROR("GetHostByName failed, request timeout!");
    Infra::CGuard guard(s_lock);
    request->waiting = false;
    request->busy = !request->done;
    return found;
}

CGetHostByName::Request* CGetHostByName::addRequest(const char* name, int family) {
    for (bool again = true; again; Infra::CThread::sleep(1)) {
        again = false;
        Infra::CGuard guard(s_lock);
        for (Request& request : m_requests) {
            if (request.busy) continue;
            request.name = name;
            request.family = family;
            request.done = request.success = false;
            // The timer refuses while its last callback is still leaving: worth another try.
            again = again || request.timer.isRunning();
            if (!request.timer.start({&CGetHostByName::onTimer, this}, 0, 0, &request - m_requests))
                continue;
            request.busy = request.waiting = true;
            return &request;
        }
    }
    return nullptr;
}

void CGetHostByName::onTimer(unsigned long slot) {
    Request& request = m_requests[slot];
    std::string name;
    int family;
    {
        Infra::CGuard guard(s_lock);
        name = request.name;
        family = request.family;
    }
    sockaddr_in6 address{};
    unsigned length = 0;
    bool success = convert(name.c_str(), family, address, length);

    Infra::CGuard guard(s_lock);
    request.address = address;
    request.length = length;
    request.success = success;
    request.done = true;
    request.busy = request.waiting;
}

bool CGetHostByName::convert(const char* name, int family, sockaddr_in6& address,
                             unsigned& length) {
    addrinfo hints{};
    hints.ai_family = family;
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* results = nullptr;
    if (int error = getaddrinfo(name, nullptr, &hints, &results); error != 0) {
        NET_STATIC_ERROR("getaddrinfo failed, %s!", gai_strerror(error));
        return false;
    }
    const addrinfo* usable = results;
    while (usable &&
           (usable->ai_family != family || !usable->ai_addr || usable->ai_addrlen > sizeof address))
        usable = usable->ai_next;
    if (usable) {
        length = usable->ai_addrlen;
        memcpy(&address, usable->ai_addr, length);
    }
    freeaddrinfo(results);
    return usable;
}

bool CGetHostByName::getAddr(const Request& request, sockaddr* out, unsigned length) {
    if (!request.done || !request.success) return false;
    if (length < request.length) {
        NET_STATIC_ERROR("GetHostByName failed, the buffer too short to save the address!");
        return false;
    }
    memcpy(out, &request.address, request.length);
    return true;
}

}  // namespace Norvale::NetFramework
