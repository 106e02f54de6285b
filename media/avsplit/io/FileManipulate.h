#pragma once

#include <memory>

namespace Norvale::Avsplit {

enum OPEN_MODE {
    READ_ONLY = 0,
    WRITE_ONLY = 1,
    READ_WRITE = 2,
    READ_WRITE_SUPER = 3,  // creates the file
    WRITE_SUPER = 4,       // creates the file
};

enum MOVE_MODE {
    SP_FILE_BEGIN = 0,
    SP_FILE_CURRENT = 1,
    SP_FILE_END = 2,
};

// Access to one file, wherever it lies. One thread at a time uses an accessor; whoever reads
// beside another thread opens a second one by GetFileName.
class IFileManipulate {
  public:
    virtual ~IFileManipulate() = default;
    virtual bool OpenFile(const char* name, OPEN_MODE mode) = 0;
    virtual bool CloseFile() = 0;
    virtual bool IsOpen() = 0;
    virtual long WriteFile(const char* data, long length) = 0;
    // The bytes read; fewer than asked for only at the end of the file or on failure.
    virtual long ReadFile(void* buffer, long length) = 0;
    virtual long GetSize() = 0;
    virtual bool SetPos(long position, MOVE_MODE from) = 0;
    virtual const char* GetFileName() = 0;
};

using IFileManipPtr = std::shared_ptr<IFileManipulate>;

}  // namespace Norvale::Avsplit
