#include "media/avsplit/vendors/HikPrivateStream.h"

#include <algorithm>

#include "media/avsplit/tools/Convert.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {
namespace {

using Media::fourcc;
using Media::readBe32;
using Media::readLe;

constexpr int kFileHead = sizeof(HIK_FILE_HEADER);
constexpr int kGroupHead = sizeof(HIK_GROUP_HEADER);
constexpr int kBlockHead = sizeof(HIK_BLOCK_HEADER);
constexpr int kBehindBlock = 28;  // bytes that must have come before a block is taken for whole

constexpr int kCount = 0x1000;  // is added to counts
constexpr uint32_t kNotInterlaced = 0x20;

enum BlockType : uint16_t {
    kAudio = 0x1001,
    kAudio2 = 0x1002,
    kVideoI = 0x1003,
    kVideoP = 0x1004,
    kVideoB = 0x1005,
};

bool isVideo(uint16_t blockType) {
    return blockType >= kVideoI && blockType <= kVideoB;
}

// The recorders write it in either byte order.
bool isFileHead(uint32_t id) {
    return id == fourcc("HKH4") || id == fourcc("4HKH") || id == fourcc("HSM4") ||
           id == fourcc("4MSH");
}

int countOf(uint32_t field) {
    return std::max(0, static_cast<int>(field & 0xFFFF) - kCount);
}

void setAudioCodec(uint32_t code, SP_FRAME_INFO& frame) {
    switch (code & 0xFFFF) {
        case 0x1000:
        case 0x1001:
            frame.frameEncodeType = SP_ENCODE_MS_ADPCM;
            break;
        case 0x1002:
        case 0x7290:
            frame.frameEncodeType = SP_ENCODE_AUDIO_G729;
            break;
        case 0x1011:
        case 0x1012:
        case 0x1013:
            frame.frameEncodeType = SP_ENCODE_AUDIO_G722_1;
            frame.audioBitrate = 16000 + ((code & 0xFFFF) - 0x1011) * 8000;
            break;
        case 0x2000:
            frame.frameEncodeType = SP_ENCODE_AUDIO_MP3;
            break;
        case 0x3000:
            frame.frameEncodeType = SP_ENCODE_AUDIO_AMR;
            break;
        case 0x7110:
            frame.frameEncodeType = SP_ENCODE_AUDIO_G711U;
            break;
        case 0x7111:
            frame.frameEncodeType = SP_ENCODE_AUDIO_G711A;
            break;
        case 0x7231:
            frame.frameEncodeType = SP_ENCODE_AUDIO_G723;
            break;
    }
}

}  // namespace

int CHikPrivateStream::ParseData(CLogicData* window, IFrameCallBack* receiver) {
    if (!window || !receiver) return SP_ERROR_PARAMETER;
    return Scan(window, receiver);
}

int CHikPrivateStream::FlushBuffer(CLogicData* window, IFrameCallBack* receiver) {
    if (!window || !receiver) return SP_ERROR_PARAMETER;
    window->JoinSaved();
    int result = Scan(window, receiver);
    window->DropSaved();
    return result;
}

int CHikPrivateStream::Scan(CLogicData* window, IFrameCallBack* receiver) {
    const int size = window->Size();
    int at = 0;
    while (at + 4 <= size) {
        const uint32_t id = window->GetIntValue(at);
        const bool isFile = isFileHead(id);
        if (!isFile && id != 0x01000000) {
            at = findNonZero(*window, at + 1);  // no identifier begins with 0
            continue;
        }
        const unsigned char* head = window->GetData(at, isFile ? kFileHead : kGroupHead);
        if (!head) return window->SetCurParseIndex(at);
        if (isFile) {
            PreParse(readLe<HIK_FILE_HEADER>(head));
            at += kFileHead;
        } else if (!ReadGroupHeader(head)) {
            ++at;
        } else {
            if (!FindBlocks(window, at)) return window->SetCurParseIndex(at);
            for (int block : m_blocks) Deliver(window, at + block, receiver);
            at += m_groupEnd;
        }
    }
    return at < size ? window->SetCurParseIndex(at) : int{SP_SUCCESS};
}

void CHikPrivateStream::PreParse(const HIK_FILE_HEADER& file) {
    m_fileHeader = file;
    const uint32_t id = file.start_code;
    const bool isH264 = id == fourcc("HKH4") || id == fourcc("4HKH");
    m_nVideoEncodeType = isH264 ? int{SP_ENCODE_VIDEO_HIK_H264} : int{SP_ENCODE_VIDEO_MPEG4};
    m_audioFormat = {};
    m_audioFormat.channels = countOf(file.channels);
    m_audioFormat.bitsPerSample = file.bits_per_sample;
    m_audioFormat.samplesPerSec = static_cast<int>(file.samples_per_sec);
    setAudioCodec(file.audio_type, m_audioFormat);
}

bool CHikPrivateStream::ReadGroupHeader(const unsigned char* bytes) {
    const auto group = readLe<HIK_GROUP_HEADER>(bytes);
    if (!isHikGroupHeader(group, m_nWidth, m_nHeight, m_fileHeader ? &*m_fileHeader : nullptr))
        return false;
    m_CurGroupHeader = group;
    return true;
}

