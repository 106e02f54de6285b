#pragma once

#include <memory>

#include "storage/client/streams/ObjColBase.h"

namespace Norvale::ZELK {

// A handle of an open object collection. Copies share it; the last one closes it. Operations of
// an empty or closed handle fail with kErrorFileInvalid.
class CObjectCollection {
  public:
    CObjectCollection() = default;
    explicit CObjectCollection(std::shared_ptr<CObjColBase> stream) : m_stream(std::move(stream)) {}

    bool isValid() const { return m_stream && m_stream->isValid(); }
    bool hasFailed() const { return m_stream && m_stream->hasFailed(); }
    bool isConnected() const { return m_stream && m_stream->isConnected(); }

    bool stat(ObjectCollectionStat& stat) { return isOpen() && m_stream->stat(stat); }
    int64_t getLength() const { return isOpen() ? m_stream->getLength() : 0; }
    int64_t tell() const { return isOpen() ? m_stream->tell() : 0; }
    uint64_t getOffset() const { return isOpen() ? m_stream->getOffset() : 0; }
    uint64_t getId() const { return isOpen() ? m_stream->getId() : 0; }

    bool seek(int64_t offset, ObjectCollectionLocation location) {
        return isUsable() && m_stream->seek(offset, location);
    }
    // The bytes that are there, 0 when they are on their way, -2 at the end, -1.
    int read(char* buffer, uint32_t length) {
        return isUsable() ? m_stream->read_and_try(buffer, length, false) : -1;
    }
    int sync_read(char* buffer, uint32_t length) {
        return isUsable() ? m_stream->sync_read(buffer, length) : -1;
    }
    int write(const char* buffer, uint32_t length) {
        return isUsable() ? m_stream->write(buffer, length) : -1;
    }
    bool sync() { return isUsable() && m_stream->sync(); }
    bool close() { return isOpen() && m_stream->close(); }

    bool setDataAttr(const char* key, uint16_t keyLength, const char* value, uint16_t valueLength) {
        return isUsable() && m_stream->setDataAttr(key, keyLength, value, valueLength);
    }
    bool getDataAttr(const char* key, uint16_t keyLength, char* value, uint16_t valueLength) {
        return isUsable() && m_stream->getDataAttr(key, keyLength, value, valueLength);
    }
    bool getAttribute(ObjectCollectionAttr& attribute) const {
        if (!isUsable()) return false;
        attribute = m_stream->getAttribute();
        return true;
    }
    bool getOption(ZOSOption option, void* value, uint32_t length) const {
        return isUsable() && m_stream->getOption(option, value, length);
    }
    bool setOption(ZOSOption option, const void* value, uint32_t length) {
        return isUsable() && m_stream->setOption(option, value, length);
    }

    // The listener gets this very handle, which must stay where it is.
    bool setListener(IObjectCollectionListener* listener) {
        if (m_stream) m_stream->setListener(listener, this);
        return m_stream != nullptr;
    }
    ObjectCollectionState getObjColState() const {
        return m_stream ? m_stream->getObjColState() : ObjectCollectionBroken;
    }

  private:
    bool isOpen() const { return m_stream || refuse(); }
    bool isUsable() const { return isValid() || refuse(); }
    static bool refuse();  // sets the last error

    std::shared_ptr<CObjColBase> m_stream;
};

}  // namespace Norvale::ZELK
