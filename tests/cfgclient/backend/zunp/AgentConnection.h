#pragma once

#include <gtest/gtest.h>

#include <condition_variable>
#include <mutex>
#include <vector>

#include "cfgclient/backend/zunp/OptCallBackBase.h"
#include "cfgclient/backend/zunp/ZunpMessage.h"
#include "cfgclient/backend/zunp/ZunpNetClient.h"
#include "tests/support/FakeAgent.h"

// Collects what other threads report, for a test that waits for it.
template <typename T>
class Reports {
  public:
    void add(T report) {
        std::lock_guard lock(m_lock);
        m_reports.push_back(std::move(report));
        m_added.notify_all();
    }
    std::vector<T> await(size_t count) {
        std::unique_lock lock(m_lock);
        m_added.wait(lock, [&] { return m_reports.size() >= count; });
        return m_reports;
    }
    std::vector<T> now() { return await(0); }

  private:
    std::mutex m_lock;
    std::condition_variable m_added;
    std::vector<T> m_reports;
};

// The protocol client, released at the end, and what it reports of lost connections.
class AgentConnection : public testing::Test, protected opt_net::CNetExceptNotify {
  protected:
    AgentConnection() { m_client->SetNotify(this); }
    void TearDown() override { opt_net::CZunpNetClient::ReleaseInstance(); }

    void OnNetErr(kbl::DSocketId, int) override { m_losses.add("network"); }
    void OnHeartErr(kbl::DSocketId, int) override { m_losses.add("refused"); }

    int send(const opt_net::ZunpFixedPart& message) {
        return m_client->Send(0, message.data(), message.size());
    }
    int sendLogin() {
        using namespace opt_net;
        return send(ZunpFixedPart::request(ZUNP_CMD_HEARTBEAT)
                        .putText(48, 256, "MasdiYchs")
                        .putText(304, 256, "VexaTorn"));
    }

    Reports<std::string> m_losses;
    kbl::DRef<opt_net::CZunpNetClient> m_client = opt_net::CZunpNetClient::Instance();
};
