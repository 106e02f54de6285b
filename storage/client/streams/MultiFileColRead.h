#pragma once

#include "storage/client/streams/ObjColReadBase.h"

namespace Norvale::ZELK {

// Reads a container of small files, which is a single object. Its users seek to the end of a file,
// then into it, and read as many bytes as it has. While the container is written, nothing is read
// behind the files that are known: what a writer failed to store there is written anew.
class CMultiFileColRead final : public CObjColReadBase {
  public:
    explicit CMultiFileColRead(Setup setup)  // log lines spell it so
        : CObjColReadBase(std::move(setup), "MutiFileColRead") {
        m_growing_end = 0;
    }
    ~CMultiFileColRead() override { close(); }

    // The first failure after a seek is tried again.
    int read_and_try(char* buffer, uint32_t length, bool wait) override;
    bool seek(int64_t offset, ObjectCollectionLocation location) override;  // from the beginning
    bool stat(ObjectCollectionStat&) override { return failed(kErrorUnsupported) == 0; }

  private:
    int read(char* buffer, uint32_t length, bool wait);
    bool getObject(Lock& lock);
    bool reopen(Lock& lock);
    void getObjectCallback(ObjectPtr object, int result);
    void handleStrip(uint32_t offset, uint32_t length, bool isEnd, bool isRebuilt) override;

    bool m_hasRetried = false;
    int m_shortStrips = 0;      // since the last whole one
    uint32_t m_toGiveBack = 0;  // strips under way that follow one that will be read again
};

}  // namespace Norvale::ZELK
