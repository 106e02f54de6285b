#include "media/avsplit/components/FileParserImpl.h"

#include "media/avsplit/components/Answer.h"
#include "media/avsplit/io/FileFactory.h"

namespace Norvale::Avsplit {
namespace {

int64_t attribute(const AttrMap& map, const char* key) {
    auto found = map.find(key);
    return found == map.end() ? 0 : found->second;
}

}  // namespace

Infra::CVersion CFileParserImpl::getVersion() {
    return componentVersion();
}

bool CFileParserImpl::open(const char* file) {
    m_fileName = file ? file : "";
    IFileManipPtr opened = CFileFactory::createFileManipObj(file, READ_ONLY);
    m_fileSize = opened->IsOpen() ? opened->GetSize() : -1;
    return opened->IsOpen() || answer(SP_ERROR_FILE_OPEN);
}

bool CFileParserImpl::close() {
    m_fileSize = -1;
    return answer(m_fpParserImpl.Uninit());
}

bool CFileParserImpl::setExtInfo(const char* type, const void* data, unsigned length) {
    return forwardKey(m_fpParserImpl, type, data, length);
}

bool CFileParserImpl::startParse(Proc proc) {
    m_fpParserImpl.Uninit();  // an earlier parse still calls the old delegate
    m_callBackObj = proc;
    return answer(m_fpParserImpl.Init(m_fileName.c_str(), OnFileIndex, this));
}

bool CFileParserImpl::getProcess(unsigned& percent) {
    int process = 0;
    int result = m_fpParserImpl.GetProcess(&process);
    percent = static_cast<unsigned>(process);
    return answer(result);
}

bool CFileParserImpl::getFileInfo(AttrMap& info) {
    if (m_fileSize < 0) return answer(SP_ERROR_FILE_OPEN);
    info["filelength"] = m_fileSize;
    int process = 0;
    m_fpParserImpl.GetProcess(&process);
    if (process != 100) return true;

    auto count = [&](int flags) {
        int entries = 0;
        m_fpParserImpl.GetIndexCount(flags, &entries);
        return entries;
    };
    constexpr int kVideo =
        SP_INDEX_BIT_FLAG_VIDEO_I | SP_INDEX_BIT_FLAG_VIDEO_P | SP_INDEX_BIT_FLAG_VIDEO_B;
    info["keyframecount"] = count(SP_INDEX_BIT_FLAG_VIDEO_I);
    info["pframecount"] = count(SP_INDEX_BIT_FLAG_VIDEO_P);
    info["bframecount"] = count(SP_INDEX_BIT_FLAG_VIDEO_B);
    info["videocount"] = count(kVideo);
    info["audiocount"] = count(SP_INDEX_BIT_FLAG_AUDIO);
    info["framecount"] = count(kVideo | SP_INDEX_BIT_FLAG_AUDIO | SP_INDEX_BIT_FLAG_DATA);
    return true;
}

bool CFileParserImpl::getFrameDataByIndexInfo(AttrMap& map,
                                              Memory::TSharedPtr<IAvsplitData>& data) {
    SP_INDEX_INFO index{};
    index.frameOffset = attribute(map, "fileoffset");
    index.streamOffset = index.frameOffset + attribute(map, "headerlen");
    SP_FRAME_INFO frame;
    if (int error = m_fpParserImpl.GetFrameByIndex(&index, &frame)) return answer(error);
    data.reset(new CAvsplitDataImpl(CParamsAdapter::TransDataStruct(frame, &index, map)));
    return true;
}

int CFileParserImpl::OnFileIndex(void*, SP_FRAME_INFO* frame, SP_INDEX_INFO* index, int progress,
                                 void* user) {
    return user ? static_cast<CFileParserImpl*>(user)->onIndex(frame, index, progress) : 0;
}

int CFileParserImpl::onIndex(const SP_FRAME_INFO* frame, const SP_INDEX_INFO* index, int progress) {
    if (m_callBackObj.empty()) return 0;
    AttrMap map;
    CAvsplitDataImpl data;
    if (frame) data = CParamsAdapter::TransDataStruct(*frame, index, map);
    map["process"] = progress;
    return m_callBackObj(map, data) ? 0 : -1;
}

}  // namespace Norvale::Avsplit
