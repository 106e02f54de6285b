#pragma once

#include <cstdint>

#include "platform/infra/Mutex.h"
#include "storage/base/net/NetHandler.h"

namespace Norvale::NetFramework {

// A handler whose work is done in turns: a shared thread calls it once in each time slot, instead
// of when a socket has data. In passive mode the time stamps of the frames set the pace. Derive
// from it and write the operation of the mode.
class CMediaStreamReceiver : public CNetHandler {
  public:
    enum receiver_mode { streamInput = 0, passiveInput = 1, streamWrite = 2 };
    enum Message : unsigned { kFailed = 2, kClosed = 5 };  // to the exception receiver

    // Before the first start.
    void SetReceiveMode(receiver_mode mode) { m_mode = mode; }
    void WaitException(long handler) { m_exceptionReceiver = handler; }

    // Passive frames come `rate` times as fast as their stamps. At rate 1 the first `start`
    // microseconds of them are due at once.
    void StartReceive(int64_t start, float rate);
    void StopReceive();                // until the next start
    void SetFrameRate(unsigned rate);  // does nothing any more

    // A receiver that was started is closed by its thread, at the next turn.
    bool Close() override;

    // The work of one turn; a negative result is told to the exception receiver.
    virtual int handle_stream_input() { return -1; }
    virtual int64_t handle_passive_input() { return -1; }  // a frame's stamp in µs; 0: no frame
    virtual int handle_stream_write() { return -1; }

    // For the thread.
    int64_t do_receive();
    bool isRunning() const;
    bool isClosed() const;
    void closeNow();  // the receiver may be gone afterwards

  private:
    enum State { closed, created, running, stopped };

    int64_t receivePassively();

    receiver_mode m_mode = streamInput;
    long m_exceptionReceiver = 0;  // 0: none

    mutable Infra::CMutex m_mutex;  // guards all below
    State m_state = created;
    double m_rate = 1;
    int64_t m_startOffset = 0;
    int64_t m_firstStamp = kNoStamp;  // divided by the rate
    int64_t m_baseTime = 0;           // when the frame of the first stamp came
    int64_t m_countdown = 1;          // turns until the next frame is due

    static constexpr int64_t kNoStamp = -1;
};

}  // namespace Norvale::NetFramework
