#include "storage/client/location/LocationClient.h"

#include "platform/infra/Semaphore.h"
#include "storage/base/net/SockAddrStorage.h"
#include "storage/client/ClassLog.h"
#include "storage/messages/Fc2lsGetRegionsMessage.h"
#include "storage/messages/Fc2lsLoginMessage.h"
#include "storage/protocol/transport/Stream.h"

#define LOCATION_LOG(level, code, text, ...) \
    CLASS_LOG(level, code, "CLocationClient:", text __VA_OPT__(, ) __VA_ARGS__)

namespace Norvale::ZELK {

namespace {

bool isEmpty(const char* text) {
    return !text || !*text;
}

// A connection that ends with its scope.
class Link {
  public:
    Link(const std::string& address, uint16_t port, uint32_t timeoutMs) {
        m_stream.setConnectOption(timeoutMs, true);
        NetFramework::CSockAddrStorage remote(address.c_str(), port);
        m_isConnected = m_stream.connect({&Link::stateProc, this}, &remote) >= 0;
    }
    ~Link() {
        if (!m_isConnected) return;
        m_stream.close();
        m_closed.pend();
    }

    CStream* operator->() { return &m_stream; }
    explicit operator bool() const { return m_isConnected; }

  private:
    void stateProc(int event, PacketPtr) {
        if (event == StreamClosed) m_closed.post();
    }

    Infra::CSemaphore m_closed;
    CStream m_stream;
    bool m_isConnected = false;
};

}  // namespace

bool CLocationClient::initialize(const Config& config, uint32_t timeoutMs) {
    if (isEmpty(config.address) || isEmpty(config.userName) || isEmpty(config.password)) {
        LOCATION_LOG(Error, 0, "LocationClient initialize failed.");
        return false;
    }
    if (config.port == 0 || config.port > UINT16_MAX) return false;
    m_address = config.address;
    m_port = static_cast<uint16_t>(config.port);
    m_time_out = timeoutMs;
    return true;
}

bool CLocationClient::listRegion(std::vector<RegionInfo>& regions) const {
    Link link(m_address, m_port, m_time_out);
    if (!link) return false;
    PacketPtr response;
    // What it answers doesn't matter.
    if (link->call(PacketPtr(new CFc2lsLoginMessage(1)), &response, m_time_out) < 0) {
        LOCATION_LOG(Error, 0, "LocationClient login failed.");
        return false;
    }
    if (link->call(PacketPtr(new CFc2lsGetRegionsMessage(2)), &response, m_time_out) < 0) {
        LOCATION_LOG(Error, 0, "LocationClient listRegions failed, m_time_out = %u.", m_time_out);
        return false;
    }
    auto answer = dynamic_pointer_cast<CResFc2lsGetRegionsMessage>(response);
    if (!answer || answer->isUndecodable() || answer->isError() != 0) return false;
    answer->getRegions(regions);
    return true;
}

}  // namespace Norvale::ZELK
