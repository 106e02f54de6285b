#include "tests/storage/cluster/CatalogService.h"

#include <algorithm>

#include "storage/messages/Fc2csCloseFileMessage.h"
#include "storage/messages/Fc2csCreateBucketMessage.h"
#include "storage/messages/Fc2csCreateFileMessage.h"
#include "storage/messages/Fc2csDeleteFileMessage.h"
#include "storage/messages/Fc2csFindBucketMessage.h"
#include "storage/messages/Fc2csGetBucketInfoMessage.h"
#include "storage/messages/Fc2csGetFileInfoMessage.h"
#include "storage/messages/Fc2csHeartBeatMessage.h"
#include "storage/messages/Fc2csListBucketMessage.h"
#include "storage/messages/Fc2csListFilePrefixMessage.h"
#include "storage/messages/Fc2csListFileRangeMessage.h"
#include "storage/messages/Fc2csLoginCatalogServiceMessage.h"
#include "storage/messages/Fc2csOpenFileMessage.h"
#include "storage/messages/Fc2csRemoveBucketMessage.h"
#include "storage/messages/Fc2csRenameFileMessage.h"
#include "storage/messages/Fc2csSetBucketCapacityMessage.h"
#include "storage/messages/Fc2csSetBucketPrivilegeMessage.h"
#include "storage/messages/Fc2csUpdateFileMessage.h"
#include "storage/protocol/wire/ErrorCode.h"
#include "tests/storage/cluster/MetadataServer.h"

using namespace Norvale::ZELK;

namespace {

constexpr int kNoUser = -60000;
constexpr int kWrongPassword = -60001;
constexpr int kFileExists = -80003;
constexpr int kFileClosed = -30006;
constexpr int kBucketExists = -80005;
constexpr char kUser[] = "admin";
constexpr uint32_t kUserId = 7;
constexpr char kRealm[] = "names";
constexpr char kRandomKey[] = "1172";
// Made by the shell: H is `md5sum`, H(H("admin:names:" H("secret")) ":1172").
constexpr char kProof[] = "b4f4d792a86a6a78f52ae7dc5f979a22";

}  // namespace

CatalogService::CatalogService(uint16_t mdsPort) {
    login(mdsPort);
    bucketNames();
    files();
    listings();
}

std::map<std::string, CatalogService::Bucket> CatalogService::buckets() const {
    std::lock_guard lock(m_mutex);
    return m_buckets;
}

void CatalogService::change(const std::function<void(std::map<std::string, Bucket>&)>& change) {
    std::lock_guard lock(m_mutex);
    change(m_buckets);
}

void CatalogService::login(uint16_t mdsPort) {
    on<CFc2csLoginCatalogServiceMessage, CResFc2csLoginCatalogServiceMessage>(
        [mdsPort](auto& request, auto& response) {
            if (request.getUserName() != kUser) return response.setErrorType(kNoUser);
            if (request.getPassword().empty()) {
                response.setRealm(kRealm);
                response.setRandomKey(kRandomKey);
            } else if (request.getPassword() != kProof) {
                response.setErrorType(kWrongPassword);
            } else {
                response.setAccessMdsToken(MetadataServer::kToken);
                response.setMdsAddress("127.0.0.1");
                response.setMdsPort(mdsPort);
                response.setUserId(kUserId);
            }
        });
    on<CFc2csHeartBeatMessage, CResFc2csHeartBeatMessage>([](auto&, auto&) {});
}

CatalogService::Bucket* CatalogService::bucketOf(const auto& request, auto& response) {
    auto found = m_buckets.find(request.getBucketName());
    if (found != m_buckets.end()) return &found->second;
    response.setErrorType(kErrorBucketMissing);
    return nullptr;
}

CatalogService::File* CatalogService::fileOf(const auto& request, auto& response) {
    Bucket* bucket = bucketOf(request, response);
    if (!bucket) return nullptr;
    auto found = bucket->files.find(request.getFileName());
    if (found != bucket->files.end()) return &found->second;
    response.setErrorType(kErrorFileMissing);
    return nullptr;
}

void CatalogService::bucketNames() {
    on<CFc2csCreateBucketMessage, CResFc2csCreateBucketMessage>(
        [this](auto& request, auto& response) {
            Bucket made;
            made.id = request.getBucketId();
            if (!m_buckets.emplace(request.getBucketName(), made).second)
                response.setErrorType(kBucketExists);
        });
    on<CFc2csRemoveBucketMessage, CResFc2csRemoveBucketMessage>(
        [this](auto& request, auto& response) {
            if (bucketOf(request, response)) m_buckets.erase(request.getBucketName());
        });
    on<CFc2csFindBucketMessage, CResFc2csFindBucketMessage>([this](auto& request, auto& response) {
        if (Bucket* bucket = bucketOf(request, response)) response.setBucketId(bucket->id);
    });
    on<CFc2csGetBucketInfoMessage, CResFc2csGetBucketInfoMessage>(
        [this](auto& request, auto& response) {
            Bucket* bucket = bucketOf(request, response);
            if (!bucket) return;
            response.setBucketId(bucket->id);
            response.setBucketCapacity(bucket->capacity);
            response.setBucketPrivilege(bucket->privilege);
            response.setBucketOwnerId(kUserId);
        });
    on<CFc2csSetBucketCapacityMessage, CResFc2csSetBucketCapacityMessage>(
        [this](auto& request, auto& response) {
            if (Bucket* bucket = bucketOf(request, response))
                bucket->capacity = request.getBucketCapacity();
        });
    on<CFc2csSetBucketPrivilegeMessage, CResFc2csSetBucketPrivilegeMessage>(
        [this](auto& request, auto& response) {
            if (Bucket* bucket = bucketOf(request, response))
                bucket->privilege = request.getBucketPrivilege();
        });
    on<CFc2csListBucketMessage, CResFc2csListBucketMessage>([this](auto& request, auto& response) {
        std::vector<std::string> page;
        size_t first = size_t{request.getPageIndex() - 1} * request.getPageSize(), index = 0;
        for (auto& [name, bucket] : m_buckets)
            if (index++ >= first && page.size() < request.getPageSize()) page.push_back(name);
        response.setBucketNames(page);
    });
}

