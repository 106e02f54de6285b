#pragma once

#include <netinet/in.h>

#include <string>

#include "platform/infra/Timer.h"

namespace Norvale::NetFramework {

// Looks host names up with a time limit: the system's resolver, which can block for long, runs
// on a thread of the timer service. At most ten lookups run at a time.
class CGetHostByName {
  public:
    // The shared resolver. Every Instance() needs its Destroy(): the last one ends the resolver
    // and waits for lookups that still run.
    static CGetHostByName* Instance();
    static void Destroy();

    // Puts the first address of the family into `out`. Limit in milliseconds, 0 for none; a name
    // without an address costs the whole limit.
    bool GetAddressInfo(const char* name, int family, sockaddr* out, unsigned length,
                        unsigned timeout);

  private:
    struct Request {
        std::string name;
        int family = 0;
        Infra::CTimer timer{"GetHostByName"};
        bool busy = false;  // until the lookup is done and nobody waits for it
        bool waiting = false;
        bool done = false;
        bool success = false;
        unsigned length = 0;
        sockaddr_in6 address{};  // has room for either family
    };

    CGetHostByName() = default;
    ~CGetHostByName();
    Request* addRequest(const char* name, int family);
    void onTimer(unsigned long slot);
    static bool convert(const char* name, int family, sockaddr_in6& address, unsigned& length);
    static bool getAddr(const Request& request, sockaddr* out, unsigned length);

    Request m_requests[10];  // guarded by the resolver's lock, except where a lookup works
};

}  // namespace Norvale::NetFramework
