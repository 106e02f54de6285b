#include "media/avsplit/io/FileParseContext.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace Norvale::Avsplit {

CFileParseContext::CFileParseContext(IFileManipPtr file, int window)
    : m_pFile(std::move(file)), m_windowSize(window) {
    if (m_pFile && m_pFile->IsOpen()) m_fileSize = m_pFile->GetSize();
}

long CFileParseContext::ReadFromFile(int64_t position, void* to, long size) {
    if (!m_pFile || !m_pFile->SetPos(position, SP_FILE_BEGIN)) return 0;
    return std::max(0L, m_pFile->ReadFile(to, size));
}

long CFileParseContext::ReadAt(int64_t position, void* to, long size) {
    if (position < 0 || position >= m_fileSize || size <= 0) return 0;
    size = std::min<long>(size, m_fileSize - position);
    auto* out = static_cast<uint8_t*>(to);
    long done = 0;
    auto takeFromWindow = [&] {
        int64_t from = position + done - m_windowPos;
        if (from < 0 || from >= m_windowFill) return;
        long part = std::min<long>(size - done, m_windowFill - from);
        std::memcpy(out + done, m_window.get() + from, static_cast<size_t>(part));
        done += part;
    };
    takeFromWindow();
    if (done == size) return done;
    if (size - done >= m_windowSize)
        return done + ReadFromFile(position + done, out + done, size - done);

    if (!m_window)
        m_window = std::make_unique_for_overwrite<uint8_t[]>(static_cast<size_t>(m_windowSize));
    m_windowPos = position + done;
    m_windowFill = ReadFromFile(m_windowPos, m_window.get(),
                                std::min<long>(m_windowSize, m_fileSize - m_windowPos));
    takeFromWindow();
    return done;
}

long CFileParseContext::ReadBuffer(void* to, long size) {
    long got = ReadAt(m_nCurFilePos, to, size);
    m_nCurFilePos += got;
    return got;
}

int32_t CFileParseContext::ReadInt32() {
    int32_t value = 0;
    ReadBuffer(&value, sizeof value);
    return value;
}

bool CFileParseContext::SetAbPos(int64_t position) {
    if (!m_pFile || position < 0) return false;
    m_nCurFilePos = position;
    return true;
}

}  // namespace Norvale::Avsplit
