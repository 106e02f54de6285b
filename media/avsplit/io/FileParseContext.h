#pragma once

#include <cstdint>
#include <memory>

#include "media/avsplit/io/FileManipulate.h"

namespace Norvale::Avsplit {

// A walk through a file, in steps of any size: what lies around the last step is held in memory, so
// that walks may read a few bytes at a time and frames may be read beside them. Belongs to one
// thread at a time. Without an accessor nothing can be read.
class CFileParseContext {
  public:
    // `window`: the bytes read at once at least; 0 for single reads here and there.
    explicit CFileParseContext(IFileManipPtr file = {}, int window = 64 << 10);

    // The bytes read, by which the position moves on; fewer than asked for at the end of the file.
    long ReadBuffer(void* to, long size);
    // The next four bytes as they stand; zeros for what lies behind the end.
    int32_t ReadInt32();
    bool OffSetFilePos(int64_t delta) { return SetAbPos(m_nCurFilePos + delta); }
    bool SetAbPos(int64_t position);
    int64_t Position() const { return m_nCurFilePos; }

    // As ReadBuffer, but the position stays.
    long ReadAt(int64_t position, void* to, long size);

    int64_t FileSize() const { return m_fileSize; }
    // Whether the file has these bytes, to ask before room is taken for them.
    bool Holds(int64_t position, int64_t size) const {
        return position >= 0 && size >= 0 && position <= m_fileSize &&
               size <= m_fileSize - position;
    }

  private:
    long ReadFromFile(int64_t position, void* to, long size);

    IFileManipPtr m_pFile;
    int64_t m_fileSize = 0;
    int64_t m_nCurFilePos = 0;

    std::unique_ptr<uint8_t[]> m_window;
    int m_windowSize;
    int64_t m_windowPos = 0;
    long m_windowFill = 0;
};

}  // namespace Norvale::Avsplit
