#include "tests/storage/cluster/MetadataServer.h"

#include <algorithm>

#include "storage/messages/Oc2mdsAllocContainerMessage.h"
#include "storage/messages/Oc2mdsAllocStorageMessage.h"
#include "storage/messages/Oc2mdsCloseObjectCollectionMessage.h"
#include "storage/messages/Oc2mdsCreateObjectBucketMessage.h"
#include "storage/messages/Oc2mdsCreateObjectCollectionMessage.h"
#include "storage/messages/Oc2mdsDeleteObjectCollectionMessage.h"
#include "storage/messages/Oc2mdsFindObjectBucketMessage.h"
#include "storage/messages/Oc2mdsGetObjectBucketCapacityMessage.h"
#include "storage/messages/Oc2mdsGetObjectCollectionInfoMessage.h"
#include "storage/messages/Oc2mdsGetObjectLocationsMessage.h"
#include "storage/messages/Oc2mdsGetSupportECMessage.h"
#include "storage/messages/Oc2mdsGetSystemStatMessage.h"
#include "storage/messages/Oc2mdsHeartBeatMessage.h"
#include "storage/messages/Oc2mdsRemoveObjectBucketMessage.h"
#include "storage/messages/Oc2mdsRenewLeaseNotify.h"
#include "storage/messages/Oc2mdsReportBadBlockNofity.h"
#include "storage/messages/Oc2mdsRequestLoginMessage.h"
#include "storage/messages/Oc2mdsSetObjectBucketCapacityMessage.h"
#include "storage/protocol/wire/ErrorCode.h"

using namespace Norvale::ZELK;

namespace {

constexpr int kCollectionMissing = -40008;
constexpr int kCollectionClosed = -30006;
constexpr int kWrongPassword = -60001;
constexpr uint32_t kUserId = 7;
constexpr char kRealm[] = "objects";
constexpr char kRandomKey[] = "8431";
// Made by the shell: H is `md5sum`, H(H("7:objects:a token") ":8431").
constexpr char kProof[] = "3b2d72d00a1b213e867c149767ac5c17";

}  // namespace

std::vector<ErasureMapping> MetadataServer::layouts() {
    std::vector<ErasureMapping> result;
    for (auto [data, parity] : {std::pair{1, 0}, {1, 2}, {2, 1}, {4, 2}, {8, 3}}) {
        ErasureMapping each;
        each.dataNum = data;
        each.parityNum = parity;
        each.ecType = static_cast<int16_t>(result.size() + 1);
        result.push_back(each);
    }
    return result;
}

MetadataServer::MetadataServer(std::vector<std::unique_ptr<DataNode>>& nodes, Sizes sizes)
    : m_nodes(nodes), m_sizes(sizes) {
    login();
    buckets();
    collectionLife();
    locations();
}

std::map<uint64_t, MetadataServer::Collection> MetadataServer::collections() const {
    std::lock_guard lock(m_mutex);
    return m_collections;
}

void MetadataServer::login() {
    on<COc2mdsRequestLoginMessage, CResOc2mdsRequestLoginMessage>(
        [this](auto& request, auto& response) {
            if (request.getPassword().empty()) {
                response.setEncryType("default");
                response.setRealm(kRealm);
                response.setRandomKey(kRandomKey);
            } else if (request.getUserId() != kUserId || request.getPassword() != kProof) {
                response.setErrorType(kWrongPassword);
            } else {
                response.setSupportECType(layouts());
            }
        });
    on<COc2mdsHeartBeatMessage, CResOc2mdsHeartBeatMessage>([](auto&, auto&) {});
    onNotify<COc2mdsRenewLeaseNotify>([](auto&) {});
    onNotify<COc2mdsReportBadBlockNofity>([](auto&) {});
    on<COc2mdsGetSupportECMessage, CResOc2mdsGetSupportECMessage>(
        [](auto&, auto& response) { response.setSupportECType(layouts()); });
    on<COc2mdsGetSystemStatMessage, CResOc2mdsGetSystemStatMessage>([this](auto&, auto& response) {
        response.setTotalNodes(static_cast<uint32_t>(m_nodes.size()));
        response.setTotalFiles(m_collections.size());
        response.setTotalSpace(1 << 30);
        response.setSpaceLeft(1 << 29);
        response.setMdsUuid("0123456789abcdef0123456789abcdef");
    });
}

