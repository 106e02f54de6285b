#include <algorithm>
#include <sstream>

#include "platform/infra/Thread.h"
#include "platform/infra/Time.h"
#include "storage/client/metadata/MdsClient.h"
#include "storage/client/metadata/MdsLog.h"
#include "storage/client/session/ZelkError.h"
#include "storage/messages/Oc2mdsAllocContainerMessage.h"
#include "storage/messages/Oc2mdsCloseObjectCollectionMessage.h"
#include "storage/messages/Oc2mdsCreateObjectCollectionMessage.h"
#include "storage/messages/Oc2mdsDeleteObjectCollectionMessage.h"
#include "storage/messages/Oc2mdsGetObjectCollectionInfoMessage.h"
#include "storage/messages/Oc2mdsGetObjectLocationsMessage.h"
#include "storage/messages/Oc2mdsReportBadBlockNofity.h"

namespace Norvale::ZELK {

namespace {

constexpr int kNotReadyPauseMs = 2000;
constexpr int64_t kWholeCollection = int64_t{1} << 32;

std::string number(uint64_t value) {
    return std::to_string(value);
}

}  // namespace

int CMDSClient::createObjectCollection(uint64_t bucketId, ObjectCollectType type, int16_t rule,
                                       ObjectCollectionInfo* info) {
    const uint64_t start = Infra::CTime::getCurrentMilliSecond();
    while (Infra::CTime::getCurrentMilliSecond() - start <= getTimeout()) {
        int result = -1;
        if (type == SingleFileCollection)
            result =
                createOnce<COc2mdsCreateObjectCollectionMessage,
                           CResOc2mdsCreateObjectCollectionMessage>(bucketId, rule, "Object", info);
        else if (type == SmallFileContainer)
            result = createContainer(bucketId, rule, info);
        if (result != kErrorDataNodesNotReady) {
            if (result == 0) info->type = type;
            return result;
        }
        MDS_LOG(Warn, result, "zelkDNResourceNotReady");
        Infra::CThread::sleep(kNotReadyPauseMs);
    }
    return -1;
}

template <class Request, class Response>
int CMDSClient::createOnce(uint64_t bucketId, int16_t rule, const char* name,
                           ObjectCollectionInfo* info) {
    TSmartObjectPtr request(new Request(getSequence()));
    request->setBucketId(bucketId);
    request->setRule(rule);
    std::string line = "deal Create" + std::string(name) + "Message ";
    auto answer = ask<Response>(
        request, {.noAnswer = line + "not get response, bucketid=" + number(bucketId) +
                              "rule:" + std::to_string(rule),
                  .error = line + "error, bucketid=" + number(bucketId),
                  .noAnswerCode = kErrorResponseTimeout,
                  .quietError = kErrorDataNodesNotReady});
    if (answer.error == kErrorDataNodesNotReady) return answer.error;
    if (!answer) return -1;
    if (answer->getFileId() == 0) {
        MDS_LOG(Error, kErrorMetadata, "collection id 0");
        setZOSError(kErrorMetadata);
        return -1;
    }
    info->ObjectCollectionId = answer->getFileId();
    info->clusterId = answer->getClusterId();
    info->bucketId = bucketId;
    info->mode = ObjectCollectionWrite;
    info->objectSize = answer->getObjSize();
    info->pieceSize = answer->getPieceSize();
    if constexpr (requires { answer->getContainerLength(); })
        info->length = answer->getContainerLength();
    MDS_LOG(Info, 0, "pieceSize=%u, objectSize=%u", info->pieceSize, info->objectSize);
    return 0;
}

// A container that the server gives again was closed, though that may not have been answered:
// closing it once more would cut off what is written from now on. So no closing is sent again while
// a container is being given, and none of that container afterwards.
int CMDSClient::createContainer(uint64_t bucketId, int16_t rule, ObjectCollectionInfo* info) {
    struct UnderWay {
        explicit UnderWay(CMDSClient& client) : client(client) {
            std::lock_guard lock(client.m_retryMutex);
            ++client.m_containerCreations;
        }
        ~UnderWay() {
            std::lock_guard lock(client.m_retryMutex);
            --client.m_containerCreations;
        }
        CMDSClient& client;
    } underWay(*this);
    const int result = createOnce<COc2mdsAllocContainerMessage, CResOc2mdsAllocContainerMessage>(
        bucketId, rule, "Container", info);
    if (result != 0) return result;
    std::lock_guard lock(m_retryMutex);
    if (auto closing = m_closings.extract(info->ObjectCollectionId))
        closing.mapped().request->setRepeatable(false);
    return 0;
}

// What is asked from now on goes out behind what the link repeats.
void CMDSClient::onLoggedIn() {
    {
        std::lock_guard lock(m_retryMutex);
        for (auto& [id, closing] : m_closings)
            closing.request->setRepeatable(!closing.isOfContainer || m_containerCreations == 0);
    }
    renewProc(0);
}

ServerSession::Resending CMDSClient::whenToResend(const PacketPtr& request) const {
    if (request->getPktCmd() != 1004) return kNow;
    const auto closing = std::ranges::find_if(
        m_closings, [&](const auto& each) { return each.second.request == request; });
    if (closing == m_closings.end()) return kNever;  // the container was given again
    return closing->second.isOfContainer && m_containerCreations > 0 ? kLater : kNow;
}

int CMDSClient::openObjectCollection(uint64_t bucketId, uint64_t id, LocatedObjects* objects,
                                     ObjectCollectionInfo* info) {
    TSmartObjectPtr request(new COc2mdsGetObjectLocationsMessage(getSequence()));
    request->setBucketId(bucketId);
    request->setFileId(id);
    request->setRange(0, kWholeCollection);
    request->setIsFirst(true);
    std::string bucketAndFile = " bucket(" + number(bucketId) + "), file(" + number(id) + ")";
    auto answer = ask<CResOc2mdsGetObjectLocationsMessage>(
        request, {.noAnswer = "not get response id(" + number(id) + ")" + bucketAndFile,
                  .error = "error id(" + number(id) + ")," + bucketAndFile});
    if (!answer) return -1;
    answer->getLocatedObjects(*objects);
    info->ObjectCollectionId = id;
    info->bucketId = bucketId;
    info->type = answer->getFileType() == 1 ? SingleFileCollection : SmallFileContainer;
    info->mode = ObjectCollectionRead;
    info->objectSize = answer->getObjSize();
    info->pieceSize = answer->getPieceSize();
    info->dataNum = answer->getDataNum();
    info->parityNum = answer->getParityNum();
    MDS_LOG(Info, 0, "dataNum=%d, ecNum=%d, pieceSize=%u, objectSize=%u, type:%d", info->dataNum,
            info->parityNum, info->pieceSize, info->objectSize, info->type);
    return 0;
}

int CMDSClient::getObjectCollectionLastObjectInfo(uint64_t bucketId, uint64_t id,
                                                  LocatedObject& object) {
    TSmartObjectPtr request(new COc2mdsGetObjectLocationsMessage(getSequence()));
    request->setBucketId(bucketId);
    request->setFileId(id);
    request->setRange(-1, 0);
    request->setIsFirst(false);
    auto answer = ask<CResOc2mdsGetObjectLocationsMessage>(
        request, {.noAnswer = "failed to send bucketGetObjectLocationsMessage",
                  .error = "deal bucketGetObjectLocationsMessage error.",
                  .noAnswerLevel = CallTexts::kWarn});
    if (!answer) return -1;
    LocatedObjects objects;
    answer->getLocatedObjects(objects);
    if (objects.objects.size() != 1) {
        MDS_LOG(Error, kErrorFailed, "get file last object info size(%zu) is not 1",
                objects.objects.size());
        setZOSError(kErrorFailed);
        return -1;
    }
    object = std::move(objects.objects.front());
    return 0;
}

int CMDSClient::closeObjectCollection(uint64_t bucketId, uint64_t id, ObjectCollectType type,
                                      uint16_t lastObjectId, uint16_t mode, int64_t length) {
    TSmartObjectPtr request(new COc2mdsCloseObjectCollectionMessage(getSequence()));
    request->setFileId(id);
    request->setBucketId(bucketId);
    request->setLastObjectId(lastObjectId);
    request->setFileMode(mode);
    request->setFileLength(length);
    {
        std::lock_guard lock(m_retryMutex);
        m_closings[id] = {request, type == SmallFileContainer};
    }
    auto answer = ask<CResOc2mdsCloseObjectCollectionMessage>(
        request, {.noAnswer = "not get response, file id:" + number(id), .error = "error."});
    settleClosing(request, answer.isDelivered);
    auto isClosed = [&] {
        ObjectCollectionStat stat;
        return getObjectCollectionInfo(id, stat) == 0 && stat.isWriting == 0 &&
               stat.length == static_cast<uint64_t>(length);
    };
    return isDone(answer, isClosed) ? 0 : -1;
}

// Keeps one that wasn't answered.
void CMDSClient::settleClosing(const PacketPtr& closing, bool isAnswered) {
    if (!isAnswered && putRequest(closing)) return;
    std::lock_guard lock(m_retryMutex);
    std::erase_if(m_closings, [&](const auto& each) { return each.second.request == closing; });
}

int CMDSClient::deleteObjectCollection(uint64_t bucketId, uint64_t id) {
    TSmartObjectPtr request(new COc2mdsDeleteObjectCollectionMessage(getSequence()));
    request->setBucketId(bucketId);
    request->setFileId(id);
    auto answer = ask<CResOc2mdsDeleteObjectCollectionMessage>(
        request, {.noAnswer = "not get response", .error = "error."});
    return answer ? 0 : -1;
}

int CMDSClient::getObjectCollectionInfo(uint64_t id, ObjectCollectionStat& stat) {
    TSmartObjectPtr request(new COc2mdsGetObjectCollectionInfoMessage(getSequence()));
    request->setFileId(id);
    auto answer = ask<CResOc2mdsGetObjectCollectionInfoMessage>(
        request, {.noAnswer = "get file status failed, fileId:" + number(id),
                  .error = "get file status failed"});
    if (!answer) return -1;
    FileStatus status;
    answer->getFileStatus(status);
    stat.isWriting = status.isWriting;
    stat.createTime = status.createTime;
    stat.modifyTime = status.modifyTime;
    stat.length = status.fileLength;
    return 0;
}

int CMDSClient::reportBadBlock(int badType, const Block& block) {
    TSmartObjectPtr notify(new COc2mdsReportBadBlockNofity(getSequence()));
    notify->setBadType(badType);
    notify->setBadBlock({block});
    if (sendNotify(notify) > 0) {
        MDS_LOG(Warn, 0, "send bad block notify ok, fild id:%lu objectId:%d blockId:%d",
                block.blockIndex.fileId, block.blockIndex.objectId, block.blockIndex.blockId);
    } else {
        MDS_LOG(Warn, 0, "state %d is not connected put to list", getState());
        putRequest(notify);
    }
    return 0;
}

}  // namespace Norvale::ZELK
