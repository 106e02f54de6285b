#include "storage/client/filesystem/FileInternal.h"
#include "storage/client/include/ZelkFileSystem.h"
#include "storage/client/session/ZelkError.h"

namespace Norvale::ZELK {

CFile::CFile(std::shared_ptr<CFileInternal> file) : m_internal(std::move(file)) {}

bool CFile::isValid() const {
    return m_internal && m_internal->isValid();
}

bool CFile::isUsable() const {
    if (isValid()) return true;
    setZOSError(kErrorFileInvalid);
    return false;
}

bool CFile::getFileName(char* buffer, uint32_t length) const {
    if (!m_internal) {
        setZOSError(kErrorFileInvalid);
        return false;
    }
    const FileInfoCatalog& info = m_internal->getFileInfo();
    const std::string name = info.bucketName + "/" + info.fileName;
    if (!buffer || info.bucketName.empty() || info.fileName.empty() || length <= name.size())
        return false;
    name.copy(buffer, name.size());
    buffer[name.size()] = 0;
    return true;
}

bool CFile::setListener(IFileListener* listener) {
    return m_internal && m_internal->setListener(listener, this);
}

int CFile::write(const char* buffer, uint32_t length) {
    return isUsable() ? m_internal->write(buffer, length) : -1;
}

int CFile::read(char* buffer, uint32_t length) {
    return isUsable() ? m_internal->read(buffer, length) : -1;
}

bool CFile::seek(int64_t offset, FileLocation location) {
    return isUsable() && m_internal->seek(offset, location);
}

int64_t CFile::tell() const {
    if (m_internal) return m_internal->tell();
    setZOSError(kErrorFileInvalid);
    return 0;
}

bool CFile::stat(FileStat& stat) {
    if (m_internal) return m_internal->stat(stat);
    setZOSError(kErrorFileInvalid);
    return false;
}

bool CFile::setOption(ZELKOption option, const void* value, uint32_t length) {
    return isUsable() && m_internal->setOption(option, value, length);
}

bool CFile::getOption(ZELKOption option, void* value, uint32_t length) {
    return isUsable() && m_internal->getOption(option, value, length);
}

bool CFile::close() {
    if (!m_internal) {
        setZOSError(kErrorFileInvalid);
        return false;
    }
    const bool isClosed = m_internal->close();
    m_internal->setFileInfo({});
    m_internal.reset();
    return isClosed;
}

}  // namespace Norvale::ZELK
