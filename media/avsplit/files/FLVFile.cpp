#include "media/avsplit/files/FLVFile.h"

#include <algorithm>

#include "media/avsplit/framework/FrameHelper.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {

namespace {

std::span<uint8_t> rebuild(const FlvPayload& payload, const SP_FRAME_INFO& frame,
                           std::span<uint8_t> data, Media::LinkedBuffer& copies) {
    const int type = frame.frameEncodeType;
    const bool isAvc = frame.frameType == SP_FRAME_TYPE_VIDEO && type == SP_ENCODE_VIDEO_NV_H264;
    const bool isAac = frame.frameType == SP_FRAME_TYPE_AUDIO && type == SP_ENCODE_AUDIO_AAC;
    const int head = isAvc ? kFlvAvcHead : isAac ? kFlvAacHead : kFlvDataHead;
    if (std::ssize(data) <= head) return {};
    data = data.subspan(static_cast<size_t>(head));
    if (isAvc) return payload.Picture(data, isKeyFrame(frame), copies);
    return isAac ? payload.AacFrame(data, copies) : data;
}

}  // namespace

int CFLVFile::OnFrame(SP_FRAME_INFO* frame) {
    {
        std::lock_guard lock(m_changesLock);
        if (m_changes.empty() || m_changes.back().payload != m_payload)
            m_changes.push_back({CurrentPlace().frameOffset, m_payload});
    }
    return CFileParseBase::OnFrame(frame);
}

FlvPayload CFLVFile::PayloadAt(int64_t frameOffset) {
    std::lock_guard lock(m_changesLock);
    const auto next = std::ranges::upper_bound(m_changes, frameOffset, {}, &Change::frameOffset);
    return next == m_changes.begin() ? FlvPayload() : std::prev(next)->payload;
}

int CFLVFile::GetFrameByIndex(const SP_INDEX_INFO* index, SP_FRAME_INFO* frame) {
    if (!index || !frame) return SP_ERROR_PARAMETER;
    frame->framePointer = frame->streamPointer = nullptr;
    frame->streamLen = 0;
    m_linkBuffer.Clear();
    m_readBack.Clear();
    if (frame->frameLen <= 0) return SP_SUCCESS;  // a configuration

    if (int error = m_readBack.AppendFromFile(index->frameOffset, kFlvTagHead)) return error;
    const auto size = static_cast<int>(Media::readBe24(m_readBack.Bytes().data() + 1));
    if (int error = m_readBack.AppendFromFile(index->frameOffset + kFlvTagHead, size)) return error;
    const std::span<uint8_t> bytes = rebuild(PayloadAt(index->frameOffset), *frame,
                                             m_readBack.Bytes().subspan(kFlvTagHead), m_linkBuffer);
    if (bytes.empty()) return SP_ERROR_FILE_READ;
    frame->framePointer = frame->streamPointer = bytes.data();
    frame->frameLen = static_cast<int>(bytes.size());
    return SP_SUCCESS;
}

}  // namespace Norvale::Avsplit
