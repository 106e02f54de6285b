#include "storage/client/streams/ObjColReadBase.h"

#include <algorithm>
#include <utility>

#include "platform/infra/Time.h"
#include "storage/client/session/ZelkError.h"
#include "storage/client/streams/StreamLog.h"

namespace Norvale::ZELK {

namespace {

constexpr uint64_t kSyncReadMs = 15000;
constexpr uint64_t kSmallCache = 8 << 20;

}  // namespace

CObjColReadBase::CObjColReadBase(Setup setup, const char* logName)
    : CObjColBase(std::move(setup), logName),
      m_read_cache(m_info.pieceSize, m_info.dataNum, slots()) {
    m_current_offset = 0;
    CObjColReadBase::setCacheSize(slots());
}

// Small strips have room for as many as may be under way, also in a cache of fewer bytes.
void CObjColReadBase::setCacheSize(uint32_t slots) {
    const uint64_t strip = uint64_t{m_info.pieceSize} * m_info.dataNum;
    const uint64_t strips = std::min<uint64_t>(m_concurrent_limit, kSmallCache / strip);
    const uint64_t wanted = std::max<uint64_t>(strips, m_read_cache.maxStrips()) * m_info.dataNum;
    m_read_cache.setSize(std::max(slots, static_cast<uint32_t>(wanted)));
}

void CObjColReadBase::setLocatedObjects(const LocatedObjects& objects) {
    std::lock_guard lock(m_mutex);
    m_file_length = objects.fileLength;
    m_is_writing = objects.underConstruction == 1;
    if (m_is_writing) m_concurrent_limit = 1;  // a short answer may be followed by more
    m_obj_mgr->setLocatedObjects(objects);
}

bool CObjColReadBase::isValid() const {
    std::lock_guard lock(m_mutex);
    return m_state != closed;
}

int64_t CObjColReadBase::tell() const {
    std::lock_guard lock(m_mutex);
    if (m_state != closed) return static_cast<int64_t>(m_current_offset);
    STREAM_LOG(Error, kErrorFileInvalid, "tell the state is closed or error");
    return failed(kErrorFileInvalid);
}

int CObjColReadBase::sync_read(char* buffer, uint32_t length) {
    const uint64_t start = Infra::CTime::getCurrentMilliSecond();
    uint32_t done = 0;
    while (done < length) {
        int result = read_and_try(buffer + done, length - done, true);
        if (result < 0) return done > 0 ? static_cast<int>(done) : result;
        done += result;
        if (done < length && Infra::CTime::getCurrentMilliSecond() - start > kSyncReadMs) {
            std::lock_guard lock(m_mutex);
            STREAM_LOG(Warn, 0, "read timeout");
            break;
        }
    }
    return static_cast<int>(done);
}

bool CObjColReadBase::close() {
    Lock lock(m_mutex);
    m_changed.wait(lock, [this] { return m_state != closing && m_state != seeking; });
    if (m_state == closed) return true;
    m_state = closing;
    m_changed.notify_all();
    m_changed.wait(lock, [this] { return isQuiet(); });
    freeCurrentObject();
    m_state = closed;
    m_changed.notify_all();
    forget();
    STREAM_LOG(Info, 0, "m_mode %d successfully closed.", m_info.mode);
    return true;
}

int CObjColReadBase::readFromCache(char* buffer, uint32_t length) {
    if (m_syn_bytes > 0) m_syn_bytes -= m_read_cache.getData(nullptr, m_syn_bytes);
    const uint32_t taken = m_syn_bytes > 0 ? 0 : m_read_cache.getData(buffer, length);
    m_current_offset += taken;
    m_in_order += taken;
    m_ahead_end = m_current_offset + length + m_in_order;
    return static_cast<int>(taken);
}

void CObjColReadBase::waitForPause(Lock& lock) {
    if (m_pauseUntil <= Clock::now()) return;  // mostly
    m_changed.wait_until(lock, m_pauseUntil, [this] { return m_state != reading; });
}

void CObjColReadBase::waitForAnswer(Lock& lock) {
    const unsigned before = m_answers;
    sendRequests(lock);
    lock.lock();
    m_changed.wait(lock, [&] { return m_answers != before || isQuiet(); });
}

uint64_t CObjColReadBase::objectEnd() const {
    const LocatedObject& object = m_obj->getLocatedObject();
    return static_cast<uint64_t>(object.fileOffset + object.objectSize);
}

void CObjColReadBase::startObject(ObjectPtr object) {
    m_obj = std::move(object);
    m_obj->start(
        [this](uint32_t offset, int length, bool isEnd, bool isRebuilt,
               const CObject::BadBlocks* bad) {
            IOCallback(offset, length, isEnd, isRebuilt, bad);
        },
        [this](ObjectCollectionState state) { objcStateChangedProc(state); }, m_info.type);
}

void CObjColReadBase::concurrentlyRead() {
    if (!m_obj) return;
    // Several requests that leave together cost little more than one.
    const uint32_t limit = std::min(m_concurrent_limit, m_read_cache.maxStrips());
    const uint32_t free = std::min(limit - m_concurrent_count, m_read_cache.freeStrips());
    if (m_concurrent_count > 0 && free < (limit + 3) / 4) return;

    // What grows is read strip by strip, and may need the next one to confirm the last.
    const uint64_t end = std::min(objectEnd(), m_is_writing ? m_growing_end : m_ahead_end);
    while (m_state == reading && m_concurrent_count < limit && readOffset() < end) {
        std::vector<DataPiece*> strip;
        if (!m_read_cache.getStrip(strip)) return;
        beforeStrip();
        const auto offset = static_cast<uint32_t>(readOffset() % m_info.objectSize);
        if (m_obj->read(offset, strip) == 0) {
            ++m_concurrent_count;
            m_asked = m_obj;
        } else {
            // With others under way the cache takes this for the answer to the oldest. That does no
            // harm: in the state `error` all of them are given back.
            handleFailedStrip();
            return backoffRead();
        }
    }
}

void CObjColReadBase::sendRequests(Lock& lock) {
    const ObjectPtr object = std::exchange(m_asked, nullptr);
    lock.unlock();
    if (object) object->flush();
}

void CObjColReadBase::IOCallback(uint32_t offset, int length, bool isEnd, bool isRebuilt,
                                 const CObject::BadBlocks* badBlocks) {
    if (badBlocks)
        for (const auto& [kind, block] : *badBlocks) m_mds_client->reportBadBlock(kind, block);
    Lock lock(m_mutex);
    const Sender sender{*this, lock};
    --m_concurrent_count;
    ++m_answers;
    if (m_state == reading && length < 0) handleFailedStrip();
    if (m_state == reading && length >= 0)
        handleStrip(offset, static_cast<uint32_t>(length), isEnd, isRebuilt);
    else
        backoffRead();
    m_changed.notify_all();
}

void CObjColReadBase::putStrip(uint32_t length, bool isConfirmed) {
    m_read_cache.putStrip(length, isConfirmed);
    m_read_bytes += length;
}

void CObjColReadBase::reposition(uint64_t target) {
    const uint64_t aligned = target - target % stripSize();
    m_read_bytes = m_read_cache.setOffset(aligned, false);
    const uint64_t start = objectStart(target);
    if (m_read_bytes < start || m_read_bytes > start + m_info.objectSize)
        m_read_bytes = m_read_cache.setOffset(aligned, true);
    if (m_read_bytes <= target) m_in_order = 0;  // nothing is there to go on with
    m_ahead_end = target + 1;
    m_current_offset = target;
    m_syn_bytes = static_cast<uint32_t>(target - aligned);
}

}  // namespace Norvale::ZELK
