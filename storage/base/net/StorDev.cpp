#include "storage/base/net/StorDev.h"

#include <sys/stat.h>

#include <cerrno>
#include <cstring>

#include "storage/base/net/Log.h"

namespace Norvale::NetFramework {

CDefaultStorDev::~CDefaultStorDev() {
    if (m_stream) fclose(m_stream);
}

int CDefaultStorDev::Open(const char* path, const char* mode) {
    m_path = path;
    m_stream = fopen(path, mode);
    if (!m_stream) {
        NET_STATIC_ERROR("open file failed! %s", strerror(errno));
        return -1;
    }
    setvbuf(m_stream, nullptr, _IONBF, 0);  // so that a full disk is seen by the write it hits
    return 0;
}

// A stream must be positioned between reading and writing.
void CDefaultStorDev::turn(Direction direction) {
    if (m_direction != none && m_direction != direction) fseeko(m_stream, 0, SEEK_CUR);
    m_direction = direction;
}

int CDefaultStorDev::Write(const void* data, unsigned length) {
    turn(writing);
    const size_t written = fwrite(data, 1, length, m_stream);
    return written == 0 && ferror(m_stream) ? -1 : static_cast<int>(written);
}

int CDefaultStorDev::Read(void* buffer, unsigned length) {
    turn(reading);
    const size_t got = fread(buffer, 1, length, m_stream);
    return got == 0 && ferror(m_stream) ? -1 : static_cast<int>(got);
}

int CDefaultStorDev::Seek(long offset, int origin) {
    if (origin != 0 && origin != 1) return -1;
    m_direction = none;
    clearerr(m_stream);
    return fseeko(m_stream, offset, origin == 0 ? SEEK_SET : SEEK_CUR);
}

int CDefaultStorDev::Stat(NFile_Info* info) {
    struct stat status;
    if (stat(m_path.c_str(), &status) != 0) {
        NET_STATIC_ERROR("get fstat failed! %s", strerror(errno));
        return -1;
    }
    info->changeTime = static_cast<uint64_t>(status.st_ctime);
    info->accessTime = static_cast<uint64_t>(status.st_atime);
    info->modificationTime = static_cast<uint64_t>(status.st_mtime);
    info->size = static_cast<uint64_t>(status.st_size);
    info->attributes = 0;
    snprintf(info->name, sizeof info->name, "%s", m_path.c_str());
    return 0;
}

}  // namespace Norvale::NetFramework
