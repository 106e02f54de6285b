#include "tests/storage/cluster/DataNode.h"

#include <algorithm>

#include "storage/messages/Oc2dnGetBlockInfoMessage.h"
#include "storage/messages/Oc2dnHeartBeatMessage.h"
#include "storage/messages/Oc2dnPrepareBlockMessage.h"
#include "storage/messages/Oc2dnReadBlockMessage.h"
#include "storage/messages/Oc2dnWriteBlockMessage.h"
#include "storage/protocol/wire/ErrorCode.h"

using namespace Norvale::ZELK;

DataNode::DataNode() {
    on<COc2dnHeartBeatMessage, CResOc2dnHeartBeatMessage>([](auto&, auto&) {});
    on<COc2dnPrepareBlockMessage, CResOc2dnPrepareBlockMessage>(
        [this](auto& request, auto& response) {
            BlockIndex index;
            request.getBlockIndex(index);
            const bool isNew = request.getPushDataMode() == 0;
            if (!isNew && !m_blocks.count(index)) return response.setErrorType(kErrorBlockMissing);
            Block& block = m_blocks[index];
            if (!isNew && request.getBlockOffset() > block.data.size())
                return response.setErrorType(kErrorReadOffset);
            block.data.resize(isNew ? 0 : request.getBlockOffset());
            block.isClosed = false;
            block.data.reserve(std::min<uint64_t>(request.getBlockSize(), 64 << 20));
        });
    on<COc2dnWriteBlockMessage, CResOc2dnWriteBlockMessage>([this](auto& request, auto& response) {
        BlockIndex index;
        request.getBlockIndex(index);
        auto found = m_blocks.find(index);
        if (found == m_blocks.end()) return response.setErrorType(kErrorBlockMissing);
        Block& block = found->second;
        auto length = static_cast<size_t>(std::max(0, request.getBufferLen()));
        if (length > 0) {
            if (request.getOffset() != block.data.size())
                return response.setErrorType(kErrorReadOffset);
            block.data.append(request.getBuffer(), length);
        }
        if (request.isLastInBlock()) block.isClosed = true;
    });
    on<COc2dnReadBlockMessage, CResOc2dnReadBlockMessage>([this](auto& request, auto& response) {
        BlockIndex index;
        request.getBlockIndex(index);
        auto found = m_blocks.find(index);
        if (found == m_blocks.end()) return response.setErrorType(kErrorBlockMissing);
        const Block& block = found->second;
        size_t offset = std::min<size_t>(request.getStartOffset(), block.data.size());
        size_t length = std::min<size_t>(request.getReadLen(), block.data.size() - offset);
        bool isEnd = block.isClosed && offset + length == block.data.size();
        response.setBuffer(block.data.data() + offset, static_cast<int>(length), isEnd);
        response.getData();  // copies the bytes while the lock is held
    });
    on<COc2dnGetBlockInfoMessage, CResOc2dnGetBlockInfoMessage>(
        [this](auto& request, auto& response) {
            BlockIndex index;
            request.getBlockIndex(index);
            auto found = m_blocks.find(index);
            if (found == m_blocks.end()) return response.setErrorType(kErrorBlockMissing);
            response.setBlockUsedSize(static_cast<uint32_t>(found->second.data.size()));
        });
}

DataNodeId DataNode::id() const {
    DataNodeId result;
    result.addr = "127.0.0.1";
    result.port = port();
    result.storageId = "disk" + std::to_string(port());
    return result;
}

std::map<BlockIndex, DataNode::Block> DataNode::blocks() const {
    std::lock_guard lock(m_mutex);
    return m_blocks;
}

void DataNode::change(const std::function<void(const BlockIndex&, Block&)>& change) {
    std::lock_guard lock(m_mutex);
    for (auto& [index, block] : m_blocks) change(index, block);
}