void MetadataServer::buckets() {
    on<COc2mdsCreateObjectBucketMessage, CResOc2mdsCreateObjectBucketMessage>(
        [this](auto&, auto& response) {
            response.setBucketId(++m_lastId);
            m_buckets[m_lastId] = 0;
        });
    on<COc2mdsFindObjectBucketMessage, CResOc2mdsFindObjectBucketMessage>(
        [this](auto& request, auto& response) {
            if (!m_buckets.count(request.getBucketId()))
                response.setErrorType(kErrorObjectBucketMissing);
        });
    on<COc2mdsRemoveObjectBucketMessage, CResOc2mdsRemoveObjectBucketMessage>(
        [this](auto& request, auto& response) {
            if (m_buckets.erase(request.getBucketId()) == 0)
                response.setErrorType(kErrorObjectBucketMissing);
        });
    on<COc2mdsSetObjectBucketCapacityMessage, CResOc2mdsSetObjectBucketCapacityMessage>(
        [this](auto& request, auto&) {
            m_buckets[request.getBucketId()] = request.getBucketCapacity();
        });
    on<COc2mdsGetObjectBucketCapacityMessage, CResOc2mdsGetObjectBucketCapacityMessage>(
        [this](auto& request, auto& response) {
            response.setBucketCapacity(m_buckets[request.getBucketId()]);
        });
}

void MetadataServer::offerContainersAgain() {
    std::lock_guard lock(m_mutex);
    m_offersContainersAgain = true;
}

uint64_t MetadataServer::findContainer(uint64_t bucketId, int16_t rule) const {
    for (const auto& [id, each] : m_collections)
        if (each.fileType == 2 && each.bucketId == bucketId && each.layout.ecType == rule &&
            each.isClosed && each.length < each.objectSize)
            return id;
    return 0;
}

// To the end of their container. The next writer does so too, but a node that refuses or misses its
// request would keep a lost file's pieces, and readers would get them for the next file's.
void MetadataServer::cutBlocks(uint64_t id) const {
    const Collection& container = m_collections.at(id);
    const size_t end = container.length / container.layout.dataNum;
    for (auto& node : m_nodes)
        node->change([&](const BlockIndex& index, DataNode::Block& block) {
            if (index.fileId == id) block.data.resize(std::min(block.data.size(), end));
        });
}

template <class Request, class Response>
void MetadataServer::create(uint8_t fileType, uint32_t objectSize) {
    on<Request, Response>([=, this](auto& request, auto& response) {
        if (!m_buckets.count(request.getBucketId()))
            return response.setErrorType(kErrorObjectBucketMissing);
        Collection made;
        made.bucketId = request.getBucketId();
        made.fileType = fileType;
        made.objectSize = objectSize;
        for (const ErasureMapping& layout : layouts())
            if (layout.ecType == request.getRule()) made.layout = layout;
        response.setObjSize(objectSize);
        response.setPieceSize(m_sizes.piece);
        if constexpr (requires { response.setContainerLength(0); }) {
            const uint64_t known = findContainer(made.bucketId, request.getRule());
            if (m_offersContainersAgain && known != 0) {
                m_collections[known].isClosed = false;
                cutBlocks(known);
                response.setFileId(known);
                return response.setContainerLength(m_collections[known].length);
            }
        }
        response.setFileId(++m_lastId);
        m_collections[m_lastId] = made;
    });
}

void MetadataServer::collectionLife() {
    create<COc2mdsCreateObjectCollectionMessage, CResOc2mdsCreateObjectCollectionMessage>(
        1, m_sizes.object);
    create<COc2mdsAllocContainerMessage, CResOc2mdsAllocContainerMessage>(
        2, m_sizes.containerObject != 0 ? m_sizes.containerObject : m_sizes.object);
    on<COc2mdsDeleteObjectCollectionMessage, CResOc2mdsDeleteObjectCollectionMessage>(
        [this](auto& request, auto& response) {
            if (m_collections.erase(request.getFileId()) == 0)
                response.setErrorType(kCollectionMissing);
        });
    on<COc2mdsCloseObjectCollectionMessage, CResOc2mdsCloseObjectCollectionMessage>(
        [this](auto& request, auto& response) {
            auto found = m_collections.find(request.getFileId());
            if (found == m_collections.end()) return response.setErrorType(kCollectionMissing);
            Collection& collection = found->second;
            if (collection.isClosed) return response.setErrorType(kCollectionClosed);
            collection.isClosed = true;
            collection.length = request.getFileLength();
            std::erase_if(collection.objects, [&](const LocatedObject& object) {
                return object.fileOffset >= collection.length;
            });
            for (LocatedObject& object : collection.objects) {
                object.objectStatus = 1;
                object.objectSize =
                    std::min<int64_t>(collection.objectSize, collection.length - object.fileOffset);
            }
        });
    on<COc2mdsGetObjectCollectionInfoMessage, CResOc2mdsGetObjectCollectionInfoMessage>(
        [this](auto& request, auto& response) {
            auto found = m_collections.find(request.getFileId());
            if (found == m_collections.end()) return response.setErrorType(kCollectionMissing);
            const Collection& collection = found->second;
            FileStatus status;
            status.fileLength = collection.length;
            status.isWriting = !collection.isClosed;
            if (status.isWriting && !collection.objects.empty())  // every object but the last
                status.fileLength =
                    std::max(status.fileLength, collection.objects.back().fileOffset);
            status.createTime = status.modifyTime = 1700000000;
            response.setFileStatus(status);
        });
}

