#include "cfgclient/backend/operations/OptHeartBeat.h"

#include <mutex>

#include "cfgclient/backend/zunp/ZunpNetClient.h"
#include "platform/windows/Paths.h"
#include "platform/windows/ProfileFile.h"

namespace opt_net {
namespace {

constexpr size_t kNameWidth = 256;
constexpr char kUser[] = "MasdiYchs";

std::string password() {
    windows::ProfileFile settings(windows::programFolder() + "\\clientConfig.ini");
    return settings.read("HeartBeat", "Password", "VexaTorn");
}

}  // namespace

int COptHeartBeat::SendHeartBeat() {
    auto request = ZunpFixedPart::request(ZUNP_CMD_HEARTBEAT);
    request.putText(kBodyOffset, kNameWidth, kUser);
    request.putText(kBodyOffset + kNameWidth, kNameWidth, password());
    auto client = CZunpNetClient::Instance();
    const int result = client->Send(0, request.data(), request.size());
    if (result == 0) client->ExpectLoginAnswer();
    return result;
}

int COptHeartBeat::TrySendHeartBeat() {
    auto client = CZunpNetClient::Instance();
    std::unique_lock message(client->MessageLock(), std::try_to_lock);
    return message ? SendHeartBeat() : 1;
}

int COptHeartBeat::OnMessageCallBack(kbl::DSocketId socket, int, const char* data, int size,
                                     uint32_t*) {
    if (size < ReplyLength(ZUNP_CMD_HEARTBEAT)) return 0;
    const std::string_view text = fieldText(data + kBodyOffset, kStatusWidth);
    const size_t end = text.find('@');
    if (end == std::string_view::npos) return 0;

    const std::string_view verdict = text.substr(0, end);
    if (verdict != "200" && verdict != "456") return 0;
    m_accepted = verdict == "200";
    auto client = CZunpNetClient::Instance();
    client->SetHeartBeatAccepted(m_accepted);
    if (!m_accepted) client->CloseSocket(socket);
    return 0;
}

}  // namespace opt_net
