#include "storage/client/catalog/CatalogClient.h"

#include "platform/infra/LastError.h"
#include "storage/client/catalog/CatalogLog.h"
#include "storage/client/session/LoginDigest.h"
#include "storage/messages/Fc2csHeartBeatMessage.h"
#include "storage/messages/Fc2csLoginCatalogServiceMessage.h"

namespace Norvale::ZELK {

namespace {

constexpr ServerTexts kTexts = {
    "CCatalogClient",
    "catalog",
    "catalog server",
    "catalog",
    "catalog server",
    "catalog_heart_beat",
    kErrorCatalogNetwork,
    &CSdkStat::incCsTimeoutCnt,
    &CSdkStat::incCsReconnectCnt,
};

bool isEmpty(const char* text) {
    return !text || !*text;
}

}  // namespace

CCatalogClient::CCatalogClient() : ServerSession(kTexts) {}

std::shared_ptr<CCatalogClient> CCatalogClient::create() {
    return std::shared_ptr<CCatalogClient>(new CCatalogClient);
}

bool CCatalogClient::initialize(const Config& config, uint32_t timeoutMs, MDSConfig& mdsConfig) {
    if (isEmpty(config.address) || isEmpty(config.userName) || isEmpty(config.password)) {
        CATALOG_LOG(Error, kErrorParameter, "param error");
        Infra::setLastError(kErrorParameter);
        return false;
    }
    if (getState() != init) {
        CATALOG_LOG(Error, kErrorUnsupported, "state is not init");
        Infra::setLastError(kErrorUnsupported);
        return false;
    }
    CATALOG_LOG(Info, 0, "catalog cfg: %s@%s:%u.", config.userName, config.address, config.port);
    m_username = config.userName;
    m_password = config.password;
    if (login(config.address, config.port, timeoutMs) != 0) return false;
    mdsConfig = m_mdsConfig;
    CATALOG_LOG(Info, 0, "catalog initialize success. mds cfg: %s:%u.",
                mdsConfig.mdsAddress.c_str(), mdsConfig.mdsPort);
    return true;
}

PacketPtr CCatalogClient::makeLoginRequest(int step) {
    auto* request = new CFc2csLoginCatalogServiceMessage(getSequence());
    request->setUserName(m_username);
    if (step == 1) request->setPassword(m_passwordEncry);
    return PacketPtr(request);
}

int CCatalogClient::onLoginAnswer(int step, const PacketPtr& response) {
    if (int code = errorOf<CResFc2csLoginCatalogServiceMessage>(response, kErrorMessageParse))
        return code;
    auto answer = dynamic_pointer_cast<CResFc2csLoginCatalogServiceMessage>(response);
    if (step == 0) {
        // The service knows only the digest of the password.
        m_passwordEncry = loginDigest(m_username, answer->getRealm(), md5Encrypt(m_password),
                                      answer->getRandomKey());
    } else {
        m_mdsConfig = {answer->getMdsAddress(), static_cast<uint32_t>(answer->getMdsPort()),
                       answer->getUserId(), answer->getAccessMdsToken()};
    }
    return 0;
}

PacketPtr CCatalogClient::makeHeartbeat() {
    return PacketPtr(new CFc2csHeartBeatMessage(getSequence()));
}

bool CCatalogClient::isHeartbeatAnswer(const CPacketBase& response) const {
    return dynamic_cast<const CResFc2csHeartBeatMessage*>(&response);
}

// Only the closing of files is ever kept, and nobody waits for its outcome.
void CCatalogClient::onLateAnswer(const PacketPtr& request, const PacketPtr&) {
    forgetClosing(request);
    CATALOG_LOG(Info, 0, "close cmd %d return", request->getPktCmd());
}

}  // namespace Norvale::ZELK
