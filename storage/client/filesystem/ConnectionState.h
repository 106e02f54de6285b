#pragma once

#include "storage/client/StateListener.h"
#include "storage/client/filesystem/FileSystemLog.h"
#include "storage/client/include/ZelkTypes.h"

namespace Norvale::ZELK {

// Makes one state of those of the two servers, and tells the application about its changes.
class ConnectionState {
  public:
    enum Server { kCatalog = 0, kMetadata = 1 };

    void setListener(IZELKListener* listener, CZFileSystem* owner) {
        m_listener.set(listener, owner);
    }

    void setConnected() {  // both; the application knows
        m_listener.reset([this](ZELKState) {
            return m_states[kCatalog] = m_states[kMetadata] = ZELKStateConnected;
        });
    }

    void change(Server server, ZELKState state) {
        m_listener.change([&](ZELKState old) {
            const bool isCatalog = server == kCatalog;
            FS_LOG(Warn, 0, "%s state: %d -> %d (%s: %d).", isCatalog ? "cs" : "mds",
                   m_states[server], state, isCatalog ? "mds" : "cs",
                   m_states[isCatalog ? kMetadata : kCatalog]);
            m_states[server] = state;
            const ZELKState now = combine(m_states[kCatalog], m_states[kMetadata]);
            if (now != old)
                FS_LOG(Warn, 0, "zelk state: %d -> %d (mds: %d, cs: %d).", old, now,
                       m_states[kMetadata], m_states[kCatalog]);
            return now;
        });
    }

    static ZELKState combine(ZELKState catalog, ZELKState metadata) {
        if (catalog == ZELKStateConnected && metadata == ZELKStateConnected)
            return ZELKStateConnected;
        bool isOneAway = catalog == ZELKStateDisconnected || metadata == ZELKStateDisconnected;
        return isOneAway ? ZELKStateDisconnected : ZELKStateNone;
    }

  private:
    ZELKState m_states[2] = {};  // guarded by the listener's lock
    StateListener<IZELKListener, CZFileSystem, ZELKState> m_listener{
        &IZELKListener::onZELKStateChanged};
};

}  // namespace Norvale::ZELK
