#include <algorithm>

#include "storage/client/catalog/CatalogClient.h"
#include "storage/client/catalog/CatalogLog.h"
#include "storage/client/session/ZelkError.h"
#include "storage/messages/Fc2csCloseFileMessage.h"
#include "storage/messages/Fc2csCreateFileMessage.h"
#include "storage/messages/Fc2csDeleteFileMessage.h"
#include "storage/messages/Fc2csGetFileInfoMessage.h"
#include "storage/messages/Fc2csOpenFileMessage.h"
#include "storage/messages/Fc2csRenameFileMessage.h"
#include "storage/messages/Fc2csUpdateFileMessage.h"

namespace Norvale::ZELK {

namespace {

enum FileType : uint8_t { kBigFile = 0, kSmallFile = 1 };

constexpr CallTexts::Level kWarn = CallTexts::kWarn;

std::string names(const char* bucketName, const char* fileName) {
    return "bucket name is " + std::string(bucketName) + ", file name is " + fileName;
}

template <class Request>
TSmartObjectPtr<Request> fileRequest(uint32_t sequence, const char* bucketName,
                                     const char* fileName) {
    TSmartObjectPtr request(new Request(sequence));
    request->setBucketName(bucketName);
    request->setFileName(fileName);
    return request;
}

std::string pathOf(const char* bucketName, const char* fileName) {
    return std::string(bucketName) + "/" + fileName;
}

}  // namespace

// Once a name is free or another file's, a closing that goes out again would cut off the new file's
// end. So none of that name does while the service is asked for this, and none later if it agreed.
PacketPtr CCatalogClient::holdClosing(const char* bucketName, const char* fileName) {
    std::lock_guard lock(m_retryMutex);
    auto found = m_closings.find(pathOf(bucketName, fileName));
    if (found == m_closings.end()) return nullptr;
    found->second->setRepeatable(false);
    return found->second;
}

bool CCatalogClient::settleName(const PacketPtr& closing, bool isChanged) {
    if (closing && isChanged) forgetClosing(closing);
    if (closing && !isChanged) closing->setRepeatable(true);
    return isChanged;
}

void CCatalogClient::forgetClosing(const PacketPtr& closing) {
    std::lock_guard lock(m_retryMutex);
    std::erase_if(m_closings, [&](const auto& each) { return each.second == closing; });
}

ServerSession::Resending CCatalogClient::whenToResend(const PacketPtr& request) const {
    const bool isKnown =
        std::ranges::any_of(m_closings, [&](const auto& each) { return each.second == request; });
    if (!isKnown) return kNever;
    return request->isRepeatable() ? kNow : kLater;
}

bool CCatalogClient::createBigFile(const char* bucketName, const char* fileName, uint64_t bucketId,
                                   uint64_t fileId) {
    return createFile(bucketName, fileName, bucketId, fileId, 0, true);
}

bool CCatalogClient::createSmallFile(const char* bucketName, const char* fileName,
                                     uint64_t bucketId, uint64_t containerId, uint64_t offset) {
    return createFile(bucketName, fileName, bucketId, containerId, offset, false);
}

bool CCatalogClient::createFile(const char* bucketName, const char* fileName, uint64_t bucketId,
                                uint64_t fileId, uint64_t offset, bool isBigFile) {
    auto request = fileRequest<CFc2csCreateFileMessage>(getSequence(), bucketName, fileName);
    request->setBucketId(bucketId);
    request->setFileId(fileId);
    request->setOffset(offset);
    request->setFileType(isBigFile ? kBigFile : kSmallFile);
    std::string line = isBigFile ? "create big file " : "create small file ";
    const PacketPtr closing = holdClosing(bucketName, fileName);
    auto answer = ask<CResFc2csCreateFileMessage>(
        request, {.noAnswer = line + "not get response, " + names(bucketName, fileName),
                  .error = line + "error"});
    auto isThere = [&] {
        FileInfoCatalog existing;
        return openFile(bucketName, fileName, existing) && existing.fileId == fileId &&
               existing.offset == offset;
    };
    if (!settleName(closing, isDone(answer, isThere))) return false;
    CATALOG_LOG(Debug, 0, "%sok, off %lu bucket name:%s id:%lu, file name:%s id:%lu", line.c_str(),
                offset, bucketName, bucketId, fileName, fileId);
    return true;
}

bool CCatalogClient::openFile(const char* bucketName, const char* fileName, FileInfoCatalog& file) {
    auto request = fileRequest<CFc2csOpenFileMessage>(getSequence(), bucketName, fileName);
    auto answer =
        ask<CResFc2csOpenFileMessage>(request, {.noAnswer = "opening file dose not get response",
                                                .error = "open file error",
                                                .noAnswerLevel = kWarn,
                                                .errorLevel = kWarn});
    if (!answer) return false;
    file.bucketName = bucketName;
    file.fileName = fileName;
    file.bucketId = answer->getBucketId();
    file.fileId = answer->getFileId();
    file.offset = answer->getOffset();
    file.fileLength = answer->getFileLength();
    file.isBigFile = answer->getFileType() == kBigFile;
    file.fileClosed = answer->isFileClosed();
    CATALOG_LOG(Info, 0, "open file ok off %lu len %lu bucket name:%s id:%lu, file name:%s id:%lu",
                file.offset, file.fileLength, bucketName, file.bucketId, fileName, file.fileId);
    return true;
}

bool CCatalogClient::isMissing(const char* bucketName, const char* fileName) {
    FileInfoCatalog existing;
    return !openFile(bucketName, fileName, existing) && getZOSLastError() == kErrorFileMissing;
}

bool CCatalogClient::getFileInfo(const char* bucketName, const char* fileName,
                                 FileInfoCatalog& file) {
    auto request = fileRequest<CFc2csGetFileInfoMessage>(getSequence(), bucketName, fileName);
    auto answer = ask<CResFc2csGetFileInfoMessage>(
        request, {.noAnswer = "getting file info does not get response",
                  .error = "get file info error",
                  .noAnswerLevel = kWarn,
                  .errorLevel = kWarn});
    if (!answer) return false;
    file.bucketName = bucketName;
    file.fileName = fileName;
    file.offset = answer->getOffset();
    file.fileLength = answer->getFileLength();
    file.createTime = answer->getCreateTime();
    file.modifyTime = answer->getModifyTime();
    file.fileClosed = answer->isFileClosed();
    CATALOG_LOG(Info, 0, "get file info from catalog server ok, %s",
                names(bucketName, fileName).c_str());
    return true;
}

bool CCatalogClient::rename(const char* bucketName, const char* oldFileName,
                            const char* newFileName) {
    TSmartObjectPtr request(new CFc2csRenameFileMessage(getSequence()));
    request->setBucketName(bucketName);
    request->setOldFileName(oldFileName);
    request->setNewFileName(newFileName);
    const PacketPtr closing = holdClosing(bucketName, oldFileName);
    const PacketPtr former = holdClosing(bucketName, newFileName);
    auto answer =
        ask<CResFc2csRenameFileMessage>(request, {.noAnswer = "renaming file dose not get response",
                                                  .error = "rename file error",
                                                  .noAnswerLevel = kWarn,
                                                  .errorLevel = kWarn});
    auto isRenamed = [&] {
        FileInfoCatalog existing;
        return openFile(bucketName, newFileName, existing) && isMissing(bucketName, oldFileName);
    };
    const bool isChanged = isDone(answer, isRenamed);
    settleName(former, isChanged || !answer.isDelivered);  // it may have happened all the same
    if (!settleName(closing, isChanged)) return false;
    CATALOG_LOG(Info, 0,
                "rename file ok, bucket_name is %s, old_file_name is %s, new file name is %s",
                bucketName, oldFileName, newFileName);
    return true;
}

bool CCatalogClient::removeFile(const char* bucketName, const char* fileName) {
    auto request = fileRequest<CFc2csDeleteFileMessage>(getSequence(), bucketName, fileName);
    const PacketPtr closing = holdClosing(bucketName, fileName);
    auto answer = ask<CResFc2csDeleteFileMessage>(request, {.noAnswer = "do not get response",
                                                            .error = "remove file error",
                                                            .noAnswerLevel = kWarn,
                                                            .errorLevel = kWarn});
    auto isRemoved = [&] { return isMissing(bucketName, fileName); };
    if (!settleName(closing, isDone(answer, isRemoved))) return false;
    CATALOG_LOG(Info, 0, "remove file ok, %s", names(bucketName, fileName).c_str());
    return true;
}

bool CCatalogClient::closeFile(const char* bucketName, const char* fileName, uint64_t bucketId,
                               uint64_t fileId, uint64_t fileLength, bool isBigFile) {
    auto request = fileRequest<CFc2csCloseFileMessage>(getSequence(), bucketName, fileName);
    request->setBucketId(bucketId);
    request->setFileId(fileId);
    request->setFileLength(fileLength);
    request->setFileType(isBigFile ? kBigFile : kSmallFile);
    {
        std::lock_guard lock(m_retryMutex);
        m_closings[pathOf(bucketName, fileName)] = request;
    }
    auto answer = ask<CResFc2csCloseFileMessage>(
        request, {.noAnswer = "close file error, " + names(bucketName, fileName),
                  .error = "close file error"});
    if (answer.isDelivered || !putRequest(request)) forgetClosing(request);
    auto isClosed = [&] {
        FileInfoCatalog existing;
        return openFile(bucketName, fileName, existing) && existing.fileId == fileId &&
               existing.fileClosed && existing.fileLength == fileLength;
    };
    if (!isDone(answer, isClosed)) return false;
    CATALOG_LOG(Debug, 0,
                "close file ok, bucket name:%s id:%lu, file name:%s id:%lu size:%lu type:%d",
                bucketName, bucketId, fileName, fileId, fileLength, isBigFile);
    return true;
}

// The service gets the flag in the place of a file's type.
bool CCatalogClient::updateAndCloseBigFile(const char* bucketName, const char* fileName,
                                           uint64_t bucketId, uint64_t fileId, uint64_t fileLength,
                                           bool flag, uint32_t modifyTime) {
    auto request = fileRequest<CFc2csUpdateFileMessage>(getSequence(), bucketName, fileName);
    request->setBucketId(bucketId);
    request->setFileId(fileId);
    request->setFileLength(fileLength);
    request->setFileType(flag);
    request->setModifyTime(modifyTime);
    auto answer = ask<CResFc2csUpdateFileMessage>(
        request,
        {.noAnswer = "not get response, " + names(bucketName, fileName), .error = "error"});
    if (!answer) return false;
    CATALOG_LOG(Debug, 0, "update big file ok, bucket name:%s id:%lu, file name:%s id:%lu",
                bucketName, bucketId, fileName, fileId);
    return true;
}

}  // namespace Norvale::ZELK
