#include "media/avpack/components/FilePackage.h"

#include <algorithm>

#include "media/avpack/Formats.h"
#include "media/avpack/components/Answer.h"
#include "media/avpack/tools/AttrFrame.h"
#include "platform/component/ComponentTypes.h"

namespace Norvale::Avpack {

using Infra::CLfsFile;

CFilePackage::CFilePackage(const Infra::CString& format)
    : m_handle(makeWriter(NameKind::File, format)) {}

Infra::CVersion CFilePackage::getVersion() {
    return componentVersion();
}

bool CFilePackage::open(const char* file) {
    if (!m_handle) return fail(Component::errorInvalidHandle);
    if (!file || !m_file.open(file, CLfsFile::modeWrite | CLfsFile::modeCreate))
        return fail(Component::errorFileOpen);
    if (begin()) return true;
    m_file.close();
    return fail(Component::errorParam);
}

bool CFilePackage::open(Proc proc) {
    if (proc.empty()) return false;
    if (!m_handle) return fail(Component::errorInvalidHandle);
    m_proc = proc;
    return begin() || fail(Component::errorParam);
}

bool CFilePackage::begin() {
    m_isBroken = false;
    m_end = 0;
    m_handle->SetDataCallBack(FileDataCB, this);
    m_isOpen = succeeds([this] { return m_handle->Begin(); }) &&
               succeeds([this] { return m_handle->CreateHeader(nullptr, 0); }) && !m_isBroken;
    return m_isOpen;
}

bool CFilePackage::inputFrame(const void* data, unsigned length, const AttrMap& attributes) {
    if (!m_handle) return fail(Component::errorInvalidHandle);
    const AttrFrame frame(data, length, attributes, AttrFrame::kBitRate);
    bool done = !m_isBroken && succeeds([&] { return m_handle->InputFrame(frame.get()); });
    return (done && !m_isBroken) || fail(Component::errorParam);
}

bool CFilePackage::close() {
    if (!m_handle) return fail(Component::errorInvalidHandle);
    bool done = succeeds([this] { return m_handle->CreateTailer(nullptr, 0); }) || !m_isOpen;
    m_handle->Deinit();
    m_isOpen = false;
    if (m_file.isOpen()) {
        done = m_file.flush() && done;
        m_file.close();
    }
    return (done && !m_isBroken) || fail(Component::errorParam);
}

bool CFilePackage::getbackup(Memory::TSharedPtr<IAvpackData>& data, AttrMap& place) {
    if (!m_handle) return false;
    SGOutputData backup{};
    if (m_handle->GetFileHeader(&backup) <= 0 || !backup.data_pointer || backup.data_size <= 0)
        return false;
    data.reset(new CAvpackDataImpl(backup.data_pointer, static_cast<uint32_t>(backup.data_size)));
    place["seekpos"] = backup.offset_pos64;
    place["seektype"] = backup.offset_type;
    return true;
}

void CFilePackage::FileDataCB(SGOutputData* output, void* user) {
    static_cast<CFilePackage*>(user)->write(*output);
}

void CFilePackage::write(SGOutputData& output) {
    if (m_file.isOpen()) {
        const long place = m_file.seek(output.offset_pos64,
                                       static_cast<CLfsFile::SeekPosition>(output.offset_type));
        // Each piece goes to the system at once: what was recorded outlives this process.
        if (m_file.write(output.data_pointer, output.data_size) == output.data_size &&
            m_file.handOver()) {
            m_end = std::max(m_end, m_file.getPosition());
            return;
        }
        // The file ends with its last whole piece again, which leaves room for an index.
        m_file.truncate(m_end);
        m_file.seek(place, CLfsFile::begin);
        output.data_size = 0;
        m_isBroken = true;
    } else if (!m_proc.empty()) {
        AttrMap place{{"fileoffset", output.offset_pos64}, {"offsettype", output.offset_type}};
        CAvpackDataImpl data(output.data_pointer, static_cast<uint32_t>(output.data_size));
        m_proc(place, data);
    }
}

}  // namespace Norvale::Avpack
