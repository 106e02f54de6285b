#include "storage/client/streams/ObjColRead.h"

#include <algorithm>

#include "platform/infra/Time.h"
#include "storage/client/pools/TimeCost.h"
#include "storage/client/session/ZelkError.h"
#include "storage/client/streams/StreamLog.h"
#include "storage/protocol/wire/ErrorCode.h"

namespace Norvale::ZELK {

using Infra::CTime;

namespace {

// How long to wait before a growing collection is asked again.
constexpr int kShortStripPauseMs = 100;
constexpr int kShortStripsToAsk = 10;
constexpr int kSameLengthPauseMs = 10;
constexpr int kNoObjectPauseMs = 500;

}  // namespace

void CObjColRead::setLocatedObjects(const LocatedObjects& objects) {
    CObjColReadBase::setLocatedObjects(objects);
    std::lock_guard lock(m_mutex);
    if (!m_is_writing) fileHasEnded(m_file_length);
}

int CObjColRead::read_and_try(char* buffer, uint32_t length, bool wait) {
    int result = read(buffer, length, wait);
    if (result != -1) return result;
    uint64_t offset;
    {
        std::lock_guard lock(m_mutex);
        if (m_state != error || std::exchange(m_hasRetried, true)) return result;
        STREAM_LOG(Warn, m_error, "retry read once");
        offset = m_current_offset;
    }
    return seek(static_cast<int64_t>(offset), ObjectCollectionBegin) ? read(buffer, length, wait)
                                                                     : result;
}

int CObjColRead::read(char* buffer, uint32_t length, bool wait) {
    Lock lock(m_mutex);
    const Sender sender{*this, lock};
    if (length == 0) return 0;
    if (!buffer) {
        STREAM_LOG(Error, kErrorParameter, "read param error, buf = NULL");
        return failed(kErrorParameter);
    }
    if (m_state == closing || m_state == closed || m_state == seeking) {
        STREAM_LOG(Error, kErrorFileInvalid, "read error, state=%d.", m_state);
        return failed(kErrorFileInvalid);
    }
    if (int taken = readFromCache(buffer, length)) {
        if (!m_is_writing) readOn();  // into the room that was made
        return taken;
    }
    if (m_state == begin) m_state = reading;
    waitForPause(lock);
    if (m_needsLength && m_state == reading) refreshLength(lock);

    if (m_state == reading && !m_is_writing && m_current_offset >= m_file_length) {
        if (m_current_offset == m_file_length) return kEnd;
        changeStateError(kErrorFileTruncated);
    }
    readOn();
    if (wait && m_state == reading) waitForAnswer(lock);
    if (m_state == reading) return readFromCache(buffer, length);
    STREAM_LOG(Error, m_error, "read the state is error.");
    return failed(m_state == error ? m_error : kErrorFileInvalid);
}

// Asks for as much as may be under way, from the next object when the current one is finished.
void CObjColRead::readOn() {
    if (m_state != reading || m_getObjCallBackFlag) return;
    if (!m_is_writing && readOffset() >= m_file_length) return;
    bool isFinished = !m_obj || (m_concurrent_count == 0 && readOffset() >= objectEnd());
    if (isFinished && !nextObject()) return;
    concurrentlyRead();
}

void CObjColRead::handleStrip(uint32_t offset, uint32_t length, bool isEnd, bool isRebuilt) {
    isEnd = isEnd || offset + length == m_info.objectSize;
    if (m_is_writing) return handleGrowingStrip(length, isEnd, isRebuilt);
    if (!m_isAskedGrowing) return handleClosedStrip(length);
    // The collection was completed meanwhile; the strip may have grown as well.
    backoffRead();
    readOn();
}

// The writer asks for an object ahead. Its data nodes may not know the blocks before their first
// bytes come; then it is connected again.
void CObjColRead::handleFailedStrip() {
    const bool isYetToCome =
        m_isAskedGrowing && m_read_bytes % m_info.objectSize == 0 && !isInFullObject(m_read_bytes);
    if (!isYetToCome || getZOSLastError() != kErrorBlockMissing) return changeStateError();
    freeCurrentObject();
    pauseReading(kNoObjectPauseMs);
}

void CObjColRead::handleClosedStrip(uint32_t length) {
    const bool isWhole = length == stripSize();
    length = static_cast<uint32_t>(std::min<uint64_t>(length, m_file_length - m_read_bytes));
    if (!isWhole && m_read_bytes + length != m_file_length) {
        STREAM_LOG(Warn, kErrorFileTruncated, "m_read_bytes(%lu)!=file_length(%lu)",
                   m_read_bytes + length, m_file_length);
        backoffRead();
        return changeStateError(kErrorFileTruncated);
    }
    putStrip(length, true);
    readOn();
}

void CObjColRead::handleGrowingStrip(uint32_t length, bool isEnd, bool isRebuilt) {
    const bool isWhole = length == stripSize();
    if (!isWhole && (!isEnd || isRebuilt)) {
        // What is behind it may still come, unless a node lost it: then no end will be told here.
        m_needsLength = isEnd || ++m_shortStrips % kShortStripsToAsk == 0;
        pauseReading(kShortStripPauseMs);
        return backoffRead();
    }
    // Rebuilt data may reach further than the writer did.
    const bool isConfirmed = !isRebuilt || isInFullObject(m_read_bytes);
    putStrip(length, isConfirmed);
    if (isEnd && isRebuilt) m_needsLength = true;
    bool isObjectFinished = m_read_bytes % m_info.objectSize == 0;
    if (isEnd && !isRebuilt && !isObjectFinished) {
        STREAM_LOG(Info, 0, "file unclosed, read file end, len = %u, m_read_bytes:%lu", length,
                   m_read_bytes);
        return fileHasEnded(m_read_bytes);
    }
    readOn();
}

// The collection has its final length.
void CObjColRead::fileHasEnded(uint64_t length) {
    m_is_writing = false;
    m_file_length = length;
    m_read_cache.setClosed(length);
    m_read_bytes = std::min(m_read_bytes, length);
    if (m_obj && objectEnd() > length)
        m_obj->setSize(static_cast<int64_t>(length) - m_obj->getLocatedObject().fileOffset);
}

void CObjColRead::refreshLength(Lock& lock) {
    m_needsLength = false;
    const uint64_t before = m_file_length;
    const bool isTold = askLength(lock);
    if (m_state != reading || !m_is_writing) return;
    if (!isTold) {
        changeStateError();
    } else if (m_file_length == before) {
        pauseReading(kSameLengthPauseMs);
        waitForPause(lock);
    }
}

// How far a growing collection is, and whether its writer has closed it. By the metadata server,
// while the lock is left; false when it doesn't tell.
bool CObjColRead::askLength(Lock& lock) {
    lock.unlock();
    ObjectCollectionStat status;
    const bool isTold =
        m_mds_client->getObjectCollectionInfo(m_info.ObjectCollectionId, status) == 0;
    lock.lock();
    if (!isTold || !m_is_writing) return isTold;
    if (status.isWriting == 0)
        fileHasEnded(status.length);
    else
        m_file_length = std::max(m_file_length, status.length);
    // What is still short in a full object has been lost, and is rebuilt.
    if (m_is_writing && m_obj && isInFullObject(m_obj->getLocatedObject().fileOffset))
        m_obj->setClosed();
    return true;
}

bool CObjColRead::stat(ObjectCollectionStat& stat) {
    {
        std::lock_guard lock(m_mutex);
        stat.mode = static_cast<uint8_t>(m_info.mode);
        if (stat.query == ObjectCollectionStat::kOnlyLength) {
            stat.isWriting = m_is_writing;
            stat.length = m_file_length;
            return true;
        }
    }
    if (m_mds_client->getObjectCollectionInfo(m_info.ObjectCollectionId, stat) < 0)
        return failed(kErrorNetwork) == 0;
    if (stat.isWriting != 0) {
        uint64_t written = 0;
        if (getLastObjectWriteLength(written) == 0) stat.length = written;
        return true;
    }
    std::lock_guard lock(m_mutex);
    if (m_is_writing) fileHasEnded(stat.length);
    return true;
}

// As far as the data nodes have it.
int CObjColRead::getLastObjectWriteLength(uint64_t& length) {
    LocatedObject last;
    if (m_mds_client->getObjectCollectionLastObjectInfo(m_info.bucketId, m_info.ObjectCollectionId,
                                                        last) != 0)
        return -1;
    const int64_t written = m_obj_mgr->getWrittenLength(last);
    if (written < 0) return -1;
    length = static_cast<uint64_t>(written);
    return 0;
}

// The one that holds the next strip. False while it isn't there.
bool CObjColRead::nextObject() {
    freeCurrentObject();
    m_requestTime = CTime::getCurrentMicroSecond();
    // Does nothing when it has been asked for ahead.
    if (m_obj_mgr->allocObject(static_cast<int64_t>(objectStart(readOffset()))) == -1) {
        changeStateError();
        return false;
    }
    ObjectPtr object;
    int result = m_obj_mgr->getObject(
        object, [this](ObjectPtr next, int outcome) { getObjectCallback(next, outcome); });
    if (result == CObjectManager::allocUnknown)
        m_getObjCallBackFlag = true;
    else
        takeObject(object, result);
    return m_obj != nullptr;
}

void CObjColRead::getObjectCallback(ObjectPtr object, int result) {
    Lock lock(m_mutex);
    const Sender sender{*this, lock};
    m_getObjCallBackFlag = false;
    ++m_answers;
    if (m_state == reading) {
        takeObject(object, result);
        if (m_obj) concurrentlyRead();
    } else if (object) {
        m_obj_mgr->putObject(object);
    }
    m_changed.notify_all();
}

void CObjColRead::takeObject(ObjectPtr object, int result) {
    if (result == CObjectManager::allocSuccess) return switchObject(std::move(object));
    if (result != CObjectManager::allocNoObject) return changeStateError();
    updateFileWhenSwitch();
    if (m_is_writing)
        pauseReading(kNoObjectPauseMs);
    else if (m_read_bytes != m_file_length)
        changeStateError(kErrorFileTruncated);
}

void CObjColRead::switchObject(ObjectPtr object) {
    updateFileWhenSwitch();
    if (objectStart(readOffset()) != static_cast<uint64_t>(object->getLocatedObject().fileOffset)) {
        m_obj_mgr->putObject(object);
        return changeStateError(kErrorMetadata);
    }
    startObject(std::move(object));
    if (isTimeCostLogged())
        STREAM_LOG(Error, 0, "TimeCost[ObjectSwitch]:fileId=%lu, total=%lu",
                   m_info.ObjectCollectionId, CTime::getCurrentMicroSecond() - m_requestTime);
}

// The answer about the object also told how far the collection is.
void CObjColRead::updateFileWhenSwitch() {
    if (!m_is_writing) return;
    if (m_obj_mgr->fileClosed())
        fileHasEnded(m_obj_mgr->fileLength());
    else
        m_file_length = std::max<uint64_t>(m_file_length, m_obj_mgr->fileLength());
}

// An object that was located while the collection grew may have been completed since. What is short
// in it from now on has been lost, and is rebuilt.
void CObjColRead::completeObject() {
    const LocatedObject& located = m_obj->getLocatedObject();
    if (located.objectStatus == 1) return;
    const auto left = static_cast<int64_t>(m_file_length) - located.fileOffset;
    m_obj->setSize(std::min(located.objectSize, left));
    m_obj->setClosed();
}

// Asks for the next object when four fifths of the current one have been read.
void CObjColRead::beforeStrip() {
    m_isAskedGrowing = m_is_writing;
    if (!m_is_writing) completeObject();
    const uint64_t offset = readOffset(), size = m_info.objectSize;
    const auto current = static_cast<uint64_t>(m_obj->getLocatedObject().objectSize);
    if (!m_is_writing && (current < size || objectStart(offset) + size >= m_file_length)) return;
    if (offset % size * 5 >= current * 4)
        m_obj_mgr->allocObject(static_cast<int64_t>(objectStart(offset) + size));
}

}  // namespace Norvale::ZELK
