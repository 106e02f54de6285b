#include "storage/client/objects/DataNodeClient.h"

#include <cerrno>

#include "storage/client/session/Answer.h"
#include "storage/messages/Oc2dnGetBlockInfoMessage.h"
#include "storage/protocol/runtime/Log.h"
#include "storage/protocol/runtime/SdkStat.h"

namespace Norvale::ZELK {

namespace {

constexpr uint32_t kTimeout = 2000;  // milliseconds
constexpr int kAttempts = 2;

}  // namespace

CDataNodeClient::CDataNodeClient(const std::string& address, uint16_t port)
    : m_address(address.c_str(), port) {}

CDataNodeClient::~CDataNodeClient() {
    if (!m_stream) return;
    m_stream->close();
    m_closed.pend();
}

bool CDataNodeClient::connectDataNode() {
    for (int attempt = 0; attempt < kAttempts; ++attempt) {
        auto stream = std::make_unique<CStream>();
        stream->setConnectOption(kTimeout, true);
        if (stream->connect({&CDataNodeClient::connectCallback, this}, &m_address) == 0) {
            m_stream = std::move(stream);
            return true;
        }
        char text[64] = "";
        m_address.GetIpStr(text, sizeof text);
        zelkLogWarn("[CDataNodeClient:%s:%d] failed %u to connect to DataNode[%s, %u] err:%d.\n",
                    __func__, __LINE__, attempt, text, m_address.GetPort(), errno);
    }
    return false;
}

int CDataNodeClient::getBlockInfo(const BlockIndex& blockIndex, uint32_t& usedSize) {
    if (!m_stream && !connectDataNode()) return -1;
    TSmartObjectPtr request(new COc2dnGetBlockInfoMessage(++m_sequence));
    request->setBlockIndex(blockIndex);
    PacketPtr response;
    if (m_stream->call(request, &response, kTimeout) != 0) {
        zelkLogWarn("[CDataNodeClient::%s:%d] stream.call failed\n", __func__, __LINE__);
        CSdkStat::instance()->incDnTimeoutCnt();
        return -1;
    }
    if (int code = errorOf<CResOc2dnGetBlockInfoMessage>(response, 0); code != 0) {
        zelkLogWarn("[CDataNodeClient::%s:%d] response pack error, error type:%d.\n", __func__,
                    __LINE__, code);
        return -1;
    }
    usedSize = static_cast<const CResOc2dnGetBlockInfoMessage&>(*response).getBlockUsedSize();
    return 0;
}

void CDataNodeClient::connectCallback(int event, PacketPtr) {
    if (event == StreamClosed) m_closed.post();
}

}  // namespace Norvale::ZELK
