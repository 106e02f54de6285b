#include <algorithm>

#include "platform/infra/Time.h"
#include "storage/client/pools/TimeCost.h"
#include "storage/client/session/ZelkError.h"
#include "storage/client/streams/ObjColWrite.h"
#include "storage/client/streams/StreamLog.h"
#include "storage/protocol/runtime/Assert.h"

// How strips get from the cache to the objects. All of it runs under the stream's lock, after
// everything that may let it go on: new data, an acknowledgement, a new object.
namespace Norvale::ZELK {

using Infra::CTime;

namespace {

// The next object is asked for when less than this share of the current one is left.
constexpr float kLeftToAllocate = 0.2f;

uint32_t bytesOf(const std::vector<DataPiece*>& strip) {
    uint32_t sum = 0;
    for (const DataPiece* piece : strip) sum += piece->len;
    return sum;
}

}  // namespace

void CObjColWrite::writeInside() {
    switch (m_state) {
        case writing:
            writeStrips();
            break;
        case syncing:
            if (writeStrips() == kNothingLeft && m_ack_strip == 0) {
                m_state = writing;
                m_changed.notify_all();
            }
            break;
        case closing:
            writeLeft();
            break;
        default:
            break;
    }
    if (m_state == error) handleError();
}

CObjColWrite::Progress CObjColWrite::writeStrips() {
    uint32_t left = 0;
    Progress progress = queryObjLeftSpace(left);
    if (progress == kFailed) return kFailed;
    uint32_t count = std::min(left / stripSize(), m_concurrent_limit - m_ack_strip);
    for (; count > 0; --count) {
        std::vector<DataPiece*> strip;
        if (!m_cache.getStrip(strip)) {
            progress = kNothingLeft;
            break;
        }
        if (!appendObject(strip)) return kFailed;
    }
    allocObjectIfSatisfy();
    return progress;
}

// The last strip, which may be short, once all others are acknowledged.
void CObjColWrite::writeLeft() {
    if (m_ack_strip > 0) return;
    uint32_t left = 0;
    Progress progress = queryObjLeftSpace(left);
    if (progress == kFailed || (progress == kGoesOn && left == 0)) return;
    if (progress == kGoesOn) {
        m_cache.setEOF();
        std::vector<DataPiece*> strip;
        if (m_cache.getStrip(strip)) {
            appendObject(strip);
            return;
        }
    }
    m_isTailWritten = true;
    m_changed.notify_all();
}

bool CObjColWrite::appendObject(const std::vector<DataPiece*>& strip) {
    sendAllDataAttr();
    const uint32_t length = bytesOf(strip);
    if (m_obj->append(strip) != 0) {
        changeStateError();
        return false;
    }
    ++m_ack_strip;
    m_bytesInObject += length;
    m_sentLength += length;
    return true;
}

// The room in the current object. A full one is replaced when everything in it is acknowledged;
// until the next one is there, `left` is 0.
CObjColWrite::Progress CObjColWrite::queryObjLeftSpace(uint32_t& left) {
    auto room = [this] { return m_obj ? m_info.objectSize - m_bytesInObject : 0; };
    left = room();
    if (left > 0 || m_ack_strip > 0) return kGoesOn;
    if (m_cache.empty()) return kNothingLeft;
    if (m_getObjCallBackFlag) return kGoesOn;
    if (m_obj && m_info.type == SmallFileContainer) {
        changeStateError(kErrorSmallFileLimited);
        return kFailed;
    }
    if (!getObject()) return kFailed;
    left = room();
    return kGoesOn;
}

int CObjColWrite::allocObject() {
    int64_t offset = m_obj ? m_obj->getLocatedObject().fileOffset + m_info.objectSize : 0;
    return m_obj_mgr->allocObject(offset);
}

// A container never grows beyond one object.
void CObjColWrite::allocObjectIfSatisfy() {
    if (m_info.type == SmallFileContainer || !m_obj) return;
    float left = static_cast<float>(m_info.objectSize - m_bytesInObject);
    if (left / static_cast<float>(m_info.objectSize) < kLeftToAllocate && allocObject() == -1)
        changeStateError();
}

// False when the stream has turned to `error`.
bool CObjColWrite::getObject() {
    m_requestTime = CTime::getCurrentMicroSecond();
    ObjectPtr object;
    int result = m_obj_mgr->getObject(
        object, [this](ObjectPtr next, int outcome) { getObjectCallback(next, outcome); });
    if (result == CObjectManager::allocSuccess) {
        switchObject(object);
    } else if (result == CObjectManager::allocUnknown) {
        m_getObjCallBackFlag = true;
    } else {
        changeStateError(result == CObjectManager::allocNoObject ? kErrorMetadata : 0);
    }
    return m_state != error;
}

void CObjColWrite::getObjectCallback(ObjectPtr object, int result) {
    std::lock_guard lock(m_mutex);
    m_getObjCallBackFlag = false;
    if (result != CObjectManager::allocSuccess)
        changeStateError(result == CObjectManager::allocNoObject ? kErrorMetadata : 0);
    else if (m_state == error)
        m_obj_mgr->putObject(object);
    else
        switchObject(object);
    writeInside();
}

void CObjColWrite::switchObject(ObjectPtr object) {
    STREAM_LOG(Info, 0, "switch object.");
    const LocatedObject& located = object->getLocatedObject();
    const int lastObjectId = m_obj ? m_obj->getLocatedObject().objectId : 0;
    freeCurrentObject();
    if (located.objectSize < 0 || located.objectSize > m_info.objectSize ||
        located.objectSize % stripSize() != 0 ||
        located.fileOffset + located.objectSize != static_cast<int64_t>(m_file_length)) {
        STREAM_LOG(Error, kErrorMetadata, "object at %ld with %ld bytes does not continue %lu",
                   located.fileOffset, located.objectSize, m_file_length);
        m_obj_mgr->putObject(object);
        return changeStateError(kErrorMetadata);
    }
    m_obj = std::move(object);
    m_bytesInObject = static_cast<uint32_t>(located.objectSize);
    m_obj->start(
        [this](uint32_t, int length, bool, bool, const CObject::BadBlocks*) { IOCallback(length); },
        [this](ObjectCollectionState state) { objcStateChangedProc(state); }, m_info.type);
    if (isTimeCostLogged())
        STREAM_LOG(Error, 0, "TimeCost[ObjectSwitch]:fileId=%lu,ObjectId=%d, total=%lu",
                   m_info.ObjectCollectionId, lastObjectId,
                   CTime::getCurrentMicroSecond() - m_requestTime);
}

// A strip has been stored, or -1: the object has failed.
void CObjColWrite::IOCallback(int length) {
    std::lock_guard lock(m_mutex);
    ZELK_ASSERT(m_ack_strip > 0);
    --m_ack_strip;
    if (length < 0) {
        changeStateError();
    } else {
        m_file_length += length;
        m_cache.consume(length);
    }
    writeInside();
}

void CObjColWrite::handleError() {
    if (m_ack_strip == 0) freeCurrentObject();
    m_changed.notify_all();
}

}  // namespace Norvale::ZELK
