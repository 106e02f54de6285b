#include "storage/client/streams/MultiFileColRead.h"

#include <algorithm>
#include <utility>

#include "storage/client/session/ZelkError.h"
#include "storage/client/streams/StreamLog.h"

namespace Norvale::ZELK {

namespace {

constexpr int kShortStripPauseMs = 100;
constexpr int kMaxShortStrips = 5;
constexpr uint64_t kFirstAhead = 2 << 20;

}  // namespace

int CMultiFileColRead::read_and_try(char* buffer, uint32_t length, bool wait) {
    const int result = read(buffer, length, wait);
    if (result != -1) return result;
    {
        Lock lock(m_mutex);
        if (m_state != error || std::exchange(m_hasRetried, true)) return result;
        if (!reopen(lock)) return failed(m_error);
    }
    return read(buffer, length, wait);
}

int CMultiFileColRead::read(char* buffer, uint32_t length, bool wait) {
    Lock lock(m_mutex);
    const Sender sender{*this, lock};
    if (m_state == begin && !getObject(lock)) return failed(m_error);
    if (m_state == reading && m_shortStrips >= kMaxShortStrips && !reopen(lock))
        return failed(m_error);
    if (m_state == reading || m_state == error)
        if (int taken = readFromCache(buffer, length)) {
            if (!m_is_writing) concurrentlyRead();  // into the room that was made
            return taken;
        }
    waitForPause(lock);
    // The last strips may have come during the pause.
    const bool isAllTaken = isQuiet() && m_current_offset >= m_read_bytes;
    if (m_state == reading && !m_is_writing && isAllTaken && m_read_bytes >= objectEnd())
        changeStateError(kErrorFileTruncated);  // the file should reach further
    concurrentlyRead();
    if (wait && m_state == reading) waitForAnswer(lock);
    if (m_state == reading) return readFromCache(buffer, length);
    STREAM_LOG(Error, m_error, "read the state is error");
    return failed(m_state == error ? m_error : kErrorFileInvalid);
}

bool CMultiFileColRead::seek(int64_t offset, ObjectCollectionLocation location) {
    Lock lock(m_mutex);
    m_changed.wait(lock, [this] { return m_state != seeking; });
    if (location != ObjectCollectionBegin) return failed(kErrorUnsupported) == 0;
    if (m_state == closed || m_state == closing) return failed(kErrorFileInvalid) == 0;
    if (offset < 0 || offset > m_info.objectSize) return failed(kErrorOffsetInvalid) == 0;
    if (m_state == begin && !getObject(lock)) {
        STREAM_LOG(Error, m_error, "seek init object error");
        return failed(m_error) == 0;
    }
    const bool isBehind = !m_is_writing && offset > static_cast<int64_t>(m_file_length);
    if (isBehind && !reopen(lock)) return failed(m_error) == 0;  // it may have gone on since
    m_growing_end = std::max(m_growing_end, static_cast<uint64_t>(offset));
    const State before = m_state;
    m_state = seeking;
    m_changed.wait(lock, [this] { return isQuiet(); });
    bool isInside = m_is_writing || offset <= static_cast<int64_t>(m_file_length);
    if (isInside) {
        reposition(static_cast<uint64_t>(offset));
        m_in_order = std::max(m_in_order, kFirstAhead);  // mostly a file begins, and is read whole
        m_toGiveBack = 0;
        m_shortStrips = 0;
        m_hasRetried = false;
    }
    m_state = before;
    m_changed.notify_all();
    return isInside || failed(kErrorOffsetInvalid) == 0;
}

// Enters the state `reading` with the container's one object, or `error`.
bool CMultiFileColRead::getObject(Lock& lock) {
    m_state = reading;
    ObjectPtr object;
    int result = m_obj_mgr->allocObject(0);
    if (result != -1)
        result = m_obj_mgr->getObject(
            object, [this](ObjectPtr next, int outcome) { getObjectCallback(next, outcome); });
    if (result == CObjectManager::allocUnknown) {
        m_getObjCallBackFlag = true;
        m_changed.wait(lock, [this] { return !m_getObjCallBackFlag; });
    } else if (result == CObjectManager::allocSuccess) {
        startObject(object);
    } else {
        changeStateError(result == CObjectManager::allocNoObject ? kErrorFileTruncated : 0);
    }
    if (!m_obj) return false;
    m_is_writing = !m_obj_mgr->fileClosed();
    m_file_length = static_cast<uint64_t>(m_obj_mgr->fileLength());
    return true;
}

// Connects the object again and learns what has become of the container: it is kept open for many
// files, while data nodes go and come and its writer ends. What a node lost is rebuilt only when
// the container is known to be complete.
bool CMultiFileColRead::reopen(Lock& lock) {
    m_state = seeking;
    m_changed.wait(lock, [this] { return isQuiet(); });
    freeCurrentObject();
    m_toGiveBack = 0;
    m_shortStrips = 0;
    const bool isThere = getObject(lock);
    if (isThere) reposition(m_current_offset);
    m_changed.notify_all();
    return isThere;
}

void CMultiFileColRead::getObjectCallback(ObjectPtr object, int result) {
    std::lock_guard lock(m_mutex);
    m_getObjCallBackFlag = false;
    if (result == CObjectManager::allocSuccess)
        startObject(std::move(object));
    else
        changeStateError(result == CObjectManager::allocNoObject ? kErrorFileTruncated : 0);
    m_changed.notify_all();
}

void CMultiFileColRead::handleStrip(uint32_t, uint32_t length, bool isEnd, bool) {
    if (m_toGiveBack > 0) {
        --m_toGiveBack;
        return backoffRead();
    }
    if (length != stripSize()) {
        STREAM_LOG(Info, 0, "len(%u) != strip(%u), eof=%d, is_wring=%d", length, stripSize(), isEnd,
                   m_is_writing);
        m_toGiveBack = m_concurrent_count;
        ++m_shortStrips;
        pauseReading(kShortStripPauseMs);
        return backoffRead();
    }
    m_shortStrips = 0;
    putStrip(length, true);
    if (isEnd && !m_is_writing && m_read_bytes != m_file_length)
        return changeStateError(kErrorFileTruncated);
    concurrentlyRead();
}

}  // namespace Norvale::ZELK
