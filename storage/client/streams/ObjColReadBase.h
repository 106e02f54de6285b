#pragma once

#include <chrono>

#include "storage/client/streams/ObjColBase.h"
#include "storage/client/streams/ReadBuffer.h"

namespace Norvale::ZELK {

// What both readers share. Strips are read ahead into a cache, as many at a time as the concurrent
// limit allows and never past the current object, and given to the caller in order. After a jump it
// reads ahead as much as was read in order since then, for callers who jump again soon.
class CObjColReadBase : public CObjColBase {
  public:
    static constexpr int kEnd = -2;  // what reading returns at the end of the data

    bool isValid() const override;
    bool setDataAttr(const char*, uint16_t, const char*, uint16_t) override {
        return failed(kErrorMode) == 0;
    }
    int write(const char*, uint32_t) override { return failed(kErrorMode); }
    bool sync() override { return failed(kErrorMode) == 0; }
    // Until the buffer is full or the data ends, for 15 seconds at most. An error behind bytes that
    // were read comes with the next call.
    int sync_read(char* buffer, uint32_t length) override;
    int64_t tell() const override;
    bool close() override;  // waits for what is being read

    // What the metadata server said when the collection was opened. Once, before all else.
    virtual void setLocatedObjects(const LocatedObjects& objects);

  protected:
    using Clock = std::chrono::steady_clock;

    CObjColReadBase(Setup setup, const char* logName);

    bool mayRaiseConcurrentLimit() const override { return !m_is_writing; }
    void setCacheSize(uint32_t slots) override;

    // An answered strip, in the state `reading`: its bytes go into the cache, or it is given back.
    virtual void handleStrip(uint32_t offset, uint32_t length, bool isEnd, bool isRebuilt) = 0;
    // One that failed, in the state `reading`, with the reason as last error. It is given back.
    virtual void handleFailedStrip() { changeStateError(); }
    virtual void beforeStrip() {}  // is read from the current object

    // All with m_mutex held.
    bool isQuiet() const { return m_concurrent_count == 0 && !m_getObjCallBackFlag; }
    int readFromCache(char* buffer, uint32_t length);
    // The requests leave when the lock does: whoever may call this has a Sender.
    void concurrentlyRead();
    void sendRequests(Lock& lock);  // releases the lock
    struct Sender {
        CObjColReadBase& stream;  // may be gone once the lock is released
        Lock& lock;
        ~Sender() { stream.sendRequests(lock); }
    };
    void putStrip(uint32_t length, bool isConfirmed);  // the answer to the oldest strip
    void backoffRead() { putStrip(0, true); }          // it will be read again
    void startObject(ObjectPtr object);
    uint64_t objectStart(uint64_t offset) const { return offset - offset % m_info.objectSize; }
    uint64_t objectEnd() const;  // of the current one, in the collection
    // Where the next strip is read: behind those that are under way.
    uint64_t readOffset() const {
        return m_read_bytes + uint64_t{m_concurrent_count} * stripSize();
    }
    // Moves the reader. The cache keeps what it holds if the rest follows in the same object.
    void reposition(uint64_t target);

    // The next read waits before it asks again, without the lock.
    void pauseReading(int ms) { m_pauseUntil = Clock::now() + std::chrono::milliseconds(ms); }
    void waitForPause(Lock& lock);
    void waitForAnswer(Lock& lock);  // of a strip or an object that is under way

    CReadBuffer m_read_cache;
    uint32_t m_concurrent_count = 0;  // strips that the object has not answered
    bool m_is_writing = false;        // the collection still grows
    uint32_t m_syn_bytes = 0;         // to drop before data is given out, after a seek
    uint64_t m_read_bytes = 0;        // up to where strips have been answered
    uint64_t m_in_order = INT64_MAX;  // bytes read since the last jump; a new reader isn't held back
    uint64_t m_ahead_end = 0;         // no strip is asked for from here on
    unsigned m_answers = 0;
    ObjectPtr m_asked;  // has requests that wait to be sent
    Clock::time_point m_pauseUntil{};
    // As m_ahead_end, while the collection grows.
    uint64_t m_growing_end = UINT64_MAX;

  private:
    void IOCallback(uint32_t offset, int length, bool isEnd, bool isRebuilt,
                    const CObject::BadBlocks* badBlocks);
};

}  // namespace Norvale::ZELK
