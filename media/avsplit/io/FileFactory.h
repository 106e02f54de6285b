#pragma once

#include "media/avsplit/io/FileManipulate.h"

namespace Norvale::Avsplit {

// What callers hold when a file cannot be opened: every operation fails.
class CNullFileManip : public IFileManipulate {
  public:
    bool OpenFile(const char*, OPEN_MODE) override { return false; }
    bool CloseFile() override { return false; }
    bool IsOpen() override { return false; }
    long WriteFile(const char*, long) override { return 0; }
    long ReadFile(void*, long) override { return 0; }
    long GetSize() override { return 1; }  // progress is counted in parts of it
    bool SetPos(long, MOVE_MODE) override { return false; }
    const char* GetFileName() override { return ""; }
};

class CFileFactory {
  public:
    // Opens a local path, or for reading a file of the storage cluster:
    // "zelk://user:password@address:port/bucket/file". Never empty.
    static IFileManipPtr createFileManipObj(const char* name, OPEN_MODE mode);
};

}  // namespace Norvale::Avsplit
