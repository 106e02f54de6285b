#pragma once

#include <cstdint>

#include "platform/kbl/NetEngine.h"

namespace opt_net {

// What a handler tells the session to drop of the current message after a call. While they
// are not 0, the handler gets every further frame of the message, with the new bytes only.
enum ZunpConsumeFlags : uint32_t {
    ZUNP_CONSUME_FIXED = 1,  // the command's fixed part
    ZUNP_CONSUME_ALL = 2,    // all that has arrived
};

// Receives the messages of the commands that it is bound to, on the session's own thread.
// Must outlive its binding and the session's dispatch that follows an Unbind.
class COptCallBackBase {
  public:
    virtual ~COptCallBackBase() = default;

    // At the first call for a message, the data begin with its header and hold its fixed part,
    // or all of a message that is shorter. They are valid during the call. The result is not
    // looked at.
    virtual int OnMessageCallBack(kbl::DSocketId socket, int command, const char* data, int size,
                                  uint32_t* flags) = 0;
};

}  // namespace opt_net
