#include "media/avsplit/frontends/FileAnalyzer.h"

#include <algorithm>
#include <new>

#include "media/avsplit/detection/ParserCreator.h"
#include "media/avsplit/framework/LogicData.h"
#include "media/avsplit/io/FileFactory.h"

namespace Norvale::Avsplit {
namespace {

constexpr long kDetectionBlock = 1 << 20;

bool matches(const SP_FRAME_INFO& frame, int flags) {
    if (flags == SP_INDEX_BIT_FLAG_ALL) return true;
    switch (frame.frameType) {
        case SP_FRAME_TYPE_VIDEO:
            switch (frame.frameSubType) {
                case SP_FRAME_SUB_TYPE_VIDEO_I_FRAME:
                    return flags & SP_INDEX_BIT_FLAG_VIDEO_I;
                case SP_FRAME_SUB_TYPE_VIDEO_P_FRAME:
                    return flags & SP_INDEX_BIT_FLAG_VIDEO_P;
                case SP_FRAME_SUB_TYPE_VIDEO_B_FRAME:
                    return flags & SP_INDEX_BIT_FLAG_VIDEO_B;
            }
            return false;
        case SP_FRAME_TYPE_AUDIO:
            return flags & SP_INDEX_BIT_FLAG_AUDIO;
        case SP_FRAME_TYPE_DATA:
            return flags & SP_INDEX_BIT_FLAG_DATA;
    }
    return false;
}

SP_FRAME_INFO withoutPointers(SP_FRAME_INFO frame) {
    frame.streamPointer = frame.framePointer = nullptr;
    frame.digtalSignatureEncdecDataPtr = frame.svacEncryptKeyData = frame.extDataPtr = nullptr;
    return frame;
}

}  // namespace

void CFileAnalyzer::SetSlice(int64_t offset, int64_t size) {
    if (offset < 0 || size < 0) return;
    m_nSliceStartPos = offset;
    m_nSliceLength = size;
}

int CFileAnalyzer::Init(const char* file, fFileIndex callback, void* userData) {
    return Init(SP_STREAM_TYPE_UNKNOWN, file, callback, userData);
}

int CFileAnalyzer::Init(int streamType, const char* file, fFileIndex callback, void* userData) try {
    m_nStreamType = streamType;
    m_pfnFileIndex = callback;
    m_pUserData = userData;
    m_parsed = m_stopped = false;
    m_errorType = SP_SUCCESS;
    m_opFile = CFileFactory::createFileManipObj(file, READ_ONLY);
    if (!m_opFile->IsOpen()) return fail(SP_ERROR_FILE_OPEN);
    if (int error = CreateFileAnalyzer()) return fail(error);
    if (!BeginThread()) return fail(SP_ERROR_THREAD_CREATE_FAILED);
    return SP_SUCCESS;
} catch (const std::bad_alloc&) {
    return fail(SP_ERROR_SYSTEM_OUT_OF_MEMORY);
}

int CFileAnalyzer::CreateFileAnalyzer() {
    if (!m_nStreamType) m_nStreamType = DetectType();
    if (!m_nStreamType) return SP_ERROR_STREAM_NOSUPPORT;
    m_pFileAnalyzer = CParserCreator::CreateFileAnalyzer(static_cast<unsigned>(m_nStreamType));
    if (!m_pFileAnalyzer) return SP_ERROR_STREAM_NOSUPPORT;
    ForwardKey();
    return SP_SUCCESS;
}

int CFileAnalyzer::DetectType() {
    CParserCreator creator;
    CLogicData window;
    auto block = std::make_unique_for_overwrite<unsigned char[]>(kDetectionBlock);
    int type = SP_STREAM_TYPE_UNKNOWN;
    for (long left = m_opFile->GetSize(); !type && left > 0;) {
        long got = m_opFile->ReadFile(block.get(), std::min(kDetectionBlock, left));
        if (got <= 0) break;
        if (window.JoinData(block.get(), static_cast<int>(got))) break;
        type = creator.GetAnalyType(&window);
        left -= got;
    }
    if (!type) {
        window.JoinSaved();
        type = creator.GetAnalyType(&window);
    }
    m_opFile->SetPos(0, SP_FILE_BEGIN);
    return type;
}

void CFileAnalyzer::Stop() {
    m_stopped = true;
    if (m_pFileAnalyzer) m_pFileAnalyzer->StopParse();
}

int CFileAnalyzer::Uninit() {
    Stop();
    CloseThread();
    if (m_opFile) m_opFile->CloseFile();
    m_pfnFileIndex = nullptr;
    {
        std::lock_guard lock(m_csFrameInfo);
        m_index.clear();
        m_mapOffsetToIndex.clear();
    }
    std::lock_guard lock(m_csReadBack);
    m_pFileAnalyzer.reset();
    return SP_SUCCESS;
}

int CFileAnalyzer::InsideThreadProc() {
    const int result = m_errorType = ParseOpenedFile();
    m_parsed = true;
    if (m_pfnFileIndex) m_pfnFileIndex(this, nullptr, nullptr, 100, m_pUserData);
    m_opFile->CloseFile();
    return result;
}

int CFileAnalyzer::ParseOpenedFile() try {
    if (m_nSliceStartPos < 0) return m_pFileAnalyzer->ParseFile(m_opFile, this);
    if (m_nSliceLength < 1) return SP_SUCCESS;
    return m_pFileAnalyzer->ParseSlice(m_opFile, this, m_nSliceStartPos, m_nSliceLength);
} catch (const std::bad_alloc&) {
    return SP_ERROR_SYSTEM_OUT_OF_MEMORY;
}

int CFileAnalyzer::OnIndex(SP_INDEX_INFO* index, SP_FRAME_INFO* frame) {
    if (m_stopped || frame->errorFlags != SP_ERROR_FLAGS_NOERROR) return SP_SUCCESS;
    try {
        std::lock_guard lock(m_csFrameInfo);
        m_index.push_back({*index, withoutPointers(*frame)});
        // Several frames may share an offset: the first is the one that is found by it.
        m_mapOffsetToIndex.emplace_hint(m_mapOffsetToIndex.end(), index->frameOffset,
                                        m_index.size() - 1);
    } catch (const std::bad_alloc&) {
        return SP_ERROR_SYSTEM_OUT_OF_MEMORY;
    }
    int process = 0;
    GetProcess(&process);
    return m_pfnFileIndex ? m_pfnFileIndex(this, frame, index, process, m_pUserData) : SP_SUCCESS;
}

int CFileAnalyzer::GetProcess(int* process) {
    if (!process) return SP_ERROR_PARAMETER;
    if (!m_parsed && m_errorType != SP_ERROR_STREAM_NOSUPPORT && m_pFileAnalyzer)
        return m_pFileAnalyzer->GetProcess(process);
    *process = 100;
    return SP_SUCCESS;
}

int CFileAnalyzer::GetIndexCount(int flags, int* count) {
    if (!count) return SP_ERROR_PARAMETER;
    std::lock_guard lock(m_csFrameInfo);
    *count = static_cast<int>(std::count_if(
        m_index.begin(), m_index.end(),
        [&](const FILE_INDEX_INFO& entry) { return matches(entry.frameInfo, flags); }));
    return SP_SUCCESS;
}

int CFileAnalyzer::GetAllIndex(int flags, SP_INDEX_INFO* indexes, SP_FRAME_INFO* frames,
                               int structCount, int* indexCount) {
    if (!indexCount) return SP_ERROR_PARAMETER;
    int copied = 0;
    std::lock_guard lock(m_csFrameInfo);
    for (const FILE_INDEX_INFO& entry : m_index) {
        if (copied >= structCount) break;
        if (!matches(entry.frameInfo, flags)) continue;
        if (indexes) indexes[copied] = entry.indexInfo;
        if (frames) frames[copied] = entry.frameInfo;
        ++copied;
    }
    *indexCount = copied;
    return SP_SUCCESS;
}

int CFileAnalyzer::GetOneIndex(int position, SP_INDEX_INFO* index, SP_FRAME_INFO* frame) {
    std::lock_guard lock(m_csFrameInfo);
    if (m_index.empty()) return SP_ERROR_LIST_EMPTY;
    if (position < 0 || static_cast<size_t>(position) >= m_index.size())
        return fail(SP_ERROR_INDEX_OUTOFRANGE);
    const FILE_INDEX_INFO& entry = m_index[static_cast<size_t>(position)];
    if (index) *index = entry.indexInfo;
    if (frame) *frame = entry.frameInfo;
    return SP_SUCCESS;
}

bool CFileAnalyzer::FindEntry(int64_t frameOffset, FILE_INDEX_INFO& entry) {
    std::lock_guard lock(m_csFrameInfo);
    auto found = m_mapOffsetToIndex.find(frameOffset);
    if (found == m_mapOffsetToIndex.end()) return false;
    entry = m_index[found->second];
    return true;
}

int CFileAnalyzer::GetFrameByIndex(const SP_INDEX_INFO* index, SP_FRAME_INFO* frame) {
    if (!index || !frame) return fail(SP_ERROR_PARAMETER);
    FILE_INDEX_INFO entry;
    if (!FindEntry(index->frameOffset, entry)) return -1;
    SP_INDEX_INFO place = *index;
    if (place.streamOffset < place.frameOffset ||
        place.streamOffset - place.frameOffset > entry.frameInfo.frameLen)
        place.streamOffset = entry.indexInfo.streamOffset;
    *frame = entry.frameInfo;
    std::lock_guard lock(m_csReadBack);
    return m_pFileAnalyzer->GetFrameByIndex(&place, frame);
}

int CFileAnalyzer::SetExtInfo(unsigned type, const unsigned char* key, int length) {
    if (length < 0 || (!key && length)) return SP_ERROR_PARAMETER;
    std::lock_guard lock(m_csReadBack);
    if (int error = m_aesKey.Init(static_cast<unsigned>(length))) return error;
    m_aesKey.SetData(key, static_cast<unsigned>(length));
    m_nExtInfoType = static_cast<int>(type);
    return ForwardKey();
}

int CFileAnalyzer::ForwardKey() {
    if (m_pFileAnalyzer)
        m_pFileAnalyzer->SetExtInfo(static_cast<unsigned>(m_nExtInfoType), m_aesKey.data(),
                                    static_cast<int>(m_aesKey.size()));
    return SP_SUCCESS;
}

}  // namespace Norvale::Avsplit
