#pragma once

#include <memory>
#include <mutex>
#include <string>

#include "storage/client/StateListener.h"
#include "storage/client/objectsystem/ObjectBucket.h"
#include "storage/client/setup/TestNetFramework.h"

namespace Norvale::ZELK {

// The store of object buckets and collections behind a metadata server. Used once: initialize,
// then close.
class CZObjectSystem {
  public:
    CZObjectSystem();
    ~CZObjectSystem();
    CZObjectSystem(const CZObjectSystem&) = delete;
    CZObjectSystem& operator=(const CZObjectSystem&) = delete;

    bool initialize(const ObjectSystemConfig& config);
    // Fails with kErrorNotEmpty, and stays open, while a collection is open.
    bool close();

    void setListener(IZOSListener* listener) { m_listener->set(listener, this); }

    // They hold for the buckets fetched afterwards. Values out of range go to the nearer end.
    bool getOption(ZOSOption option, void* value, uint32_t length) const;
    bool setOption(ZOSOption option, const void* value, uint32_t length);

    bool getSystemInfo(ObjectSystemInfo& info);
    bool getRedundanceCaps(CZOSRedundanceCaps& caps);

    // Empty with the last error when they fail.
    CObjectBucket createObjectBucket();
    CObjectBucket getObjectBucket(uint64_t id);
    bool removeObjectBucket(uint64_t id);

  private:
    using Listener = StateListener<IZOSListener, CZObjectSystem, ZOSState>;

    bool isOpen() const;
    CObjectBucket makeBucket(uint64_t id);

    std::shared_ptr<CMDSClient> m_client;
    std::shared_ptr<CSDKMetrics> m_metrics;
    std::unique_ptr<CTestNetFramework> m_probe;
    // Shared with the client, which may live longer.
    const std::shared_ptr<Listener> m_listener;

    mutable std::mutex m_mutex;  // guards what follows
    bool m_isInitialized = false;
    bool m_isClosed = true;
    CollectionOptions m_options;
    std::string m_logPath = "./log";
    uint32_t m_logLevel = 4;
};

}  // namespace Norvale::ZELK
