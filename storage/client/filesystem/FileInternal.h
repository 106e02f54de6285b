#pragma once

#include <memory>

#include "storage/client/StateListener.h"
#include "storage/client/catalog/CatalogClient.h"
#include "storage/client/include/ZelkTypes.h"
#include "storage/client/metadata/ObjectRecords.h"

namespace Norvale::ZELK {

// An open file: what big and small ones share. Used by one caller at a time; shared by the CFile
// handles that refer to it.
class CFileInternal : public IObjectCollectionListener {
  public:
    // What the file system gives every file.
    struct Origin {
        std::shared_ptr<CCatalogClient> catalog;
        FileInfoCatalog info;
        FileMode mode = FileModeRead;
        uint8_t dataNum = 0;
        uint8_t parityNum = 0;
        bool syncWrite = false;
    };

    virtual bool isValid() const = 0;
    virtual bool setListener(IFileListener* listener, CFile* file) = 0;
    virtual bool setOption(ZELKOption option, const void* value, uint32_t length);
    virtual bool getOption(ZELKOption option, void* value, uint32_t length);
    virtual int write(const char* buffer, uint32_t length) = 0;
    virtual int read(char* buffer, uint32_t length) = 0;
    virtual bool seek(int64_t offset, FileLocation location) = 0;
    virtual bool close() = 0;
    virtual bool flush() = 0;
    virtual bool stat(FileStat& stat) = 0;
    virtual int64_t tell() = 0;

    void setFileInfo(const FileInfoCatalog& info) { m_info = info; }
    const FileInfoCatalog& getFileInfo() const { return m_info; }

  protected:
    explicit CFileInternal(Origin origin);

    // Those of the collection behind the file.
    virtual bool setCollectionOption(ZOSOption option, const void* value, uint32_t length) = 0;
    virtual bool getCollectionOption(ZOSOption option, void* value, uint32_t length) = 0;

    void onObjectCollectionStateChanged(CObjectCollection* collection,
                                        ObjectCollectionState state) override;

    std::shared_ptr<CCatalogClient> m_catalog;
    FileInfoCatalog m_info;
    const FileMode m_mode;
    const uint8_t m_dataNum;
    const uint8_t m_parityNum;
    bool m_syncWrite;  // every write waits until it is stored
    StateListener<IFileListener, CFile, FileState> m_listener;
};

}  // namespace Norvale::ZELK
