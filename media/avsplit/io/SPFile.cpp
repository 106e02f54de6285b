#include "media/avsplit/io/SPFile.h"

namespace Norvale::Avsplit {

using Infra::CLfsFile;

bool CSPFile::OpenFile(const char* name, OPEN_MODE mode) {
    if (!name) return false;
    CloseFile();
    m_szFileName = name;
    switch (mode) {
        case READ_ONLY:
            return m_cFile.open(name, CLfsFile::modeRead);
        case WRITE_ONLY:
            return m_cFile.open(name, CLfsFile::modeWrite);
        case READ_WRITE:
            return m_cFile.open(name, CLfsFile::modeReadWrite);
        case READ_WRITE_SUPER:
            return m_cFile.open(name, CLfsFile::modeReadWrite | CLfsFile::modeCreate);
        case WRITE_SUPER:
            return m_cFile.open(name, CLfsFile::modeWrite | CLfsFile::modeCreate);
    }
    return false;
}

bool CSPFile::CloseFile() {
    m_szFileName.clear();
    if (!m_cFile.isOpen()) return false;
    m_cFile.close();
    return true;
}

long CSPFile::WriteFile(const char* data, long length) {
    return IsOpen() ? m_cFile.write(data, length) : 0;
}

long CSPFile::ReadFile(void* buffer, long length) {
    return IsOpen() ? m_cFile.read(buffer, length) : 0;
}

long CSPFile::GetSize() {
    return IsOpen() ? static_cast<long>(m_cFile.getLength()) : 0;
}

bool CSPFile::SetPos(long position, MOVE_MODE from) {
    if (!IsOpen()) return false;
    switch (from) {
        case SP_FILE_BEGIN:
            m_cFile.seek(position, CLfsFile::begin);
            break;
        case SP_FILE_CURRENT:
            m_cFile.seek(position, CLfsFile::current);
            break;
        case SP_FILE_END:
            m_cFile.seek(position, CLfsFile::end);
            break;
    }
    return true;
}

}  // namespace Norvale::Avsplit
