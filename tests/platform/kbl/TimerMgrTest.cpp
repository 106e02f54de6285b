#include "platform/kbl/TimerMgr.h"

#include <gtest/gtest.h>

#include <atomic>
#include <semaphore>

namespace {

struct Handler : kbl::DTimerHandler {
    void OnTimeout() override {
        entered.release();
        leave.acquire();
        done = true;
    }
    std::counting_semaphore<> entered{0}, leave{0};
    std::atomic<bool> done{false};
};

TEST(TimerMgr, StopWaitsForARunningCall) {
    Handler handler;
    kbl::DTimerMgr timers;
    timers.Start(&handler, 1);
    handler.entered.acquire();
    handler.leave.release();
    timers.Stop(&handler);
    EXPECT_TRUE(handler.done);
}

TEST(TimerMgr, AHandlerMayStopItself) {
    struct : kbl::DTimerHandler {
        void OnTimeout() override {
            timers->Stop(this);
            called.release();
        }
        kbl::DTimerMgr* timers;
        std::binary_semaphore called{0};
    } handler;
    kbl::DTimerMgr timers;
    handler.timers = &timers;
    timers.Start(&handler, 1);
    handler.called.acquire();
}

}  // namespace
