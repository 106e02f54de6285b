#include "storage/client/metadata/MdsClient.h"

#include <sys/time.h>
#include <unistd.h>

#include <cstdlib>

#include "storage/client/metadata/MdsLog.h"
#include "storage/client/session/LoginDigest.h"
#include "storage/client/session/ZelkError.h"
#include "storage/messages/Oc2mdsHeartBeatMessage.h"
#include "storage/messages/Oc2mdsRenewLeaseNotify.h"
#include "storage/messages/Oc2mdsRequestLoginMessage.h"

namespace Norvale::ZELK {

namespace {

constexpr ServerTexts kTexts = {
    "CMDSClient",
    "mds",
    "MDS",
    "MDS",
    "mds",
    "keepAliveTimer",
    kErrorMdsNetwork,
    &CSdkStat::incMdsTimeoutCnt,
    &CSdkStat::incMdsReconnectCnt,
};

constexpr unsigned kRenewPeriodMs = 60000;

bool isEmpty(const char* text) {
    return !text || !*text;
}

// Tells this client apart from all others of the server; empty when the host has no name.
std::string generateClientName() {
    char host[256] = {};
    if (gethostname(host, sizeof host - 1) != 0 || !*host) return {};
    timeval now;
    gettimeofday(&now, nullptr);
    return "user_" + std::string(host) + "_" + std::to_string(getpid()) + "_" +
           std::to_string(now.tv_sec) + std::to_string(now.tv_usec) + "_" + std::to_string(rand());
}

}  // namespace

CMDSClient::CMDSClient()
    : ServerSession(kTexts), m_clientName(generateClientName()), m_renewTimer("renewTimer") {
    MDS_LOG(Info, 0, "client_name:%s", m_clientName.c_str());
}

bool CMDSClient::initialize(const ObjectSystemConfig& config, uint32_t timeoutMs) {
    auto fail = [](int code, const char* text) {
        MDS_LOG(Error, code, "%s", text);
        setZOSError(code);
        return false;
    };
    if (isEmpty(config.address) || isEmpty(config.userName) || isEmpty(config.password))
        return fail(kErrorParameter, "param error");
    if (getState() != init) return fail(kErrorUnsupported, "state is not init");
    MDS_LOG(Info, 0, "mds cfg: %s:%u@%s:%u.", config.userName, config.userId, config.address,
            config.port);
    m_userId = config.userId;
    m_token = config.accessToken ? config.accessToken : "";
    if (login(config.address, config.port, timeoutMs) != 0) return false;
    MDS_LOG(Info, 0, "mds initialize success");
    m_renewTimer.start({&CMDSClient::renewProc, this}, kRenewPeriodMs, kRenewPeriodMs, 0,
                       kRenewPeriodMs);
    return true;
}

PacketPtr CMDSClient::makeLoginRequest(int step) {
    TSmartObjectPtr request(new COc2mdsRequestLoginMessage(getSequence()));
    request->setUserId(m_userId);
    if (step == 1) {
        request->setPassword(m_tokenEncry);
        request->setClientName(m_clientName);
    }
    return request;
}

int CMDSClient::onLoginAnswer(int step, const PacketPtr& response) {
    if (int code = errorOf<CResOc2mdsRequestLoginMessage>(response, kErrorMessageParse))
        return code;
    auto answer = dynamic_pointer_cast<CResOc2mdsRequestLoginMessage>(response);
    if (step == 0) {
        if (answer->getEncryType() != "default")
            MDS_LOG(Warn, 0, "MDS login is error, encryType %s is error",
                    answer->getEncryType().c_str());
        m_tokenEncry = loginDigest(std::to_string(m_userId), answer->getRealm(), m_token,
                                   answer->getRandomKey());
    } else {
        std::vector<ErasureMapping> supported;
        answer->getSupportECType(supported);
        setECTypes(supported);
    }
    return 0;
}

PacketPtr CMDSClient::makeHeartbeat() {
    return PacketPtr(new COc2mdsHeartBeatMessage(getSequence()));
}

bool CMDSClient::isHeartbeatAnswer(const CPacketBase& response) const {
    return dynamic_cast<const CResOc2mdsHeartBeatMessage*>(&response);
}

// The server forgets clients whose lease runs out.
void CMDSClient::renewProc(unsigned long) {
    if (sendNotify(PacketPtr(new COc2mdsRenewLeaseNotify(getSequence()))) > 0)
        MDS_LOG(Info, 0, "renew success");
    else if (const State state = getState(); state != loggedIn)
        MDS_LOG(Error, 0, "state %d is not connected", state);
    else
        MDS_LOG(Error, 0, "send renew error");
}

}  // namespace Norvale::ZELK
