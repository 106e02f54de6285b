#include "storage/base/net/MediaStreamReceiver.h"

#include <atomic>
#include <vector>

#include "platform/infra/Thread.h"
#include "tests/storage/base/net/Reactor.h"
#include "tests/support/LogCapture.h"

using namespace Norvale::NetFramework;

namespace {

struct Receiver : CMediaStreamReceiver {
    explicit Receiver(receiver_mode mode = streamInput, std::vector<int64_t> stamps = {})
        : stamps(std::move(stamps)) {
        SetReceiveMode(mode);
    }
    int handle_stream_input() override { return turn(); }
    int handle_stream_write() override { return turn(); }
    int64_t handle_passive_input() override {
        const size_t frame = static_cast<size_t>(turns);
        turn();
        return frame < stamps.size() ? stamps[frame] : 0;
    }
    int handle_close(CNetHandler*) override {
        gone.happened();
        return 0;
    }
    void waitForTurns(int count) {
        while (count-- > 0) ASSERT_TRUE(turned.wait());
    }
    void closeAndWait() {
        Close();
        Close();
        EXPECT_TRUE(gone.wait());
    }

    std::atomic<int> turns{0}, result{0};
    Happening turned, gone;

  private:
    int turn() {
        turns++;
        turned.happened();
        return result;
    }
    const std::vector<int64_t> stamps;
};

// Two workers may bring it messages at the same time, so it counts each kind apart.
struct Listener : TestHandler {
    int handle_message(long, unsigned message, long) override {
        if (message == CMediaStreamReceiver::kFailed) failed.happened();
        if (message == CMediaStreamReceiver::kClosed) toldOfClose.happened();
        return 0;
    }
    Happening failed, toldOfClose;
};

using MediaStreamReceiverTest = ReactorTest;

}  // namespace

TEST_F(MediaStreamReceiverTest, turnsComeBetweenStartAndStop) {
    LogCapture log;
    Receiver receivers[] = {Receiver(CMediaStreamReceiver::streamInput),
                            Receiver(CMediaStreamReceiver::streamWrite)};
    for (Receiver& receiver : receivers) {
        receiver.StartReceive(0, 1);
        receiver.waitForTurns(3);
        receiver.StopReceive();
        receiver.StopReceive();
        EXPECT_TRUE(log.has("StopReceive : Can't stop a receiver not in running state!"));
        receiver.StartReceive(0, 1);
        receiver.waitForTurns(3);
        receiver.closeAndWait();
    }
}

TEST_F(MediaStreamReceiverTest, exceptionReceiverIsTold) {
    LogCapture log;
    Listener listener;
    Receiver started, idle;
    for (Receiver* receiver : {&started, &idle}) receiver->WaitException(listener.GetID());
    started.result = -1;
    started.StartReceive(0, 1);
    ASSERT_TRUE(listener.failed.wait());
    started.StopReceive();
    for (Receiver* receiver : {&started, &idle}) {
        receiver->closeAndWait();
        ASSERT_TRUE(listener.toldOfClose.wait());
    }
    listener.closeAndWait();
}

TEST_F(MediaStreamReceiverTest, passiveFramesWaitForTheirStamps) {
    constexpr int64_t kHour = 3600000000;
    // With an hour as start offset the first hour is due at once, at rate 2 no offset counts.
    Receiver onTime(CMediaStreamReceiver::passiveInput, {1, 1 + kHour, 2 + kHour});
    Receiver behind(CMediaStreamReceiver::passiveInput,
                    {1, kHour / 3, kHour / 2, 3 * kHour, 4 * kHour});
    Receiver fast(CMediaStreamReceiver::passiveInput, {1, kHour / 3, kHour / 2});
    Receiver clock;
    onTime.StartReceive(0, 1);
    behind.StartReceive(kHour, 1);
    fast.StartReceive(kHour, 2);
    onTime.waitForTurns(2);
    behind.waitForTurns(4);
    fast.waitForTurns(2);
    clock.StartReceive(0, 1);
    clock.waitForTurns(10);
    EXPECT_EQ(onTime.turns, 2);
    EXPECT_EQ(behind.turns, 4);
    EXPECT_EQ(fast.turns, 2);
    for (Receiver* receiver : {&onTime, &behind, &fast, &clock}) receiver->closeAndWait();
}

TEST_F(MediaStreamReceiverTest, workerStartsAgainForTheNextReceiver) {
    for (int i = 0; i < 30; i++) {
        Receiver receiver;
        receiver.StartReceive(0, 1);
        receiver.waitForTurns(1);
        receiver.closeAndWait();
    }
}

TEST_F(MediaStreamReceiverTest, endOfTheReactorClosesReceivers) {
    Receiver receiver;
    receiver.StartReceive(0, 1);
    receiver.waitForTurns(1);
    CNetThread::DestroyThreadPool();
    EXPECT_TRUE(receiver.gone.already());
    ASSERT_EQ(CNetThread::CreateThreadPool(4, false), 0);
}
