#pragma once

#include <gtest/gtest.h>
#include <sys/socket.h>

#include "platform/infra/Semaphore.h"
#include "storage/base/net/NetHandler.h"
#include "storage/base/net/NetThread.h"
#include "storage/base/net/SockStream.h"
#include "tests/support/Loopback.h"

// Tests with the public pool running.
class ReactorTest : public testing::Test {
  protected:
    static void SetUpTestSuite() {
        ASSERT_EQ(Norvale::NetFramework::CNetThread::CreateThreadPool(4, false), 0);
    }
    static void TearDownTestSuite() { Norvale::NetFramework::CNetThread::DestroyThreadPool(); }
};

// Something that another thread does, once or more often.
class Happening {
  public:
    void happened() { m_count.post(); }
    // False when it does not come; long enough for any machine.
    bool wait() { return m_count.pend(60000) >= 0; }
    bool already() { return m_count.tryPend() == 0; }

  private:
    Norvale::Infra::CSemaphore m_count;
};

// Base of the tests' handlers: closes in an orderly way at the end of its scope.
class TestHandler : public Norvale::NetFramework::CNetHandler {
  public:
    using CNetHandler::CNetHandler;

    int handle_close(CNetHandler*) override {
        closed.happened();
        return 0;
    }
    void closeAndWait() {
        Close();
        EXPECT_TRUE(closed.wait());
    }

    Happening closed;
};

// A connected pair: one end for the reactor, the other plain.
struct SockPair {
    SockPair() {
        int fds[2];
        if (::socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, fds) != 0) abort();
        sock.Attach(fds[0]);
        peer.reset(fds[1]);
    }

    void send(char byte) { EXPECT_EQ(::send(peer.get(), &byte, 1, 0), 1); }

    Norvale::NetFramework::CSockStream sock;
    Fd peer;
};