// On nodes that are there, as far as there are enough of them.
LocatedObject MetadataServer::place(uint64_t id, const Collection& collection, int64_t offset) {
    LocatedObject object;
    object.fileId = id;
    object.objectId = static_cast<uint16_t>(offset / collection.objectSize + 1);
    object.fileOffset = offset;
    object.dataNum = static_cast<uint8_t>(collection.layout.dataNum);
    object.parityNum = static_cast<uint8_t>(collection.layout.parityNum);
    object.ecType = static_cast<uint8_t>(collection.layout.ecType);
    object.pieceSize = static_cast<int32_t>(m_sizes.piece);
    object.blockNum = static_cast<uint8_t>(object.dataNum + object.parityNum);
    std::vector<DataNode*> nodes;
    for (size_t i = 0; i < m_nodes.size(); ++i)
        nodes.push_back(m_nodes[(m_nextNode + i) % m_nodes.size()].get());
    ++m_nextNode;
    std::stable_partition(nodes.begin(), nodes.end(),
                          [](const DataNode* node) { return node->isRunning(); });
    for (uint8_t i = 0; i < object.blockNum; ++i) {
        IBlockInfo block;
        block.blockId = i;
        block.dataNode = nodes[i % nodes.size()]->id();
        object.blocks.push_back(block);
    }
    return object;
}

void MetadataServer::locations() {
    on<COc2mdsAllocStorageMessage, CResOc2mdsAllocStorageMessage>(
        [this](auto& request, auto& response) {
            auto found = m_collections.find(request.getFileId());
            if (found == m_collections.end()) return response.setErrorType(kCollectionMissing);
            Collection& collection = found->second;
            auto offset = static_cast<int64_t>(request.getFileOffset());
            offset -= offset % collection.objectSize;
            auto there = std::find_if(collection.objects.begin(), collection.objects.end(),
                                      [&](auto& object) { return object.fileOffset == offset; });
            if (there == collection.objects.end())
                there = collection.objects.insert(there, place(found->first, collection, offset));
            response.setLastObject(*there);
        });
    on<COc2mdsGetObjectLocationsMessage, CResOc2mdsGetObjectLocationsMessage>(
        [this](auto& request, auto& response) {
            auto found = m_collections.find(request.getFileId());
            if (found == m_collections.end()) return response.setErrorType(kCollectionMissing);
            const Collection& collection = found->second;
            int64_t offset, length;
            request.getRange(offset, length);
            LocatedObjects located;
            located.underConstruction = !collection.isClosed;
            located.fileLength = collection.length;
            if (!collection.isClosed && !collection.objects.empty())
                located.fileLength = collection.objects.back().fileOffset;
            for (const LocatedObject& object : collection.objects) {
                bool isLast = &object == &collection.objects.back();
                bool isAsked = offset < 0 ? isLast
                                          : object.fileOffset + collection.objectSize > offset &&
                                                object.fileOffset < offset + length;
                if (isAsked) located.objects.push_back(object);
            }
            response.setLocatedObjects(located);
            response.setDataNum(static_cast<int8_t>(collection.layout.dataNum));
            response.setParityNum(static_cast<int8_t>(collection.layout.parityNum));
            response.setPieceSize(static_cast<int>(m_sizes.piece));
            response.setObjSize(collection.objectSize);
            response.setFileType(collection.fileType);
        });
}
