#include "storage/client/streams/ObjColWrite.h"

#include <utility>

#include "platform/infra/Time.h"
#include "storage/client/pools/TimeCost.h"
#include "storage/client/session/ZelkError.h"
#include "storage/client/streams/StreamLog.h"
#include "storage/protocol/runtime/Assert.h"

namespace Norvale::ZELK {

using Infra::CTime;

CObjColWrite::CObjColWrite(Setup setup)
    : CObjColBase(std::move(setup), "CObjColWrite"),
      m_cache(m_info.pieceSize, m_info.dataNum, slots(), m_info.length) {}

bool CObjColWrite::isValid() const {
    std::lock_guard lock(m_mutex);
    return m_state != error && m_state != closed;
}

int CObjColWrite::write(const char* buffer, uint32_t length) {
    Lock lock(m_mutex);
    if (length == 0) {
        STREAM_LOG(Warn, 0, "write param error, len = 0");
        return 0;
    }
    auto refuse = [&](int code, const char* text) {
        STREAM_LOG(Error, code, "%s", text);
        return failed(code);
    };
    if (!buffer) return refuse(kErrorParameter, "write param error, buf = NULL");
    if (m_state == closed) return refuse(kErrorFileInvalid, "write the state is closed.");
    if (m_state == error) return refuse(m_error, "write the state is error.");
    if (m_isClosing) return refuse(kErrorUnsupported, "write a closing file");
    if (m_state == syncing) return refuse(kErrorUnsupported, "write a sysning file");

    uint32_t taken = m_cache.putData(buffer, length);
    m_putLength += taken;
    if (m_state == begin) {
        m_state = writing;
        if (allocObject() == -1) changeStateError();
    }
    writeInside();
    return static_cast<int>(taken);
}

// Another thread may be in sync or close.
void CObjColWrite::waitForOthers(Lock& lock) {
    m_changed.wait(lock, [this] { return m_state != syncing && m_state != closing; });
}

bool CObjColWrite::sync() {
    Lock lock(m_mutex);
    waitForOthers(lock);
    if (m_state == error) {
        STREAM_LOG(Error, kErrorFailed, "sync , the state is error.");
        return failed(kErrorFailed) == 0;
    }
    if (m_state != writing) return true;  // there is nothing to wait for
    m_state = syncing;
    writeInside();
    m_changed.wait(lock, [this] { return m_state == writing || (m_state == error && isQuiet()); });
    return m_state == writing || failed(m_error) == 0;
}

bool CObjColWrite::close() {
    Lock lock(m_mutex);
    if (std::exchange(m_isClosing, true)) {
        m_changed.wait(lock, [this] { return m_state == closed; });
        return true;
    }
    lock.unlock();
    sync();
    lock.lock();
    waitForOthers(lock);
    if (m_state == writing) {
        m_state = closing;
        writeInside();
        m_changed.wait(lock, [this] { return m_isTailWritten || m_state == error; });
    }
    m_changed.wait(lock, [this] { return isQuiet(); });
    const bool isComplete = m_state != error;
    const uint64_t length = m_file_length;
    freeCurrentObject();
    lock.unlock();
    m_obj_mgr->clearObjects();  // a closed collection must not be given another object
    const bool isReported = reportLastObjectInfo(length);
    lock.lock();
    m_state = closed;
    m_changed.notify_all();
    forget();
    if (!isComplete) return failed(m_error) == 0;
    STREAM_LOG(Info, 0, "m_mode %d successfully closed.", m_info.mode);
    return isReported;
}

// Tells how long the collection has become. A failure leaves the server's code as last error.
bool CObjColWrite::reportLastObjectInfo(uint64_t length) {
    const uint64_t start = CTime::getCurrentMicroSecond();
    const uint64_t lastObjectId = (length + m_info.objectSize - 1) / m_info.objectSize;
    int result = m_mds_client->closeObjectCollection(
        m_info.bucketId, m_info.ObjectCollectionId, m_info.type,
        static_cast<uint16_t>(lastObjectId), static_cast<uint16_t>(m_info.mode),
        static_cast<int64_t>(length));
    std::lock_guard lock(m_mutex);
    if (result != 0)
        STREAM_LOG(Error, getZOSLastError(), "report file(%lu) error", m_info.ObjectCollectionId);
    else
        STREAM_LOG(Info, 0,
                   "report file(%lu) objectId(%lu) file_length(%lu) putlen(%lu) sendlen(%lu)",
                   m_info.ObjectCollectionId, lastObjectId, length, m_putLength, m_sentLength);
    if (isTimeCostLogged())
        STREAM_LOG(Error, 0, "TimeCost[BigFileMDSClose]:fileId=%lu,MDS=%lu",
                   m_info.ObjectCollectionId, CTime::getCurrentMicroSecond() - start);
    return result == 0;
}

bool CObjColWrite::stat(ObjectCollectionStat& stat) {
    if (m_mds_client->getObjectCollectionInfo(m_info.ObjectCollectionId, stat) < 0)
        return failed(kErrorNetwork) == 0;
    std::lock_guard lock(m_mutex);
    stat.mode = static_cast<uint8_t>(m_info.mode);
    stat.length = m_file_length;
    return true;
}

int64_t CObjColWrite::tell() const {
    std::lock_guard lock(m_mutex);
    if (m_state == closed) return failed(kErrorFileInvalid);
    return static_cast<int64_t>(m_state == error ? m_file_length : m_putLength);
}

bool CObjColWrite::setDataAttr(const char* key, uint16_t keyLength, const char* value,
                               uint16_t valueLength) {
    std::lock_guard lock(m_mutex);
    if (m_state == error || m_state == closed) {
        STREAM_LOG(Error, kErrorFailed, "m_state %d is not ok.", m_state);
        return failed(kErrorFailed) == 0;
    }
    bool isNew = m_attributes.try_emplace({key, keyLength}, value, valueLength).second;
    sendAllDataAttr();
    return isNew;
}

void CObjColWrite::sendAllDataAttr() {
    if (!m_obj) return;
    for (const auto& [key, value] : m_attributes)
        m_obj->setDataAttr(key.data(), static_cast<uint16_t>(key.size()), value.data(),
                           static_cast<uint16_t>(value.size()));
    m_attributes.clear();
}

}  // namespace Norvale::ZELK
