#pragma once

#include <string>
#include <vector>

#include "cfgclient/backend/operations/FileCatalogue.h"
#include "cfgclient/backend/operations/OptCommon.h"
#include "cfgclient/backend/operations/OptHeartBeat.h"
#include "platform/windows/Paths.h"
#include "tests/cfgclient/backend/zunp/AgentConnection.h"

// A client that goes through a login as the worker thread does. Its mirror of the server's
// files begins empty.
class LoggedInClient : public AgentConnection {
  protected:
    LoggedInClient() {
        std::filesystem::remove_all(mirror());
        std::filesystem::remove(localFile(50));
    }

    void login(const FakeAgent& agent) {
        using namespace opt_net;
        m_common.BuildFileCatalogue();
        m_client->Init();
        m_client->Bind(ZUNP_CMD_HEARTBEAT, &m_heartBeat);
        m_client->Bind(ZUNP_CMD_SEND_FILE, &m_common);
        m_client->Connect("127.0.0.1", agent.port());
        m_heartBeat.SendHeartBeat();
    }
    // The state in which the download ends.
    int awaitDownload() {
        for (;;) {
            int state = m_common.GetState();
            if (state == opt_net::COptCommon::kFailed || state == opt_net::COptCommon::kFinished)
                return state;
            AX_Sleep(1);
        }
    }

    static std::string mirror() { return windows::programFolder() + "/opt"; }
    static std::string localFile(int id) {
        return windows::localPath(windows::programFolder() +
                                  opt_net::ConfigFileCatalogue()[id].localPath);
    }
    // Below the agent's root.
    static std::string serverFile(int id) {
        std::string path = opt_net::ConfigFileCatalogue()[id].serverPath + 2;
        std::ranges::replace(path, '\\', '/');
        return path;
    }
    static std::string read(const std::string& path) {
        std::string bytes;
        windows::readFileWhole(path, bytes);
        return bytes;
    }

    opt_net::COptCommon m_common;
    opt_net::COptHeartBeat m_heartBeat;
};
