#pragma once

#include <cstdint>
#include <memory>

namespace Norvale::Infra {

class ThreadInternal;

// A thread with a name, a priority and a request to stop. Derive from it, write threadProc as a
// loop over looping(), and call destroyThread in the derived class's destructor, as the body
// uses that class. The object must not be destroyed by its own body.
class CThread {
  public:
    enum Policy { policyNormal = 0, policyRealTime = 1 };
    static constexpr int kPriorityHighest = 1;
    static constexpr int kPriorityNormal = 64;
    static constexpr int kPriorityLowest = 127;

    // Not started. Of the name 31 characters are kept; stackSize 0 is the system's default.
    explicit CThread(const char* name, int priority = kPriorityNormal, int policy = policyNormal,
                     int stackSize = 0);
    virtual ~CThread();
    CThread(const CThread&) = delete;
    CThread& operator=(const CThread&) = delete;

    virtual void threadProc() = 0;

    // Starts a new body, after the last one has left. False when one is still asked to run or
    // the system refuses.
    bool createThread();
    // Asks the body to stop and waits until it has left; from the body itself it only asks.
    // False when it was called since the last start.
    bool destroyThread();
    // Only asks; isThreadOver tells when the body has left.
    bool cancelThread();
    bool terminateThread();
    bool isThreadOver() const;
    bool looping() const;  // false once stop was asked

    int getThreadID() const;  // the kernel's id; -1 before the body runs
    void setThreadName(const char* name);

    // The time by which the body should be done with what it does now. Only a mark, which the
    // thread table shows; 0 clears it.
    void setTimeout(int ms);
    void setTimeout(int ms, unsigned long base);  // from `base` on the millisecond clock
    bool isTimeout() const;

    int shareSocket(int socket) const { return socket; }

    static void sleep(int ms);  // 0 only gives other threads the processor
    static int getCurrentThreadID();
    // setTimeout for the calling thread; false when it is no CThread.
    static bool setCurrentTimeout(int ms);
    // Limits the calling thread to a share of the processor, 1 to 100 percent. Set it back to
    // 100 before the thread ends.
    static void load(int percent);

  protected:
    // Stops the body whoever asked before, and waits until it has left.
    void stopAndWait();

  private:
    std::unique_ptr<ThreadInternal> m_internal;
};

}  // namespace Norvale::Infra
