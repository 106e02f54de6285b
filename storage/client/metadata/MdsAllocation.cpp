#include "platform/infra/Time.h"
#include "storage/client/metadata/MdsClient.h"
#include "storage/client/metadata/MdsLog.h"
#include "storage/client/session/ZelkError.h"
#include "storage/messages/Oc2mdsAllocStorageMessage.h"
#include "storage/messages/Oc2mdsGetObjectLocationsMessage.h"
#include "storage/protocol/runtime/Assert.h"

// Where the next object of a collection lies, asked without blocking a stream. What can't be asked
// now waits in the session until it can, or until it expires.
namespace Norvale::ZELK {

struct CMDSClient::PendingAlloc {
    ReadProc read{};
    WriteProc write{};
    uint64_t startTime = Infra::CTime::getCurrentMilliSecond();

    bool isOlderThan(uint64_t ms) const {
        return Infra::CTime::getCurrentMilliSecond() - startTime >= ms;
    }
    static const PendingAlloc& of(const PacketPtr& request) {
        return *static_cast<const PendingAlloc*>(request->peekPriData());
    }
    static std::unique_ptr<PendingAlloc> take(const PacketPtr& request) {
        void* pending = nullptr;
        request->getPriData(&pending);
        return std::unique_ptr<PendingAlloc>(static_cast<PendingAlloc*>(pending));
    }
};

namespace {

// Writing waits longer, since data nodes may be busy for a while.
constexpr uint32_t kWriteTimeouts = 3;

}  // namespace

int CMDSClient::objectCollectionAllocStorageForRead(uint64_t bucketId, uint64_t id, int64_t offset,
                                                    uint32_t objectSize, ReadProc proc) {
    ZELK_ASSERT(objectSize != 0);
    TSmartObjectPtr request(new COc2mdsGetObjectLocationsMessage(getSequence()));
    request->setBucketId(bucketId);
    request->setFileId(id);
    request->setRange(offset, objectSize);
    request->setIsFirst(false);
    return allocate(request, std::make_unique<PendingAlloc>(PendingAlloc{.read = std::move(proc)}));
}

int CMDSClient::objectCollectionAllocStorageForWirte(uint64_t bucketId, uint64_t id, int64_t offset,
                                                     WriteProc proc) {
    TSmartObjectPtr request(new COc2mdsAllocStorageMessage(getSequence()));
    request->setFileId(id);
    request->setFileOffset(offset);
    request->setBucketId(bucketId);
    return allocate(request,
                    std::make_unique<PendingAlloc>(PendingAlloc{.write = std::move(proc)}));
}

int CMDSClient::allocate(const PacketPtr& request, std::unique_ptr<PendingAlloc> pending) {
    request->setPriData(pending.get());
    int result = callLater(request, {&CMDSClient::handleRsp, this});
    const State state = getState();
    // The login may have come since.
    if (result < 0 && state <= loggedIn && putRequest(request)) {
        MDS_LOG(Warn, 0, "state %d is not connected", state);
        result = 1;
    }
    if (result > 0) {
        pending.release();  // the answer takes it
        return 0;
    }
    if (state > loggedIn)
        MDS_LOG(Error, 0, "state %d can not work", state);
    else
        MDS_LOG(Error, kErrorMdsNetwork, "failed to send%s", pending->write ? " Message" : "");
    setZOSError(kErrorMdsNetwork);
    return -1;
}

bool CMDSClient::isExpired(const PacketPtr& request) const {
    const bool isWrite = request->getPktCmd() == 1003;
    // All else waits for the server as long as the session lives.
    if (!isWrite && request->getPktCmd() != 1005) return false;
    const uint64_t limit = uint64_t{isWrite ? kWriteTimeouts : 1} * getTimeout();
    if (!PendingAlloc::of(request).isOlderThan(limit)) return false;
    MDS_LOG(Warn, 0, "%s time out", isWrite ? "alloc object" : "get read objects");
    return true;
}

void CMDSClient::onLateAnswer(const PacketPtr& request, const PacketPtr& response) {
    switch (request->getPktCmd()) {
        case 1003:
            return onObjectCollectionAllocStorageForWrite(request, response);
        case 1005:
            return onObjectCollectionAllocStorageForRead(request, response);
        case 1004:
            settleClosing(request, bool(response));
            [[fallthrough]];
        default:
            MDS_LOG(Info, 0, "close cmd %d return", request->getPktCmd());
    }
}

namespace {

// The response when it is a good one; else null, with the reason as last error.
template <class Response>
TSmartObjectPtr<Response> goodAnswer(const PacketPtr& response) {
    int error = errorOf<Response>(response, kErrorResponseTimeout);
    if (error == 0) return dynamic_pointer_cast<Response>(response);
    setZOSError(error);
    return nullptr;
}

}  // namespace

void CMDSClient::onObjectCollectionAllocStorageForRead(const PacketPtr& request,
                                                       const PacketPtr& response) {
    auto pending = PendingAlloc::take(request);
    auto answer = goodAnswer<CResOc2mdsGetObjectLocationsMessage>(response);
    if (!answer) {
        MDS_LOG(Warn, getZOSLastError(), "%s", response ? "error." : "error, NULL");
        return pending->read(nullptr);
    }
    LocatedObjects objects;
    answer->getLocatedObjects(objects);
    MDS_LOG(Info, 0, "LocatedObjects:%s", textOf(objects).c_str());
    pending->read(&objects);
}

void CMDSClient::onObjectCollectionAllocStorageForWrite(const PacketPtr& request,
                                                        const PacketPtr& response) {
    auto answer = goodAnswer<CResOc2mdsAllocStorageMessage>(response);
    if (!answer) {
        int error = getZOSLastError();
        if (response)
            MDS_LOG(Warn, error, "deal CAllocStorageMessage error");
        else
            MDS_LOG(Error, error, "Response NULL");
        bool isBusy = error == kErrorDataNodesNotReady || error == kErrorHandlingObjectsLimited;
        if (response && isBusy && !isExpired(request)) {
            MDS_LOG(Warn, 0, "ReAllocStorageForWrite errorNum %d", error);
            if (putRequest(request)) return;
        }
        return PendingAlloc::take(request)->write(nullptr);
    }
    auto pending = PendingAlloc::take(request);
    LocatedObject object;
    answer->getLastObject(object);
    MDS_LOG(Info, 0, "LocatedObject:%s", textOf(object).c_str());
    pending->write(&object);
}

}  // namespace Norvale::ZELK
