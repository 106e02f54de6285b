#include "media/avsplit/framework/IndexedFile.h"

#include <algorithm>

#include "media/avsplit/io/FileFactory.h"

namespace Norvale::Avsplit {

int IndexedFile::ParseFile(IFileManipPtr& file, IIndexCallBack* receiver) {
    if (!file || !receiver) return SP_ERROR_PARAMETER;
    m_receiver = receiver;
    IFileManipPtr second = CFileFactory::createFileManipObj(file->GetFileName(), READ_ONLY);
    if (!second->IsOpen()) return SP_ERROR_FILE_OPEN;
    m_readBackFile = CFileParseContext(second, 0);
    m_walk = CFileParseContext(file);
    int result = Walk(m_walk);
    m_process = 100;
    return result;
}

int IndexedFile::GetProcess(int* process) {
    if (!process) return SP_ERROR_PARAMETER;
    *process = m_process;
    return SP_SUCCESS;
}

void IndexedFile::SetProcess(int64_t done, int64_t all) {
    if (all > 0) m_process = static_cast<int>(std::clamp<double>(100.0 * done / all, 0, 100));
}

int IndexedFile::StopParse() {
    m_stopped = true;
    return SP_SUCCESS;
}

void IndexedFile::Report(SP_INDEX_INFO& index, SP_FRAME_INFO& frame) {
    if (m_receiver->OnIndex(&index, &frame) < 0) m_wantsBytes = false;
}

int IndexedFile::GetFrameByIndex(const SP_INDEX_INFO* index, SP_FRAME_INFO* frame) {
    if (!index || !frame) return SP_ERROR_PARAMETER;
    frame->framePointer = frame->streamPointer = nullptr;
    m_readBack.Clear();
    int error = ReadFrame(*index, *frame, m_readBack);
    if (error) frame->framePointer = frame->streamPointer = nullptr;
    return error;
}

}  // namespace Norvale::Avsplit
