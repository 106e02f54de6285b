#include "storage/client/filesystem/SmallFile.h"

#include <algorithm>
#include <utility>

#include "platform/infra/Time.h"
#include "storage/client/ClassLog.h"
#include "storage/client/pools/TimeCost.h"
#include "storage/client/session/ZelkError.h"

#define FILE_LOG(level, code, text, ...) \
    CLASS_LOG(level, code, "CSmallFile::", text __VA_OPT__(, ) __VA_ARGS__)

namespace Norvale::ZELK {

using Infra::CTime;

namespace {

constexpr int kEnd = -2;

}  // namespace

CSmallFile::CSmallFile(Origin origin, ContainerPtr container,
                       std::shared_ptr<CSmallFileContainerMgr> mgr)
    : CFileInternal(std::move(origin)),
      m_container(std::move(container)),
      m_containerMgr(std::move(mgr)),
      m_length(m_mode == FileModeRead ? m_info.fileLength : 0),
      m_isPlaced(m_length > 0) {}

CSmallFile::~CSmallFile() {
    if (isValid()) close();
}

int CSmallFile::refuse(int code, const char* text) const {
    FILE_LOG(Error, code, "%s", text);
    setZOSError(code);
    return -1;
}

int CSmallFile::write(const char* buffer, uint32_t length) {
    if (!isValid()) return refuse(kErrorFileInvalid, "Invalid small file");
    if (m_mode != FileModeWrite) return refuse(kErrorMode, "write mode is error.");
    if (length == 0) return 0;
    if (!buffer) return refuse(kErrorParameter, "write param error, buf = NULL");
    if (m_length + length > std::min(kMaxSmallFile, m_container->getRoom()))
        return refuse(kErrorSmallFileLimited, "small file can not write more than 100MB");
    int taken = m_container->collection().write(buffer, length);
    if (taken > 0) m_length += taken;
    return m_syncWrite && taken >= 0 && !flush() ? -1 : taken;
}

int CSmallFile::read(char* buffer, uint32_t length) {
    if (!isValid()) return refuse(kErrorFileInvalid, "Invalid small file");
    if (m_mode != FileModeRead) return refuse(kErrorMode, "read mode is error.");
    if (length == 0) return 0;
    if (!buffer) return refuse(kErrorParameter, "read param error, buf = NULL");
    if (m_position >= m_length) return kEnd;
    if (!m_isPlaced && !place(m_position)) return -1;  // it has grown since it was opened
    length = static_cast<uint32_t>(std::min<uint64_t>(length, m_length - m_position));
    CObjectCollection& collection = m_container->collection();
    int taken =
        m_syncWrite ? collection.sync_read(buffer, length) : collection.read(buffer, length);
    if (taken > 0) m_position += taken;
    return taken;
}

bool CSmallFile::seek(int64_t offset, FileLocation location) {
    if (!isValid()) return refuse(kErrorFileInvalid, "Invalid small file") == 0;
    if (location > FileLocationEnd) return refuse(kErrorUnsupported, "seek where error") == 0;
    const uint64_t bases[] = {0, m_position, m_length};
    int64_t target;
    if (__builtin_add_overflow(static_cast<int64_t>(bases[location]), offset, &target) ||
        target < 0 || target > static_cast<int64_t>(m_length)) {
        FILE_LOG(Error, kErrorFileRange,
                 "small seek out of offset(%ld) where(%d) current(%lu), length(%lu)", offset,
                 location, m_position, m_length);
        setZOSError(kErrorFileRange);
        return false;
    }
    if (target == static_cast<int64_t>(m_position)) return true;
    return place(static_cast<uint64_t>(target));
}

bool CSmallFile::place(uint64_t position) {
    if (!m_isPlaced && !m_container->openFile(m_info.offset, m_length)) return false;
    if (!m_container->collection().seek(static_cast<int64_t>(m_info.offset + position),
                                        ObjectCollectionBegin))
        return false;
    m_position = position;
    m_isPlaced = true;
    return true;
}

int64_t CSmallFile::tell() {
    if (!isValid()) return refuse(kErrorFileInvalid, "Invalid small file");
    return static_cast<int64_t>(m_mode == FileModeWrite ? m_length : m_position);
}

bool CSmallFile::flush() {
    return isValid() ? m_container->collection().sync()
                     : refuse(kErrorFileInvalid, "Invalid small file") == 0;
}

bool CSmallFile::stat(FileStat& stat) {
    if (!isValid()) return refuse(kErrorFileInvalid, "Invalid small file") == 0;
    FileInfoCatalog now;
    if (!m_catalog->getFileInfo(m_info.bucketName.c_str(), m_info.fileName.c_str(), now)) {
        FILE_LOG(Error, getZOSLastError(), "failed to stat catalog file, bucketname=%sfilename=%s.",
                 m_info.bucketName.c_str(), m_info.fileName.c_str());
        return false;
    }
    stat = {.mode = static_cast<uint8_t>(m_mode),
            .isWriting = !now.fileClosed,
            .dataNum = m_dataNum,
            .parityNum = m_parityNum,
            .createTime = now.createTime,
            .modifyTime = now.modifyTime,
            .length = now.fileLength};
    if (m_mode == FileModeRead && std::exchange(m_length, now.fileLength) != now.fileLength)
        m_isPlaced = false;
    return true;
}

bool CSmallFile::setListener(IFileListener* listener, CFile* file) {
    m_listener.set(listener, file);
    if (!isValid()) return refuse(kErrorFileInvalid, "Invalid small file") == 0;
    return m_container->collection().setListener(this);
}

bool CSmallFile::setCollectionOption(ZOSOption option, const void* value, uint32_t length) {
    if (!isValid()) return refuse(kErrorFileInvalid, "Invalid small file") == 0;
    return m_container->collection().setOption(option, value, length);
}

bool CSmallFile::getCollectionOption(ZOSOption option, void* value, uint32_t length) {
    if (!isValid()) return refuse(kErrorFileInvalid, "Invalid small file") == 0;
    return m_container->collection().getOption(option, value, length);
}

bool CSmallFile::close() {
    if (!isValid()) return refuse(kErrorFileInvalid, "Invalid small file") == 0;
    const char *bucket = m_info.bucketName.c_str(), *name = m_info.fileName.c_str();
    const uint64_t start = CTime::getCurrentMicroSecond();
    const bool isStored = m_container->closeFile(m_length);
    const int storeError = isStored ? 0 : getZOSLastError();
    const uint64_t stored = CTime::getCurrentMicroSecond();
    m_container->collection().setListener(nullptr);
    bool isKnown = true;
    if (m_mode == FileModeWrite) {
        isKnown = m_catalog->closeFile(bucket, name, m_info.bucketId, m_info.fileId,
                                       isStored ? m_length : 0, false);
        if (!isKnown)
            FILE_LOG(Error, getZOSLastError(),
                     "failed to close catalog file, bucketname=%sfilename=%s", bucket, name);
    }
    const uint64_t end = CTime::getCurrentMicroSecond();
    if (isTimeCostLogged())
        FILE_LOG(Error, 0,
                 "TimeCost[SmallFileClose]:bucketName=%s,fileName=%s,fileId=%lu,SYNC=%lu,CS=%lu,"
                 "total=%lu",
                 bucket, name, m_info.fileId, stored - start, end - stored, end - start);
    FILE_LOG(Info, 0, "close %s", to_string().c_str());
    const int knowError = isKnown ? 0 : getZOSLastError();
    if (m_mode == FileModeWrite)
        m_containerMgr->addWriteContainer(m_info.bucketName, m_dataNum, m_parityNum,
                                          std::move(m_container));
    else
        m_containerMgr->addReadContainer(m_info.bucketName, std::move(m_container));
    m_containerMgr.reset();
    m_catalog.reset();
    if (!isStored || !isKnown) setZOSError(isStored ? knowError : storeError);
    return isStored && isKnown;
}

std::string CSmallFile::to_string() const {
    return "mode:" + std::to_string(m_mode) + "bucket:" + m_info.bucketName +
           " name:" + m_info.fileName + " bucket id:" + std::to_string(m_info.bucketId) +
           " collection id:" + std::to_string(m_info.fileId) +
           " offset:" + std::to_string(m_info.offset) + " length:" + std::to_string(m_length);
}

}  // namespace Norvale::ZELK
