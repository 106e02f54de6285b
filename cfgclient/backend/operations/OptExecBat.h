#pragma once

#include "cfgclient/backend/zunp/OptCallBackBase.h"
#include "cfgclient/backend/zunp/ZunpCallBackRecvFile.h"

namespace opt_net {

// Has the agent run a batch file on the server.
class COptExecBat : public COptCallBackBase {
  public:
    int ExecBat(const char* path);

    int OnMessageCallBack(kbl::DSocketId socket, int command, const char* data, int size,
                          uint32_t* flags) override;

  private:
    CZunpCallBackRecvFile m_receiver;
};

}  // namespace opt_net
