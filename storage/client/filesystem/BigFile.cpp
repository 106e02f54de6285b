#include "storage/client/filesystem/BigFile.h"

#include "platform/infra/Time.h"
#include "storage/client/ClassLog.h"
#include "storage/client/pools/TimeCost.h"
#include "storage/client/session/ZelkError.h"

#define FILE_LOG(level, code, text, ...) \
    CLASS_LOG(level, code, "CBigFile::", text __VA_OPT__(, ) __VA_ARGS__)

namespace Norvale::ZELK {

using Infra::CTime;

CBigFile::~CBigFile() {
    if (isValid()) close();
    m_collection.setListener(nullptr);
}

bool CBigFile::isValid() const {
    return m_catalog && !m_info.bucketName.empty() && !m_info.fileName.empty() &&
           m_collection.isValid();
}

bool CBigFile::setListener(IFileListener* listener, CFile* file) {
    m_listener.set(listener, file);
    return m_collection.setListener(this);
}

int CBigFile::write(const char* buffer, uint32_t length) {
    int taken = m_collection.write(buffer, length);
    if (taken > 0) m_putLength += taken;
    return m_syncWrite && taken >= 0 && !flush() ? -1 : taken;
}

int CBigFile::read(char* buffer, uint32_t length) {
    return m_syncWrite ? m_collection.sync_read(buffer, length) : m_collection.read(buffer, length);
}

bool CBigFile::seek(int64_t offset, FileLocation location) {
    if (location <= FileLocationEnd)
        return m_collection.seek(offset, static_cast<ObjectCollectionLocation>(location));
    setZOSError(kErrorUnsupported);
    return false;
}

bool CBigFile::stat(FileStat& stat) {
    ObjectCollectionStat collection;
    if (!m_collection.stat(collection)) return false;
    stat = {.mode = static_cast<uint8_t>(m_mode),
            .isWriting = collection.isWriting,
            .dataNum = m_dataNum,
            .parityNum = m_parityNum,
            .createTime = collection.createTime,
            .modifyTime = collection.modifyTime,
            .length = collection.length};
    return true;
}

bool CBigFile::close() {
    if (m_mode == FileModeWrite && m_info.fileName.empty()) {  // closed through another handle
        setZOSError(kErrorFileInvalid);
        return false;
    }
    const uint64_t start = CTime::getCurrentMicroSecond();
    const bool isStored = m_collection.close();
    const int storeError = isStored ? 0 : getZOSLastError();
    const uint64_t length = m_collection.getLength(), stored = CTime::getCurrentMicroSecond();
    const char *bucket = m_info.bucketName.c_str(), *name = m_info.fileName.c_str();
    if (!isStored)
        FILE_LOG(Error, storeError, "failed to close objCollection,bucketname=%s, filename=%s.",
                 bucket, name);
    bool isKnown = true;
    if (m_mode == FileModeWrite) {
        isKnown = m_catalog->closeFile(bucket, name, m_info.bucketId, m_info.fileId, length, true);
        if (!isKnown)
            FILE_LOG(Error, getZOSLastError(),
                     "failed to close catalog file, bucketname=%sfilename=%s, putlen=%lu,"
                     "filelength=%lu.",
                     bucket, name, m_putLength, length);
    }
    const uint64_t end = CTime::getCurrentMicroSecond();
    if (isTimeCostLogged())
        FILE_LOG(Error, 0,
                 "TimeCost[BigFileClose]:bucketName=%s,fileName=%s,fileId=%lu,SYNC=%lu,CS=%lu,"
                 "Total=%lu",
                 bucket, name, m_info.fileId, stored - start, end - stored, end - start);
    FILE_LOG(Info, 0, "bucketName=%s,fileName=%s,fileId=%lu, putlen=%lu, filelength=%lu.", bucket,
             name, m_info.fileId, m_putLength, length);
    if (!isStored) setZOSError(storeError);
    return isStored && isKnown;
}

}  // namespace Norvale::ZELK
