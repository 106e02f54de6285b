#include "media/avsplit/framework/IndexedFile.h"

#include <algorithm>
#include <array>

#include "media/avsplit/io/FileFactory.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {

int IndexedFile::ParseFile(IFileManipPtr& file, IIndexCallBack* receiver) {
    if (!file || !receiver) return SP_ERROR_PARAMETER;
    m_receiver = receiver;
    IFileManipPtr second = CFileFactory::createFileManipObj(file->GetFileName(), READ_ONLY);
    if (!second->IsOpen()) return SP_ERROR_FILE_OPEN;
    m_readBackFile = CFileParseContext(second, 0);
    m_walk = CFileParseContext(file, m_window);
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

int64_t IndexedFile::FindCode(CFileParseContext& file, int64_t from,
                              std::span<const uint32_t> codes) const {
    std::array<bool, 256> begins{};
    for (uint32_t code : codes) begins[code >> 24] = true;
    std::array<uint8_t, 16 << 10> block;
    while (!m_stopped) {
        const long got = file.ReadAt(from, block.data(), block.size());
        if (got < 4) break;
        for (long i = 0; i + 4 <= got; ++i) {
            if (!begins[block[static_cast<size_t>(i)]]) continue;
            const uint32_t code = Media::readBe32(&block[static_cast<size_t>(i)]);
            if (std::ranges::find(codes, code) != codes.end()) return from + i;
        }
        from += got - 3;
    }
    return -1;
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