void CatalogService::files() {
    on<CFc2csCreateFileMessage, CResFc2csCreateFileMessage>([this](auto& request, auto& response) {
        Bucket* bucket = bucketOf(request, response);
        if (!bucket) return;
        File made;
        made.bucketId = request.getBucketId();
        made.fileId = request.getFileId();
        made.offset = request.getOffset();
        made.type = request.getFileType();
        if (!bucket->files.emplace(request.getFileName(), made).second)
            response.setErrorType(kFileExists);
    });
    on<CFc2csCloseFileMessage, CResFc2csCloseFileMessage>([this](auto& request, auto& response) {
        File* file = fileOf(request, response);
        if (!file) return;
        // Only a repeated closing is refused; another one changes the length.
        if (file->isClosed && file->length == request.getFileLength())
            return response.setErrorType(kFileClosed);
        file->length = request.getFileLength();
        file->isClosed = true;
    });
    on<CFc2csUpdateFileMessage, CResFc2csUpdateFileMessage>([this](auto& request, auto& response) {
        File* file = fileOf(request, response);  // its type stays, whatever the request says
        if (!file) return;
        file->length = request.getFileLength();
        file->modifyTime = request.getModifyTime();
        file->isClosed = true;
    });
    on<CFc2csOpenFileMessage, CResFc2csOpenFileMessage>([this](auto& request, auto& response) {
        File* file = fileOf(request, response);
        if (!file) return;
        response.setBucketId(file->bucketId);
        response.setFileId(file->fileId);
        response.setOffset(file->offset);
        response.setFileLength(file->length);
        response.setFileType(file->type);
        response.setFileClosed(file->isClosed);
    });
    on<CFc2csGetFileInfoMessage, CResFc2csGetFileInfoMessage>(
        [this](auto& request, auto& response) {
            File* file = fileOf(request, response);
            if (!file) return;
            response.setOffset(file->offset);
            response.setFileLength(file->length);
            response.setFileType(file->type);
            response.setFileClosed(file->isClosed);
            response.setCreateTime(file->createTime);
            response.setModifyTime(file->modifyTime);
        });
    on<CFc2csDeleteFileMessage, CResFc2csDeleteFileMessage>([this](auto& request, auto& response) {
        if (fileOf(request, response))
            m_buckets[request.getBucketName()].files.erase(request.getFileName());
    });
    on<CFc2csRenameFileMessage, CResFc2csRenameFileMessage>([this](auto& request, auto& response) {
        Bucket* bucket = bucketOf(request, response);
        if (!bucket) return;
        auto file = bucket->files.extract(request.getOldFileName());
        if (!file) return response.setErrorType(kErrorFileMissing);
        file.key() = request.getNewFileName();
        if (!bucket->files.insert(std::move(file)).inserted) response.setErrorType(kFileExists);
    });
}

void CatalogService::listings() {
    // Names are full ones. A page begins behind the begin name.
    auto list = [this](auto& request, auto& response, auto isWanted) {
        Bucket* bucket = bucketOf(request, response);
        if (!bucket) return;
        std::vector<std::string> names;
        std::vector<ShortFileStatus> statuses;
        for (auto& [fileName, file] : bucket->files) {
            if (names.size() + statuses.size() >= request.getPageSize()) break;
            std::string name = request.getBucketName() + "/" + fileName;
            if (name <= request.getBeginFileName() || !isWanted(name)) continue;
            if (!request.isWantAttr()) {
                names.push_back(name);
                continue;
            }
            ShortFileStatus status;
            status.fileName = name;
            status.fileLength = file.length;
            status.createTime = file.createTime;
            status.modifyTime = file.modifyTime;
            statuses.push_back(status);
        }
        response.setFileNameList(names);
        response.setStatusList(statuses);
    };
    on<CFc2csListFileRangeMessage, CResFc2csListFileRangeMessage>(
        [list](auto& request, auto& response) {
            list(request, response, [&](const std::string& name) {
                return request.getEndFileName().empty() || name <= request.getEndFileName();
            });
        });
    on<CFc2csListFilePrefixMessage, CResFc2csListFilePrefixMessage>(
        [list](auto& request, auto& response) {
            list(request, response, [&](const std::string& name) {
                return name.size() > request.getPrefixName().size() &&
                       name.starts_with(request.getPrefixName());
            });
        });
}
