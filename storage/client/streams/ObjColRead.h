#pragma once

#include "storage/client/streams/ObjColReadBase.h"

namespace Norvale::ZELK {

// Reads a big file's collection from object to object. One that is still being written is followed
// as it grows.
class CObjColRead final : public CObjColReadBase {
  public:
    explicit CObjColRead(Setup setup) : CObjColReadBase(std::move(setup), "ObjColRead") {}
    ~CObjColRead() override { close(); }

    void setLocatedObjects(const LocatedObjects& objects) override;

    // The bytes that are there: 0 when they are on their way, kEnd at the end. With `wait` it gives
    // them time for one answer. The first failure of a stream is tried again.
    int read_and_try(char* buffer, uint32_t length, bool wait) override;
    // Clears the state `error`. A refused seek leaves the stream where it was.
    bool seek(int64_t offset, ObjectCollectionLocation location) override;
    bool stat(ObjectCollectionStat& stat) override;

  private:
    int read(char* buffer, uint32_t length, bool wait);
    void readOn();
    void refreshLength(Lock& lock);
    bool askLength(Lock& lock);

    void handleStrip(uint32_t offset, uint32_t length, bool isEnd, bool isRebuilt) override;
    void handleFailedStrip() override;
    void handleClosedStrip(uint32_t length);
    void handleGrowingStrip(uint32_t length, bool isEnd, bool isRebuilt);
    void fileHasEnded(uint64_t length);
    // While the collection grows. The last object that is counted may still be filled, as the next
    // one is asked for ahead, or have been closed before it was full.
    bool isInFullObject(uint64_t offset) const {
        return objectStart(offset) + m_info.objectSize < m_file_length;
    }

    bool nextObject();
    void completeObject();
    void beforeStrip() override;
    void getObjectCallback(ObjectPtr object, int result);
    void takeObject(ObjectPtr object, int result);
    void switchObject(ObjectPtr object);
    void updateFileWhenSwitch();

    bool findTarget(Lock& lock, int64_t offset, ObjectCollectionLocation location,
                    uint64_t& target);
    bool isTargetValid(Lock& lock, uint64_t target);
    void dropNextObject(Lock& lock);
    int getLastObjectWriteLength(uint64_t& length);

    bool m_isAskedGrowing = false;  // the strip under way, of which there is only one then
    bool m_needsLength = false;     // before the next strip, of a growing collection
    int m_shortStrips = 0;          // of a growing collection
    bool m_hasRetried = false;
};

}  // namespace Norvale::ZELK
