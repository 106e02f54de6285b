#include "storage/client/filesystem/SmallFileContainer.h"

#include <algorithm>
#include <vector>

#include "storage/client/ClassLog.h"
#include "storage/client/session/ZelkError.h"

#define CONTAINER_LOG(level, code, text, ...) \
    CLASS_LOG(level, code, "CSmallFileContainer::", text __VA_OPT__(, ) __VA_ARGS__)

namespace Norvale::ZELK {

CSmallFileContainer::CSmallFileContainer(FileMode mode, CObjectCollection collection,
                                         uint64_t limit)
    : m_mode(mode),
      m_collection(std::move(collection)),
      m_id(m_collection.getId()),
      m_current_offset(m_collection.getOffset()),
      m_limit_length(limit) {}

bool CSmallFileContainer::isWriteFull() const {
    return m_mode == FileModeWrite && m_limit_length <= m_current_offset + kMaxSmallFile;
}

bool CSmallFileContainer::openFile(uint64_t offset, uint64_t length) {
    if (length == 0) return true;  // there may be no object yet
    if (m_collection.seek(static_cast<int64_t>(offset + length), ObjectCollectionBegin) &&
        m_collection.seek(static_cast<int64_t>(offset), ObjectCollectionBegin))
        return true;
    CONTAINER_LOG(Warn, getZOSLastError(),
                  "open seek error, maybe container expire, need close then reopen it.");
    return false;
}

bool CSmallFileContainer::closeFile(uint64_t length) {
    if (m_mode == FileModeRead) {
        if (m_collection.hasFailed()) m_collection.close();  // it would fail the next file too
        return true;
    }
    m_current_offset += length;
    if (!m_collection.sync()) return giveUp("write add_len sync error");
    ObjectCollectionAttr attribute;
    if (!m_collection.getAttribute(attribute)) return giveUp("getAttribute error");
    const uint64_t strip = uint64_t{attribute.dataNum} * attribute.pieceSize;
    const uint64_t rest = m_current_offset % strip;
    if (rest == 0) return true;
    const std::vector<char> padding(strip - rest);
    const auto size = static_cast<uint32_t>(padding.size());
    if (m_collection.write(padding.data(), size) != static_cast<int>(size))
        return giveUp("write add_len error");
    if (!m_collection.sync()) return giveUp("sync error");
    m_current_offset += size;
    return true;
}

bool CSmallFileContainer::giveUp(const char* text) {
    const int code = getZOSLastError();
    CONTAINER_LOG(Error, code, "%s %lu", text, m_id);
    if (m_collection.close()) setZOSError(code);  // else it told why it had failed
    return false;
}

}  // namespace Norvale::ZELK
