#include "cfgclient/backend/os/ThreadBase.h"

#include <gtest/gtest.h>

#include <condition_variable>
#include <mutex>

namespace {

// Waits in `run` until it is told to go on or to end.
class Worker : public ThreadBase {
  public:
    ~Worker() override { Stop(); }
    using ThreadBase::isRunning;

    void finishWith(int result) {
        std::lock_guard lock(m_lock);
        m_result = result;
        m_finish = true;
        m_changed.notify_all();
    }
    void awaitRounds(int count) {
        std::unique_lock lock(m_lock);
        m_changed.wait(lock, [&] { return m_rounds >= count; });
    }
    bool stoppedItself() {
        std::lock_guard lock(m_lock);
        return m_stoppedItself;
    }

  private:
    int run() override {
        std::unique_lock lock(m_lock);
        ++m_rounds;
        m_changed.notify_all();
        m_changed.wait(lock, [&] { return m_finish || !isRunning(); });
        m_finish = false;
        if (m_result == 1) m_stoppedItself = !Stop();
        return m_result;
    }
    void wake() override {
        std::lock_guard lock(m_lock);
        m_changed.notify_all();
    }

    std::mutex m_lock;
    std::condition_variable m_changed;
    int m_rounds = 0;
    int m_result = 0;
    bool m_finish = false;
    bool m_stoppedItself = false;
};

TEST(ThreadBase, RunsUntilItIsStoppedAndCanStartAgain) {
    Worker worker;
    EXPECT_TRUE(worker.Stop());
    for (int rounds : {2, 4}) {
        EXPECT_TRUE(worker.Start());
        EXPECT_TRUE(worker.Start()) << "a second start changes nothing";
        worker.finishWith(0);
        worker.awaitRounds(rounds);
        EXPECT_TRUE(worker.Stop());
    }
}

TEST(ThreadBase, EndsByItsOwnResultOrItsOwnStop) {
    Worker failed, stopped;
    failed.Start();
    failed.finishWith(-1);
    while (failed.isRunning()) AX_Sleep(1);
    stopped.Start();
    stopped.finishWith(1);
    stopped.awaitRounds(1);
    while (!stopped.stoppedItself()) AX_Sleep(1);
    EXPECT_TRUE(stopped.Stop());
    EXPECT_TRUE(failed.Stop());
}

TEST(AxThread, HandsOutIdAndExitCode) {
    unsigned id = 0, code = 0, seen = 0;
    AX_ThreadHandle handle = nullptr;
    auto routine = [](void* seen) {
        *static_cast<unsigned*>(seen) = AX_CurrentThreadId();
        return 42u;
    };
    ASSERT_EQ(AX_CreateThread(routine, &seen, 0, &id, &handle), 0);
    ASSERT_EQ(AX_JoinThread(handle, &code), 0);
    EXPECT_EQ(code, 42u);
    EXPECT_EQ(seen, id);
    EXPECT_FALSE(AX_IsCurrentThread(id));
}

}  // namespace
