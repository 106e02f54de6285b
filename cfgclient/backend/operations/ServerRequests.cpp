#include "cfgclient/backend/operations/ServerRequests.h"

#include "cfgclient/backend/zunp/ZunpNetClient.h"

namespace opt_net {
namespace {

int send(const ZunpFixedPart& request) {
    return CZunpNetClient::Instance()->Send(0, request.data(), request.size());
}

}  // namespace

int requestFile(std::string_view serverPath) {
    return send(
        ZunpFixedPart::request(ZUNP_CMD_GET_FILE).putText(kBodyOffset, kPathWidth, serverPath));
}

int runOnServer(std::string_view program, std::string_view arguments) {
    return send(ZunpFixedPart::request(ZUNP_CMD_EXEC)
                    .putText(kBodyOffset, kPathWidth, program)
                    .putText(kBodyOffset + kPathWidth, kPathWidth, arguments));
}

}  // namespace opt_net