// Looks for as many blocks as the group has, from where the pass before stopped. What lies between
// them is passed over.
bool CHikPrivateStream::FindBlocks(CLogicData* window, int group) {
    if (group != 0 || window->Searched() == 0) {
        m_blocks.clear();
        m_blocksEnd = m_groupEnd = kGroupHead;
    }
    const int behind = window->AtEnd() ? 0 : kBehindBlock;
    const int size = window->Size() - group;
    while (static_cast<int>(m_blocks.size()) < countOf(m_CurGroupHeader.block_number)) {
        const unsigned char* head = window->GetData(group + m_groupEnd, kBlockHead);
        if (head) {
            const auto block = readLe<HIK_BLOCK_HEADER>(head);
            if (!isHikBlockHeader(block, m_nWidth, m_nHeight)) {
                ++m_groupEnd;
                continue;
            }
            const int64_t end = int64_t{m_groupEnd} + kBlockHead + block.block_size;
            if (end + behind <= size) {
                m_blocks.push_back(m_groupEnd);
                m_blocksEnd = m_groupEnd = static_cast<int>(end);
                continue;
            }
        }
        if (window->AtEnd()) {
            m_groupEnd = size;
            return true;
        }
        if (m_groupEnd - m_blocksEnd > kLongestFrame) return true;  // the next block won't come
        window->SetSearched(group + m_groupEnd);
        return false;
    }
    return true;
}

void CHikPrivateStream::Deliver(CLogicData* window, int at, IFrameCallBack* receiver) {
    const unsigned char* head = window->GetData(at, kBlockHead);
    if (!head) return;
    const auto block = readLe<HIK_BLOCK_HEADER>(head);
    const bool isAudio = block.block_type == kAudio || block.block_type == kAudio2;
    if (!isAudio && !isVideo(block.block_type)) return;

    SP_FRAME_INFO frame{};
    if (isAudio) frame = m_audioFormat;
    frame.streamType = GetType();
    frame.streamLen = static_cast<int>(block.block_size);
    frame.frameLen = kBlockHead + frame.streamLen;
    frame.framePointer = window->GetData(at, frame.frameLen);
    if (!frame.framePointer) return;
    frame.streamPointer = frame.framePointer + kBlockHead;
    DescribePicture(block, frame);
    frame.frameTime = CSPConvert::DateTimeToSPTime(m_CurGroupHeader.watermark);
    if (isAudio) {
        frame.frameType = SP_FRAME_TYPE_AUDIO;
        frame.frameSeq = ++m_nAudioFrameNumber;
    } else {
        frame.frameType = SP_FRAME_TYPE_VIDEO;
        frame.frameSubType = block.block_type - kVideoI;
        frame.frameEncodeType = m_nVideoEncodeType;
        frame.frameSeq = ++m_nVideoFrameNumber;
        // Pictures of the maker's own coding are decoded with the block's head.
        if (frame.streamLen < 4 || readBe32(frame.streamPointer) != 1) {
            frame.streamPointer = frame.framePointer;
            frame.streamLen = frame.frameLen;
        }
    }
    window->SetKeyPos(at + (frame.streamPointer - frame.framePointer), at);
    receiver->OnFrame(&frame);
}

void CHikPrivateStream::DescribePicture(const HIK_BLOCK_HEADER& block, SP_FRAME_INFO& frame) {
    frame.width = static_cast<int>(m_nWidth);
    frame.height = static_cast<int>(m_nHeight);
    frame.frameRate = countOf(m_CurGroupHeader.frame_rate);
    frame.deinterlace = block.flags & kNotInterlaced ? SP_DEINTERLACE_PAIR : SP_DEINTERLACE_NONE;
}

int CHikPrivateStream::ParseData(SP_INDEX_INFO* index, SP_FRAME_INFO* frame) {
    if (!index || !frame || !frame->framePointer || frame->frameLen < kGroupHead)
        return SP_ERROR_PARAMETER;
    const int head = ReadGroupHeader(frame->framePointer) ? kGroupHead : 0;
    if (frame->frameLen - head < kBlockHead) return SP_ERROR_PARAMETER;
    const auto block = readLe<HIK_BLOCK_HEADER>(frame->framePointer + head);
    if (!isHikBlockHeader(block, m_nWidth, m_nHeight)) return SP_ERROR_PARAMETER;
    if (!isVideo(block.block_type)) return SP_SUCCESS;

    frame->frameType = SP_FRAME_TYPE_VIDEO;
    frame->frameSubType = block.block_type - kVideoI;
    frame->frameEncodeType = SP_ENCODE_VIDEO_HIK_H264;
    frame->frameSeq = ++m_nVideoFrameNumber;
    frame->streamPointer = frame->framePointer + head;
    frame->streamLen = frame->frameLen - head;
    DescribePicture(block, *frame);
    return SP_SUCCESS;
}

}  // namespace Norvale::Avsplit
