#pragma once

#include "platform/kbl/NetEngine.h"

namespace opt_net {

// Hears of lost connections, on a thread of the protocol client.
class CNetExceptNotify {
  public:
    virtual ~CNetExceptNotify() = default;
    virtual void OnNetErr(kbl::DSocketId socket, int error) = 0;
    // The agent had refused the login.
    virtual void OnHeartErr(kbl::DSocketId socket, int error) = 0;
};

}  // namespace opt_net
