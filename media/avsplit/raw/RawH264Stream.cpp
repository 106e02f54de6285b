#include "media/avsplit/raw/RawH264Stream.h"

#include <algorithm>

#include "media/avsplit/raw/RawPicture.h"

namespace Norvale::Avsplit {
namespace {
enum UnitType { kSlice = 1, kIdrSlice = 5, kSequenceSet = 7 };
constexpr int kWholeFrame = 3;  // both fields
constexpr int kStartCode = 3, kLongStartCode = 4;
constexpr int kHeaderBytes = 256;  // what the header readers look at
}  // namespace

int CRawH264Stream::ParseData(CLogicData* window, IFrameCallBack* receiver) {
    if (!window || !receiver) return SP_ERROR_PARAMETER;
    if (m_h265Stream) return m_h265Stream->ParseData(window, receiver);
    m_pFrameCallBack = receiver;
    DoInit();
    return Walk(window);
}

int CRawH264Stream::FlushBuffer(CLogicData* window, IFrameCallBack* receiver) {
    if (!window || !receiver) return SP_ERROR_PARAMETER;
    if (!m_h265Stream) {
        m_pFrameCallBack = receiver;
        window->JoinSaved();
        int result = Walk(window);
        if (!m_h265Stream) {
            window->DropSaved();
            return result;
        }
    }
    return m_h265Stream->FlushBuffer(window, receiver);
}

int CRawH264Stream::Walk(CLogicData* window) {
    int from = window->Searched();
    if (from == 0) m_at = {};
    for (;; from += kStartCode) {
        int code = findStartCode(*window, from);
        if (window->Size() - code <= kStartCode) {  // no more, or without its unit's type
            from = std::max(from, std::min(code, window->Size() - (kStartCode - 1)));
            break;
        }
        bool longCode = code - 1 > m_at.unitHead && window->GetByte(code - 1) == 0;
        int begin = longCode ? code - 1 : code;
        if (m_at.accessUnit < 0)
            m_at.accessUnit = begin;
        else if (!EndUnit(window, begin))
            return SP_ERROR_SYSTEM_OUT_OF_MEMORY;
        if (IsH265(*window)) {
            m_h265Stream = std::make_unique<CRawH265Stream>();
            return window->SetCurParseIndex(m_at.h265Sets);
        }
        m_at.unit = begin;
        m_at.unitHead = code + kStartCode;
        m_at.unitType = window->GetByte(m_at.unitHead) & 0x1F;
        from = code;
    }
    OnOneParseOver();
    if (!window->AtEnd()) return Save(window, from);
    if (m_at.unit >= 0 && EndUnit(window, window->Size()) && m_at.pictureStructure)
        Deliver(window, window->Size());
    return SP_SUCCESS;
}

// Whether the last two units are the parameter sets that H.265 begins with. Units of H.264 have no
// such headers.
bool CRawH264Stream::IsH265(const CLogicData& window) {
    constexpr int kVideoSet = 0x4001, kH265SequenceSet = 0x4201;
    if (m_at.unit < 0) return false;
    const int header = window[m_at.unitHead] << 8 | window[m_at.unitHead + 1];
    if (header == kH265SequenceSet && m_at.h265Sets >= 0) return true;
    m_at.h265Sets = header == kVideoSet ? m_at.unit : -1;
    return false;
}

// Keeps the open access unit from three bytes before it on; without one, what may be the beginning
// of a start code. What never ends is no access unit, but may show that the one before is complete.
int CRawH264Stream::Save(CLogicData* window, int searched) {
    if (window->Size() == 0) return SP_SUCCESS;
    window->SetSearched(0);
    if (m_at.accessUnit >= 0 && searched - m_at.accessUnit > kLongestFrame) {
        if (!EndUnit(window, window->Size())) return SP_ERROR_SYSTEM_OUT_OF_MEMORY;
        m_at = {};
    }
    int keep = m_at.accessUnit < 0 ? window->Size() - kLongStartCode : m_at.accessUnit - kStartCode;
    keep = std::max(0, keep);
    if (m_at.accessUnit >= 0) {
        window->SetSearched(searched);
        m_at.accessUnit -= keep;
        m_at.unit -= keep;
        m_at.unitHead -= keep;
        if (m_at.pictureEnd >= 0) m_at.pictureEnd -= keep;
        if (m_at.h265Sets >= 0) m_at.h265Sets -= keep;
    }
    return window->SetCurParseIndex(keep);
}

// The last unit found ends: it may show that the picture before it is complete.
bool CRawH264Stream::EndUnit(CLogicData* window, int end) {
    bool isSlice = m_at.unitType == kSlice || m_at.unitType == kIdrSlice;
    if (!isSlice && m_at.pictureStructure == kWholeFrame)
        Deliver(window, m_at.unit);
    else if (!isSlice && m_at.pictureStructure && m_at.pictureEnd < 0)
        m_at.pictureEnd = m_at.unit;
    if (!isSlice && m_at.unitType != kSequenceSet) return true;

    int size = std::min(end - m_at.unit, kHeaderBytes);
    const unsigned char* unit = window->GetData(m_at.unit, size);
    if (!unit) return false;
    if (isSlice) {
        h264Slice slice;
        m_h264ESParser.ParseSlice(unit, static_cast<unsigned>(size), slice);
        // Only a sequence set tells whether there are fields, and most streams have none.
        if (m_sps.width == 0) slice.picture_structure = kWholeFrame;
        if (slice.first_mb_in_slice == 0) OnFirstSlice(window, slice);
    } else {
        m_h264ESParser.ParseSPS(unit, static_cast<unsigned>(size), m_sps);
    }
    return true;
}

void CRawH264Stream::OnFirstSlice(CLogicData* window, const h264Slice& slice) {
    int structure = static_cast<int>(slice.picture_structure);
    bool isSecondField = m_at.pictureStructure &&
                         m_at.pictureStructure + structure == kWholeFrame &&
                         slice.frame_num == m_at.frameNumber;
    if (isSecondField) {
        m_at.pictureStructure = kWholeFrame;
        m_at.pictureEnd = -1;
        return;
    }
    if (m_at.pictureStructure) Deliver(window, m_at.unit);
    m_at.pictureStructure = structure;
    m_at.frameNumber = slice.frame_num;
    m_nFrameType = static_cast<int>(slice.frame_type);
}

// Ends the open picture in front of `nextUnit`, or of the units that lie between. What follows it
// begins the next access unit.
void CRawH264Stream::Deliver(CLogicData* window, int nextUnit) {
    int end = m_at.pictureEnd < 0 ? nextUnit : m_at.pictureEnd;
    SP_FRAME_INFO frame{};
    if (m_at.pictureStructure != kWholeFrame) frame.errorFlags = SP_ERROR_FLAGS_FRAME_HALF_BAKED;
    frame.frameLen = end - m_at.accessUnit;
    if (frame.frameLen <= kLongestFrame && BuildFrame(window, m_at.accessUnit, frame)) {
        window->SetKeyPos(m_at.accessUnit, m_at.accessUnit);
        DoCallBack(&frame);
    }
    m_at.accessUnit = end;
    m_at.pictureStructure = 0;
    m_at.pictureEnd = -1;
}

bool CRawH264Stream::BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    if (!describePicture(*window, frameStart, frame.frameLen, frame)) return false;
    frame.frameSubType = m_nFrameType;
    frame.frameEncodeType = SP_ENCODE_VIDEO_NV_H264;
    frame.streamType = GetType();
    frame.frameSeq = ++m_frameHelper.m_nVideoFrameNumber;
    frame.width = static_cast<int>(m_sps.width);
    frame.height = static_cast<int>(m_sps.height);
    frame.frameRate = static_cast<int>(m_sps.framerate);
    return true;
}

}  // namespace Norvale::Avsplit
