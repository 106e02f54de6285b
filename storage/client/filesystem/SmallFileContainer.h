#pragma once

#include "storage/client/include/ZelkTypes.h"
#include "storage/client/objectsystem/ObjectCollection.h"

namespace Norvale::ZELK {

constexpr uint64_t kMaxSmallFile = 104857600;

// An open object collection that holds many small files, one behind the other, each from a strip's
// start on. Used by one small file at a time, or idle in the container manager.
class CSmallFileContainer {
  public:
    // `limit` is the size of the container's one object; writing only.
    CSmallFileContainer(FileMode mode, CObjectCollection collection, uint64_t limit = 0);

    FileMode getMode() const { return m_mode; }
    uint64_t getId() const { return m_id; }
    uint64_t getOffset() const { return m_current_offset; }  // where the next file begins
    uint64_t getRoom() const { return m_limit_length - std::min(m_limit_length, m_current_offset); }
    bool isWriteFull() const;  // has no room for one more file of any size

    CObjectCollection& collection() { return m_collection; }
    const CObjectCollection& collection() const { return m_collection; }

    // Checks that the bytes of a file can be reached, and goes to its beginning if it has any.
    bool openFile(uint64_t offset, uint64_t length);
    // Stores a file of `length` bytes and fills up its last strip. On a failure the container
    // can't be used any more.
    bool closeFile(uint64_t length);

  private:
    bool giveUp(const char* text);

    const FileMode m_mode;
    CObjectCollection m_collection;
    const uint64_t m_id;
    uint64_t m_current_offset;
    const uint64_t m_limit_length;
};

}  // namespace Norvale::ZELK
