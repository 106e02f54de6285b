#include "media/avsplit/framework/FileParseBase.h"

#include <algorithm>

#include "media/avsplit/io/FileFactory.h"

namespace Norvale::Avsplit {
namespace {
constexpr long kBlockSize = 1 << 20;
}

int CFileParseBase::ParseFile(IFileManipPtr& file, IIndexCallBack* receiver) {
    if (!file) return SP_ERROR_PARAMETER;
    return Parse(*file, receiver, 0, file->GetSize());
}

int CFileParseBase::ParseSlice(IFileManipPtr& file, IIndexCallBack* receiver, long offset,
                               long size) {
    if (!file || offset < 0 || size < 0) return SP_ERROR_PARAMETER;
    long behindOffset = std::max(0L, file->GetSize() - offset);
    if (!file->SetPos(offset, SP_FILE_BEGIN)) return SP_ERROR_FILE_READ;
    return Parse(*file, receiver, offset, std::min(size, behindOffset));
}

int CFileParseBase::Parse(IFileManipulate& file, IIndexCallBack* receiver, int64_t begin,
                          int64_t size) {
    if (m_logicData.Init(kBlockSize) || !m_pAvsplit || m_pAvsplit->Init())
        return SP_ERROR_SYSTEM_OUT_OF_MEMORY;
    m_pIndexCallBack = receiver;
    m_nSliceStartPos = begin;
    m_nFileSize = size;
    m_nCurPos = 0;
    m_fileForReadData =
        CFileParseContext(CFileFactory::createFileManipObj(file.GetFileName(), READ_ONLY), 0);

    int error = ParseBlocks(file);
    bool atEnd = !m_bStopParse && m_nCurPos == size && begin + size == file.GetSize();
    int result = m_bStopParse ? int{SP_SUCCESS} : CloseLastFrames(atEnd);
    m_nCurPos = size;
    return error ? error : result;
}

int CFileParseBase::ParseBlocks(IFileManipulate& file) {
    const long blockSize = std::min<long>(kBlockSize, m_nFileSize);
    auto block = std::make_unique_for_overwrite<unsigned char[]>(static_cast<size_t>(blockSize));
    while (!m_bStopParse && m_nCurPos < m_nFileSize) {
        long got = file.ReadFile(block.get(), std::min<long>(blockSize, m_nFileSize - m_nCurPos));
        if (got <= 0) return SP_ERROR_FILE_READ;
        if (int error = m_logicData.JoinData(block.get(), static_cast<int>(got))) return error;
        m_pAvsplit->ParseData(&m_logicData, this);
        m_nCurPos += got;
    }
    return SP_SUCCESS;
}

// A frame may wait for the beginning of the next one. Where the file goes on, it is incomplete.
int CFileParseBase::CloseLastFrames(bool endOfFile) {
    if (endOfFile) return m_pAvsplit->FlushBuffer(&m_logicData, this);
    // Several formats take these bytes for a frame's end.
    unsigned char closing[] = {0xFF, 0xFF, 0xFF, 0xFF};
    if (int error = m_logicData.JoinData(closing, sizeof closing)) return error;
    return m_pAvsplit->ParseData(&m_logicData, this);
}

SP_INDEX_INFO CFileParseBase::CurrentPlace() const {
    SP_INDEX_INFO place{};
    m_logicData.GetKeyPos(place.streamOffset, place.frameOffset);
    place.streamOffset += m_nSliceStartPos;
    place.frameOffset += m_nSliceStartPos;
    return place;
}

int CFileParseBase::OnFrame(SP_FRAME_INFO* frame) {
    if (!m_pIndexCallBack) return SP_SUCCESS;
    SP_INDEX_INFO place = CurrentPlace();
    return m_pIndexCallBack->OnIndex(&place, frame);
}

int CFileParseBase::GetProcess(int* process) {
    if (!process) return SP_ERROR_PARAMETER;
    int64_t size = m_nFileSize;
    if (size) *process = static_cast<int>(static_cast<double>(m_nCurPos) * 100.0 / size);
    return SP_SUCCESS;
}

int CFileParseBase::StopParse() {
    m_bStopParse = true;
    return SP_SUCCESS;
}

int CFileParseBase::GetFrameByIndex(const SP_INDEX_INFO* index, SP_FRAME_INFO* frame) {
    if (!index || !frame || frame->frameLen <= 0) return SP_ERROR_PARAMETER;
    frame->framePointer = frame->streamPointer = nullptr;
    m_readBack.Clear();
    if (int error = m_readBack.AppendFromFile(index->frameOffset, frame->frameLen)) return error;
    frame->framePointer = m_readBack.Bytes().data();
    frame->streamPointer = frame->framePointer + (index->streamOffset - index->frameOffset);
    return SP_SUCCESS;
}

}  // namespace Norvale::Avsplit
