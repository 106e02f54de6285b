#include "storage/client/metadata/MdsClient.h"
#include "storage/client/metadata/MdsLog.h"
#include "storage/client/session/ZelkError.h"
#include "storage/messages/Oc2mdsCreateObjectBucketMessage.h"
#include "storage/messages/Oc2mdsFindObjectBucketMessage.h"
#include "storage/messages/Oc2mdsGetObjectBucketCapacityMessage.h"
#include "storage/messages/Oc2mdsGetSupportECMessage.h"
#include "storage/messages/Oc2mdsGetSystemStatMessage.h"
#include "storage/messages/Oc2mdsRemoveObjectBucketMessage.h"
#include "storage/messages/Oc2mdsSetObjectBucketCapacityMessage.h"

// Object buckets, and what the server tells about itself.
namespace Norvale::ZELK {

namespace {

// No bucket has the id 0, whoever says so.
int refuseId() {
    MDS_LOG(Error, kErrorMetadata, "bucket id 0");
    setZOSError(kErrorMetadata);
    return -1;
}

}  // namespace

int CMDSClient::createBucket(uint64_t& bucketId) {
    PacketPtr request(new COc2mdsCreateObjectBucketMessage(getSequence()));
    auto answer = ask<CResOc2mdsCreateObjectBucketMessage>(
        request, {.noAnswer = "not get response", .error = "error."});
    if (!answer) return -1;
    if (answer->getBucketId() == 0) return refuseId();
    bucketId = answer->getBucketId();
    return 0;
}

int CMDSClient::findBucket(uint64_t bucketId) {
    if (bucketId == 0) return refuseId();
    TSmartObjectPtr request(new COc2mdsFindObjectBucketMessage(getSequence()));
    request->setBucketId(bucketId);
    auto answer = ask<CResOc2mdsFindObjectBucketMessage>(
        request, {.noAnswer = "not get response", .error = "error."});
    return answer ? 0 : -1;
}

int CMDSClient::removeBucket(uint64_t bucketId) {
    TSmartObjectPtr request(new COc2mdsRemoveObjectBucketMessage(getSequence()));
    request->setBucketId(bucketId);
    std::string id = std::to_string(bucketId);
    auto answer = ask<CResOc2mdsRemoveObjectBucketMessage>(
        request,
        {.noAnswer = "not get response, bucketid=" + id, .error = "error, bucketid=" + id});
    return answer ? 0 : -1;
}

int CMDSClient::setBucketCapacity(uint64_t bucketId, uint64_t capacity) {
    TSmartObjectPtr request(new COc2mdsSetObjectBucketCapacityMessage(getSequence()));
    request->setBucketId(bucketId);
    request->setBucketCapacity(capacity);
    auto answer = ask<CResOc2mdsSetObjectBucketCapacityMessage>(
        request, {.noAnswer = "not get response", .error = "error."});
    return answer ? 0 : -1;
}

int CMDSClient::getBucketCapacity(uint64_t bucketId, uint64_t& capacity, uint64_t& used) {
    TSmartObjectPtr request(new COc2mdsGetObjectBucketCapacityMessage(getSequence()));
    request->setBucketId(bucketId);
    auto answer = ask<CResOc2mdsGetObjectBucketCapacityMessage>(
        request, {.noAnswer = "not get response", .error = "error."});
    if (!answer) return -1;
    capacity = answer->getBucketCapacity();
    used = answer->getUsedBucketCapacity();
    MDS_LOG(Info, 0, "capacity:%lu used:%lu", capacity, used);
    return 0;
}

int CMDSClient::getSystemInfo(ObjectSystemInfo& info) {
    PacketPtr request(new COc2mdsGetSystemStatMessage(getSequence()));
    auto answer = ask<CResOc2mdsGetSystemStatMessage>(
        request, {.noAnswer = "deal getSystemInfo not get response",
                  .error = "deal getSystemInfo error",
                  .noAnswerLevel = CallTexts::kWarn});
    if (!answer) return -1;
    info = {.totalNodes = answer->getTotalNodes(),
            .totalClients = answer->getTotalClients(),
            .curWriteFiles = answer->getCurWriteFiles(),
            .totalFiles = answer->getTotalFiles(),
            .totalSpace = answer->getTotalSpace(),
            .spaceLeft = answer->getSpaceLeft(),
            .reservedCapacity = answer->getReservedCapacity()};
    answer->getMdsUuid().copy(info.mdsUuid, sizeof info.mdsUuid);
    return 0;
}

bool CMDSClient::getRedundanceCaps(CZOSRedundanceCaps& caps) {
    PacketPtr request(new COc2mdsGetSupportECMessage(getSequence()));
    auto answer = ask<CResOc2mdsGetSupportECMessage>(
        request, {.noAnswer = "deal GetSupportEC not get response",
                  .error = "deal GetSupportEC error",
                  .noAnswerCode = kErrorResponseTimeout});
    if (!answer) return false;
    std::vector<ErasureMapping> supported;
    answer->getSupportECType(supported);
    return caps.setMap(setECTypes(supported));
}

// Replaces the known EC types and returns their layouts, as announced.
std::vector<uint32_t> CMDSClient::setECTypes(const std::vector<ErasureMapping>& supported) {
    std::vector<uint32_t> layouts;
    std::lock_guard lock(m_ecMutex);
    m_ecTypeMap.clear();
    for (const ErasureMapping& each : supported) {
        MDS_LOG(Info, 0, "support ec %d: %u+%u", each.ecType, each.dataNum, each.parityNum);
        layouts.push_back(uint32_t{each.dataNum} << 16 | each.parityNum);
        m_ecTypeMap.emplace(layouts.back(), each.ecType);  // the first of two counts
    }
    return layouts;
}

bool CMDSClient::getECType(uint16_t dataNum, uint16_t parityNum, int16_t& ecType) {
    std::lock_guard lock(m_ecMutex);
    auto found = m_ecTypeMap.find(uint32_t{dataNum} << 16 | parityNum);
    if (found == m_ecTypeMap.end()) return false;
    ecType = found->second;
    return true;
}

}  // namespace Norvale::ZELK
