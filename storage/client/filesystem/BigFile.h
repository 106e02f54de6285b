#pragma once

#include "storage/client/filesystem/FileInternal.h"
#include "storage/client/objectsystem/ObjectCollection.h"

namespace Norvale::ZELK {

// A file with an object collection of its own.
class CBigFile final : public CFileInternal {
  public:
    CBigFile(Origin origin, CObjectCollection collection)
        : CFileInternal(std::move(origin)), m_collection(std::move(collection)) {}
    ~CBigFile() override;

    bool isValid() const override;
    bool setListener(IFileListener* listener, CFile* file) override;
    int write(const char* buffer, uint32_t length) override;
    int read(char* buffer, uint32_t length) override;
    bool seek(int64_t offset, FileLocation location) override;
    bool close() override;  // also tells the catalog how long the file has become
    bool flush() override { return m_collection.sync(); }
    bool stat(FileStat& stat) override;
    int64_t tell() override { return m_collection.tell(); }

  private:
    bool setCollectionOption(ZOSOption option, const void* value, uint32_t length) override {
        return m_collection.setOption(option, value, length);
    }
    bool getCollectionOption(ZOSOption option, void* value, uint32_t length) override {
        return m_collection.getOption(option, value, length);
    }

    CObjectCollection m_collection;
    uint64_t m_putLength = 0;
};

}  // namespace Norvale::ZELK
