#include <string_view>

#include "storage/client/catalog/CatalogClient.h"
#include "storage/client/catalog/CatalogLog.h"
#include "storage/messages/Fc2csListFilePrefixMessage.h"
#include "storage/messages/Fc2csListFileRangeMessage.h"

namespace Norvale::ZELK {

namespace {

constexpr CallTexts::Level kWarn = CallTexts::kWarn;

std::string textOf(const char* text) {
    return text ? text : "";
}

// Adds a listed file. Its name is the full one and stands behind `prefix`, which begins with the
// bucket; others are the server's mistake and left out.
void addFile(const ShortFileStatus& status, std::string_view prefix, bool isDirectory,
             std::vector<FileInfoCatalog>& files) {
    const std::string& name = status.fileName;
    if (name.size() <= prefix.size() || !name.starts_with(prefix)) return;
    FileInfoCatalog file;
    file.bucketName = name.substr(0, name.find('/'));
    if (isDirectory) file.dirName = prefix;
    file.fileName = name.substr(prefix.size());
    file.fileLength = status.fileLength;
    file.createTime = status.createTime;
    file.modifyTime = status.modifyTime;
    files.push_back(std::move(file));
}

TSmartObjectPtr<CFc2csListFileRangeMessage> rangeRequest(uint32_t sequence, const char* bucketName,
                                                         uint64_t bucketId, const char* beginName,
                                                         const char* endName, uint32_t pageSize) {
    TSmartObjectPtr request(new CFc2csListFileRangeMessage(sequence));
    request->setBucketName(bucketName);
    request->setBeginFileName(textOf(beginName));
    request->setEndFileName(textOf(endName));
    request->setBucketId(bucketId);
    request->setPageSize(pageSize);
    return request;
}

}  // namespace

bool CCatalogClient::listBucketFile(const char* bucketName, uint64_t bucketId,
                                    const char* beginName, const char* endName, uint32_t pageSize,
                                    std::vector<FileInfoCatalog>& files) {
    auto request = rangeRequest(getSequence(), bucketName, bucketId, beginName, endName, pageSize);
    request->setWantAttr(true);
    auto answer = ask<CResFc2csListFileRangeMessage>(
        request, {.noAnswer = "listing bucket file dose not get response",
                  .error = "list bucket file error",
                  .noAnswerLevel = kWarn,
                  .errorLevel = kWarn});
    if (!answer) return false;
    files.clear();
    files.reserve(answer->Field::StatusList::value.size());
    const std::string prefix = std::string(bucketName) + "/";
    for (const ShortFileStatus& status : answer->Field::StatusList::value)
        addFile(status, prefix, false, files);
    CATALOG_LOG(Info, 0, "list bucket file ok, bucket name is %s %zu", bucketName, files.size());
    return true;
}

bool CCatalogClient::listBucketFile(const char* bucketName, uint64_t bucketId,
                                    const char* beginName, const char* endName, uint32_t pageSize,
                                    std::vector<std::string>& names) {
    auto request = rangeRequest(getSequence(), bucketName, bucketId, beginName, endName, pageSize);
    auto answer = ask<CResFc2csListFileRangeMessage>(
        request, {.noAnswer = "listing bucket file dose not get response",
                  .error = "list bucket file error",
                  .noAnswerLevel = kWarn,
                  .errorLevel = kWarn});
    if (!answer) return false;
    names = std::move(answer->Field::FileNameList::value);
    CATALOG_LOG(Info, 0, "list bucket file ok, bucket name is %s size:%zu", bucketName,
                names.size());
    return true;
}

// The delimiter is always "/", which the service takes for granted.
bool CCatalogClient::listDirFile(const char* bucketName, uint64_t bucketId, const char* prefix,
                                 const char*, const char* beginName, uint32_t pageSize,
                                 std::vector<FileInfoCatalog>& files) {
    TSmartObjectPtr request(new CFc2csListFilePrefixMessage(getSequence()));
    request->setBucketName(bucketName);
    request->setPrefixName(prefix);
    request->setBeginFileName(textOf(beginName));
    request->setBucketId(bucketId);
    request->setPageSize(pageSize);
    request->setWantAttr(true);
    auto answer = ask<CResFc2csListFilePrefixMessage>(
        request, {.noAnswer = "listing bucket file dose not get response",
                  .error = "list bucket file error",
                  .noAnswerLevel = kWarn,
                  .errorLevel = kWarn});
    if (!answer) return false;
    files.clear();
    files.reserve(answer->Field::StatusList::value.size());
    for (const ShortFileStatus& status : answer->Field::StatusList::value)
        addFile(status, prefix, true, files);
    CATALOG_LOG(Info, 0, "list dir file ok, bucket name is %s %zu,dir name is %s", bucketName,
                files.size(), prefix);
    return true;
}

}  // namespace Norvale::ZELK
