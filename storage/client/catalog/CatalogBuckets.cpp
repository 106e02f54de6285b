#include "storage/client/catalog/CatalogClient.h"
#include "storage/client/catalog/CatalogLog.h"
#include "storage/messages/Fc2csCreateBucketMessage.h"
#include "storage/messages/Fc2csFindBucketMessage.h"
#include "storage/messages/Fc2csRemoveBucketMessage.h"

namespace Norvale::ZELK {

bool CCatalogClient::createBucket(const char* name, uint64_t bucketId) {
    TSmartObjectPtr request(new CFc2csCreateBucketMessage(getSequence()));
    request->setBucketName(name);
    request->setBucketId(bucketId);
    auto answer = ask<CResFc2csCreateBucketMessage>(
        request, {.noAnswer = "deal CFc2csCreateBucketMessage not get response, name is " +
                              std::string(name) + ", id is " + std::to_string(bucketId),
                  .error = "deal CResFc2csCreateBucketMessage error"});
    if (!answer) return false;
    CATALOG_LOG(Info, 0, "deal CResFc2csCreateBucketMessage OK %s", name);
    return true;
}

bool CCatalogClient::removeBucket(const char* name) {
    TSmartObjectPtr request(new CFc2csRemoveBucketMessage(getSequence()));
    request->setBucketName(name);
    auto answer =
        ask<CResFc2csRemoveBucketMessage>(request, {.noAnswer = "remove bucket do not get response",
                                                    .error = "remove bucker response is error"});
    if (!answer) return false;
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

}  // namespace Norvale::ZELK
