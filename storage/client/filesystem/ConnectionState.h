#pragma once

#include "storage/client/StateListener.h"
#include "storage/client/api/ZelkTypes.h"
#include "storage/client/filesystem/FileSystemLog.h"

namespace Norvale::ZELK {

// Makes one state of those of the two servers, and tells the application about its changes.
class ConnectionState {
  public:
    enum Server { kCatalog = 0, kMetadata = 1 };

    void setListener(IZELKListener* listener, CZFileSystem* owner) {
        m_listener.set(listener, owner);
    }

    void setConnected() {  // both; the application knows
        std::lock_guard lock(m_mutex);
        m_states[kCatalog] = m_states[kMetadata] = ZELKStateConnected;
        m_listener.reset(ZELKStateConnected);
    }

    void change(Server server, ZELKState state) {
        ZELKState catalog, metadata;
        {
            std::lock_guard lock(m_mutex);
            m_states[server] = state;
            catalog = m_states[kCatalog], metadata = m_states[kMetadata];
        }
        m_listener.change(combine(catalog, metadata), [&](ZELKState old) {
            FS_LOG(Warn, 0, "zelk state: %d -> %d (mds: %d, cs: %d).", old,
                   combine(catalog, metadata), metadata, catalog);
        });
    }

    static ZELKState combine(ZELKState catalog, ZELKState metadata) {
        if (catalog == ZELKStateConnected && metadata == ZELKStateConnected)
            return ZELKStateConnected;
        bool isOneAway = catalog == ZELKStateDisconnected || metadata == ZELKStateDisconnected;
        return isOneAway ? ZELKStateDisconnected : ZELKStateNone;
    }

  private:
    std::mutex m_mutex;
    ZELKState m_states[2] = {};  // guarded by m_mutex
    StateListener<IZELKListener, CZFileSystem, ZELKState> m_listener{
        &IZELKListener::onZELKStateChanged};
};

}  // namespace Norvale::ZELK
