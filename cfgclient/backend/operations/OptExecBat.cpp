#include "cfgclient/backend/operations/OptExecBat.h"

#include "cfgclient/backend/operations/ServerRequests.h"
#include "cfgclient/backend/zunp/ZunpMessage.h"

namespace opt_net {

int COptExecBat::ExecBat(const char* path) {
    runOnServer("/opt/PLX/SS/CMD.exe", path);
    return 0;
}

int COptExecBat::OnMessageCallBack(kbl::DSocketId socket, int command, const char* data, int size,
                                   uint32_t* flags) {
    std::string name;
    if (command != ZUNP_CMD_EXEC) m_receiver.OnMessage(socket, command, data, size, name, flags);
    return 0;
}

}  // namespace opt_net
