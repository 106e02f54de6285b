#include "storage/client/session/ZelkError.h"
#include "storage/client/streams/ObjColRead.h"
#include "storage/client/streams/StreamLog.h"

// Moving the reader: first everything under way comes back, then the new position is checked, then
// the object that holds it is fetched.
namespace Norvale::ZELK {

bool CObjColRead::seek(int64_t offset, ObjectCollectionLocation location) {
    Lock lock(m_mutex);
    m_changed.wait(lock, [this] { return m_state != seeking; });
    if (m_state == closed || m_state == closing) {
        STREAM_LOG(Warn, kErrorFileInvalid, "seek the state is closed");
        return failed(kErrorFileInvalid) == 0;
    }
    const State before = m_state;
    bool isHere =
        location == ObjectCollectionCurrent
            ? offset == 0
            : location == ObjectCollectionBegin && offset == static_cast<int64_t>(m_current_offset);
    if (isHere && before != error) return true;

    m_state = seeking;
    m_changed.wait(lock, [this] { return isQuiet(); });
    uint64_t target = 0;
    if (!findTarget(lock, offset, location, target) ||
        (location != ObjectCollectionEnd && !isTargetValid(lock, target))) {
        STREAM_LOG(Warn, getZOSLastError(), "offset is inValid, offset=%ld", offset);
        m_state = before;
        m_changed.notify_all();
        return false;
    }
    bool isInside =
        m_obj && before != error &&
        objectStart(target) == static_cast<uint64_t>(m_obj->getLocatedObject().fileOffset);
    if (!isInside) {
        freeCurrentObject();
        dropNextObject(lock);
    }
    reposition(target);
    m_needsLength = false;
    m_pauseUntil = {};
    m_state = reading;
    m_changed.notify_all();
    bool isAtEnd = !m_is_writing && readOffset() >= m_file_length;
    if (!m_obj && !isAtEnd) nextObject();
    return m_state != error || failed(m_error) == 0;
}

// False with the last error. Data nodes know how far a growing collection is, but not where a
// closed one ends: the parity of its last strip may reach further. So whether it has been closed is
// asked after them.
bool CObjColRead::findTarget(Lock& lock, int64_t offset, ObjectCollectionLocation location,
                             uint64_t& target) {
    int64_t base = location == ObjectCollectionCurrent ? static_cast<int64_t>(m_current_offset) : 0;
    if (location == ObjectCollectionEnd) {
        if (offset > 0) return failed(kErrorOffsetInvalid) == 0;
        uint64_t end = m_file_length;
        if (m_is_writing) {
            lock.unlock();
            const bool isKnown = getLastObjectWriteLength(end) == 0;
            lock.lock();
            if (!askLength(lock) && !isKnown) return false;
            if (!m_is_writing || !isKnown) end = m_file_length;
        }
        base = static_cast<int64_t>(end);
    }
    if (__builtin_add_overflow(base, offset, &offset) || offset < 0)
        return failed(kErrorOffsetInvalid) == 0;
    target = static_cast<uint64_t>(offset);
    return true;
}

bool CObjColRead::isTargetValid(Lock& lock, uint64_t target) {
    if (m_is_writing && target > 0 && !isInFullObject(target - 1)) {
        lock.unlock();
        bool isThere = false;
        const int result = m_obj_mgr->checkOffsetValidity(target, isThere);
        lock.lock();
        if (result != 0) return false;
        askLength(lock);
        if (m_is_writing) return isThere || failed(kErrorOffsetInvalid) == 0;
    }
    return target <= m_file_length || failed(kErrorOffsetInvalid) == 0;
}

// The object that was asked for ahead belongs to the old position.
void CObjColRead::dropNextObject(Lock& lock) {
    if (!m_obj_mgr->hasAllocatedNextObject()) return;
    ObjectPtr object;
    int result = m_obj_mgr->getObject(
        object, [this](ObjectPtr next, int outcome) { getObjectCallback(next, outcome); });
    if (object) m_obj_mgr->putObject(object);
    if (result != CObjectManager::allocUnknown) return;
    m_getObjCallBackFlag = true;
    m_changed.wait(lock, [this] { return isQuiet(); });
}

}  // namespace Norvale::ZELK
