#include "storage/client/catalog/CatalogClient.h"
#include "storage/client/catalog/CatalogLog.h"
#include "storage/client/session/ZelkError.h"
#include "storage/messages/Fc2csCreateBucketMessage.h"
#include "storage/messages/Fc2csFindBucketMessage.h"
#include "storage/messages/Fc2csGetBucketInfoMessage.h"
#include "storage/messages/Fc2csListBucketMessage.h"
#include "storage/messages/Fc2csRemoveBucketMessage.h"
#include "storage/messages/Fc2csSetBucketCapacityMessage.h"
#include "storage/messages/Fc2csSetBucketPrivilegeMessage.h"

namespace Norvale::ZELK {

bool CCatalogClient::createBucket(const char* name, uint64_t bucketId) {
    TSmartObjectPtr request(new CFc2csCreateBucketMessage(getSequence()));
    request->setBucketName(name);
    request->setBucketId(bucketId);
    auto answer = ask<CResFc2csCreateBucketMessage>(
        request, {.noAnswer = "deal CFc2csCreateBucketMessage not get response, name is " +
                              std::string(name) + ", id is " + std::to_string(bucketId),
                  .error = "deal CResFc2csCreateBucketMessage error"});
    uint64_t existing = 0;
    if (!isDone(answer, [&] { return getBucket(name, existing) && existing == bucketId; }))
        return false;
    CATALOG_LOG(Info, 0, "deal CResFc2csCreateBucketMessage OK %s", name);
    return true;
}

bool CCatalogClient::removeBucket(const char* name) {
    TSmartObjectPtr request(new CFc2csRemoveBucketMessage(getSequence()));
    request->setBucketName(name);
    auto answer =
        ask<CResFc2csRemoveBucketMessage>(request, {.noAnswer = "remove bucket do not get response",
                                                    .error = "remove bucker response is error"});
    uint64_t existing = 0;
    auto isGone = [&] {
        return !getBucket(name, existing) && getZOSLastError() == kErrorBucketMissing;
    };
    if (!isDone(answer, isGone)) return false;
    CATALOG_LOG(Info, 0, "reomove bucket %s OK", name);
    return true;
}

bool CCatalogClient::getBucket(const char* name, uint64_t& bucketId) {
    TSmartObjectPtr request(new CFc2csFindBucketMessage(getSequence()));
    request->setBucketName(name);
    auto answer = ask<CResFc2csFindBucketMessage>(
        request, {.noAnswer = "getting bucket info from catalog server does not response",
                  .error = "find bucket info error"});
    if (!answer) return false;
    bucketId = answer->getBucketId();
    CATALOG_LOG(Info, 0, "find bucket info ok, bucket name is %s", name);
    return true;
}

bool CCatalogClient::getPrivilege(const char* name, AccessPrivilege& privilege) {
    TSmartObjectPtr request(new CFc2csGetBucketInfoMessage(getSequence()));
    request->setBucketName(name);
    auto answer = ask<CResFc2csGetBucketInfoMessage>(
        request, {.noAnswer = "getPrivilege dose not get response",
                  .error = "get permission error, error type is ",
                  .noAnswerLevel = CallTexts::kWarn,
                  .errorLevel = CallTexts::kWarn,
                  .codeStandsLast = true});
    if (!answer) return false;
    privilege = static_cast<AccessPrivilege>(answer->getBucketPrivilege());
    CATALOG_LOG(Info, 0, "get bucket permission success");
    return true;
}

bool CCatalogClient::setPrivilege(const char* name, AccessPrivilege privilege) {
    if (privilege > AccessPrivilege2) {
        CATALOG_LOG(Warn, 0, "permission invalid, value is %d", privilege);
        setZOSError(kErrorParameter);
        return false;
    }
    TSmartObjectPtr request(new CFc2csSetBucketPrivilegeMessage(getSequence()));
    request->setBucketName(name);
    request->setBucketPrivilege(privilege);
    auto answer = ask<CResFc2csSetBucketPrivilegeMessage>(
        request, {.noAnswer = "set bucket privilege dose not get response",
                  .error = "set " + std::string(name) + " privilege error, error type is ",
                  .noAnswerLevel = CallTexts::kWarn,
                  .errorLevel = CallTexts::kWarn,
                  .codeStandsLast = true});
    if (!answer) return false;
    CATALOG_LOG(Info, 0, "set bucket permission success");
    return true;
}

bool CCatalogClient::getCapacity(const char* name, uint64_t& capacity, uint64_t& used) {
    TSmartObjectPtr request(new CFc2csGetBucketInfoMessage(getSequence()));
    request->setBucketName(name);
    auto answer = ask<CResFc2csGetBucketInfoMessage>(
        request,
        {.noAnswer = "not get response", .error = "error, error type is ", .codeStandsLast = true});
    if (!answer) return false;
    capacity = answer->getBucketCapacity();
    used = answer->getBucketUsedCapacity();
    return true;
}

bool CCatalogClient::setCapacity(const char* name, uint64_t capacity) {
    TSmartObjectPtr request(new CFc2csSetBucketCapacityMessage(getSequence()));
    request->setBucketName(name);
    request->setBucketCapacity(capacity);
    auto answer = ask<CResFc2csSetBucketCapacityMessage>(
        request, {.noAnswer = "not get response",
                  .error = "set capacity error, error type is ",
                  .errorLevel = CallTexts::kWarn,
                  .codeStandsLast = true});
    if (!answer) return false;
    CATALOG_LOG(Info, 0, "set bucket capacity success");
    return true;
}

bool CCatalogClient::listBucket(uint32_t pageIndex, uint32_t pageSize,
                                std::vector<std::string>& names) {
    TSmartObjectPtr request(new CFc2csListBucketMessage(getSequence()));
    request->setPageIndex(pageIndex);
    request->setPageSize(pageSize);
    auto answer = ask<CResFc2csListBucketMessage>(
        request, {.noAnswer = "listing bucket dose not get response",
                  .error = "list bucket error",
                  .noAnswerLevel = CallTexts::kWarn,
                  .errorLevel = CallTexts::kWarn});
    if (!answer) return false;
    answer->getBucketNames(names);
    return true;
}

}  // namespace Norvale::ZELK
