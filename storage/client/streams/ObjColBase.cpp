#include "storage/client/streams/ObjColBase.h"

#include <algorithm>
#include <cstring>

#include "storage/client/session/ZelkError.h"
#include "storage/client/streams/StreamLog.h"
#include "storage/protocol/runtime/Assert.h"
#include "storage/protocol/wire/ErrorCode.h"

namespace Norvale::ZELK {

CObjColBase::CObjColBase(Setup setup, const char* logName)
    : m_info(setup.info),
      m_mds_client(std::move(setup.mdsClient)),
      m_metrics(std::move(setup.metrics)),
      m_logName(logName),
      m_concurrent_limit(setup.concurrentLimit),
      m_cacheSize(setup.cacheSize),
      m_file_length(m_info.length),
      m_current_offset(m_info.length),
      m_obj_mgr(std::make_unique<CObjectManager>(m_info, m_mds_client, m_metrics, setup.timeoutMs)),
      m_metricsKey(m_metrics->addObjectCollection(m_info)),
      m_listener(&IObjectCollectionListener::onObjectCollectionStateChanged) {
    STREAM_LOG(Info, 0, "m_strip_depth=%d, m_ec_num=%d, m_piece_size=%u, m_object_size=%u",
               m_info.dataNum, m_info.parityNum, m_info.pieceSize, m_info.objectSize);
}

CObjColBase::~CObjColBase() {
    ZELK_ASSERT(!m_obj && !m_getObjCallBackFlag);
    m_obj_mgr.reset();
    forget();
}

// From here on the object system may close.
void CObjColBase::forget() {
    if (m_metricsKey) m_metrics->delObjectCollection(m_info.mode, *m_metricsKey);
    m_metricsKey.reset();
}

bool CObjColBase::hasFailed() const {
    std::lock_guard lock(m_mutex);
    return m_state == error;
}

bool CObjColBase::isConnected() const {
    std::lock_guard lock(m_mutex);
    return !m_obj || m_obj->isConnected();
}

int64_t CObjColBase::getLength() const {
    std::lock_guard lock(m_mutex);
    return static_cast<int64_t>(m_file_length);
}

uint64_t CObjColBase::getOffset() const {
    std::lock_guard lock(m_mutex);
    return m_current_offset;
}

ObjectCollectionAttr CObjColBase::getAttribute() const {
    return {static_cast<uint16_t>(m_info.dataNum), static_cast<uint16_t>(m_info.parityNum),
            m_info.pieceSize, m_info.objectSize};
}

bool CObjColBase::getDataAttr(const char* key, uint16_t keyLength, char* value,
                              uint16_t valueLength) {
    std::lock_guard lock(m_mutex);
    if (m_obj) return m_obj->getDataAttr(key, keyLength, value, valueLength);
    STREAM_LOG(Error, 0, "setDataAttr not get object");
    return false;
}

bool CObjColBase::getOption(ZOSOption option, void* value, uint32_t length) const {
    std::lock_guard lock(m_mutex);
    if (m_state == closed) return failed(kErrorFileInvalid) == 0;
    if (length != sizeof(uint32_t) || !value) return failed(kErrorParameter) == 0;
    if (option != zosOptConcurrentLimit && option != zosOptCacheSize)
        return failed(kErrorUnsupported) == 0;
    memcpy(value, option == zosOptCacheSize ? &m_cacheSize : &m_concurrent_limit, length);
    return true;
}

bool CObjColBase::setOption(ZOSOption option, const void* value, uint32_t length) {
    std::lock_guard lock(m_mutex);
    if (m_state != begin) return failed(kErrorUnsupported) == 0;
    uint32_t number;
    if (length != sizeof number || !value) return failed(kErrorParameter) == 0;
    memcpy(&number, value, length);
    if (option == zosOptConcurrentLimit) {
        if (mayRaiseConcurrentLimit()) {
            m_concurrent_limit = std::clamp(number, 1u, kMaxConcurrentLimit);
            setCacheSize(slots());
        }
        return true;
    }
    if (option != zosOptCacheSize) return failed(kErrorUnsupported) == 0;
    if (number > m_cacheSize) {
        m_cacheSize = number;
        setCacheSize(slots());
    }
    return true;
}

void CObjColBase::changeStateError(int code) {
    if (m_state == error) return;  // the first reason counts
    m_error = code != 0 ? code : getZOSLastError();
    m_state = error;
    STREAM_LOG(Error, m_error, "state change to error");
    m_changed.notify_all();
}

void CObjColBase::freeCurrentObject() {
    if (!m_obj) return;
    m_obj_mgr->putObject(m_obj);
    m_obj.reset();
}

int CObjColBase::failed(int code) const {
    setZOSError(code);
    return -1;
}

// From the current object, without a lock.
void CObjColBase::objcStateChangedProc(ObjectCollectionState state) {
    m_listener.change([&](ObjectCollectionState old) {
        if (state != old)
            zelkLogWarn(
                "#0,CObjColBase::objcStateChangedProc %d, %p:fileId(%lu)]objc state: %d - > %d.\n",
                __LINE__, static_cast<void*>(this), m_info.ObjectCollectionId, old, state);
        return state;
    });
}

}  // namespace Norvale::ZELK
