#pragma once

#include "storage/client/filesystem/FileInternal.h"
#include "storage/client/filesystem/SmallFileContainerMgr.h"

namespace Norvale::ZELK {

// A file of up to 100 MiB: a range of bytes in a container that it has to itself while it is open.
class CSmallFile final : public CFileInternal {
  public:
    // The container has been opened at the file, which begins at the offset in `origin.info`.
    CSmallFile(Origin origin, ContainerPtr container, std::shared_ptr<CSmallFileContainerMgr> mgr);
    ~CSmallFile() override;

    bool isValid() const override { return m_container && m_catalog; }
    bool setListener(IFileListener* listener, CFile* file) override;
    int write(const char* buffer, uint32_t length) override;
    int read(char* buffer, uint32_t length) override;  // -2 at the end
    bool seek(int64_t offset, FileLocation location) override;
    bool close() override;
    bool flush() override;
    bool stat(FileStat& stat) override;
    int64_t tell() override;

    std::string to_string() const;

  private:
    int refuse(int code, const char* text) const;
    bool place(uint64_t position);  // of the reader
    bool setCollectionOption(ZOSOption option, const void* value, uint32_t length) override;
    bool getCollectionOption(ZOSOption option, void* value, uint32_t length) override;

    ContainerPtr m_container;  // null once the file is closed
    std::shared_ptr<CSmallFileContainerMgr> m_containerMgr;
    uint64_t m_length;        // writing: so far
    uint64_t m_position = 0;  // of the reader
    bool m_isPlaced;          // the container stands there, and knows the length
};

}  // namespace Norvale::ZELK
