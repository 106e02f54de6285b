#pragma once

#include <condition_variable>
#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>

#include "storage/client/StateListener.h"
#include "storage/client/objects/ObjectManager.h"

namespace Norvale::ZELK {

class CObjectCollection;

// The byte stream of an open object collection: what its writer and its two readers share.
//
// The caller's threads and those of the library enter it. Everything is guarded by m_mutex, which
// is held while the current object and the object manager are called, as they never call back from
// inside, but not while a server is waited for. Waits are for conditions on m_changed; a callback
// that ends one leaves the stream with the lock.
class CObjColBase {
  public:
    static constexpr uint32_t kMaxConcurrentLimit = 20;

    struct Setup {
        ObjectCollectionInfo info;
        std::shared_ptr<CMDSClient> mdsClient;
        std::shared_ptr<CSDKMetrics> metrics;
        uint32_t cacheSize = 0;  // bytes
        uint32_t concurrentLimit = 1;
        uint32_t timeoutMs = 10000;
    };

    virtual ~CObjColBase();
    CObjColBase(const CObjColBase&) = delete;
    CObjColBase& operator=(const CObjColBase&) = delete;

    // Each returns false or -1 with the last error when it fails or the stream doesn't do it.
    virtual bool isValid() const = 0;
    virtual bool setDataAttr(const char* key, uint16_t keyLength, const char* value,
                             uint16_t valueLength) = 0;
    virtual int write(const char* buffer, uint32_t length) = 0;
    virtual bool sync() = 0;
    virtual int read_and_try(char* buffer, uint32_t length, bool wait) = 0;
    virtual int sync_read(char* buffer, uint32_t length) = 0;
    virtual bool seek(int64_t offset, ObjectCollectionLocation location) = 0;
    virtual int64_t tell() const = 0;
    virtual bool close() = 0;
    virtual bool stat(ObjectCollectionStat& stat) = 0;

    bool hasFailed() const;    // and needs a seek, or to be opened anew
    bool isConnected() const;  // to every data node of its current object, if there is one
    int64_t getLength() const;
    uint64_t getOffset() const;
    uint64_t getId() const { return m_info.ObjectCollectionId; }
    ObjectCollectionAttr getAttribute() const;
    bool getDataAttr(const char* key, uint16_t keyLength, char* value, uint16_t valueLength);

    // Set before the first use only.
    bool getOption(ZOSOption option, void* value, uint32_t length) const;
    bool setOption(ZOSOption option, const void* value, uint32_t length);

    void setListener(IObjectCollectionListener* listener, CObjectCollection* owner) {
        m_listener.set(listener, owner);
    }
    ObjectCollectionState getObjColState() const { return m_listener.state(); }

  protected:
    using Lock = std::unique_lock<std::mutex>;
    using ObjectPtr = std::shared_ptr<CObject>;

    enum State {
        begin = 0,
        writing = 1,
        syncing = 2,
        closing = 3,
        reading = 4,
        seeking = 5,
        error = 6,
        closed = 7,
    };

    CObjColBase(Setup setup, const char* logName);

    virtual void setCacheSize(uint32_t slots) = 0;
    virtual bool mayRaiseConcurrentLimit() const { return true; }

    // Pieces in a cache of so many bytes.
    uint32_t slots() const { return (m_cacheSize - 1) / m_info.pieceSize + 1; }
    uint32_t stripSize() const { return m_info.pieceSize * m_info.dataNum; }

    // With m_mutex held. The stream stays in the state `error`, and keeps the code, which is the
    // thread's last error unless given.
    void changeStateError(int code = 0);
    void freeCurrentObject();
    int failed(int code) const;  // sets the last error and returns -1
    void objcStateChangedProc(ObjectCollectionState state);
    void forget();  // the collection is closed

    const ObjectCollectionInfo m_info;
    const std::shared_ptr<CMDSClient> m_mds_client;
    const std::shared_ptr<CSDKMetrics> m_metrics;
    const char* const m_logName;

    mutable std::mutex m_mutex;  // guards what follows
    std::condition_variable m_changed;
    State m_state = begin;
    int m_error = 0;  // why the state is `error`
    uint32_t m_concurrent_limit;
    uint32_t m_cacheSize;
    uint64_t m_file_length;             // that is known to be stored
    uint64_t m_current_offset;          // the caller's position
    ObjectPtr m_obj;                    // the current object
    bool m_getObjCallBackFlag = false;  // the next one will come through a callback
    uint64_t m_requestTime = 0;         // when it was asked for, in microseconds
    std::unique_ptr<CObjectManager> m_obj_mgr;

  private:
    std::optional<uint64_t> m_metricsKey;
    StateListener<IObjectCollectionListener, CObjectCollection, ObjectCollectionState> m_listener;
};

}  // namespace Norvale::ZELK
