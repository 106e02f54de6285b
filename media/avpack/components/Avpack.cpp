#include "media/avpack/components/Avpack.h"

#include "media/avpack/Formats.h"
#include "media/avpack/components/Answer.h"
#include "media/avpack/rtppacket/RtpParams.h"
#include "media/avpack/tools/AttrFrame.h"
#include "platform/component/ComponentTypes.h"

namespace Norvale::Avpack {
namespace {
constexpr std::string_view kExtensionData = "rtp_extension_data";
constexpr std::string_view kCustomData = "rtp_custom_data";
}  // namespace

CAvpack::CAvpack(const Infra::CString& container)
    : m_handle(makeWriter(NameKind::Stream, container)) {
    if (!m_handle) return;
    m_handle->SetDataCallBack(StreamDataCB, this);
    m_handle->Begin();
}

CAvpack::~CAvpack() {
    if (m_handle) m_handle->Deinit();
}

Infra::CVersion CAvpack::getVersion() {
    return componentVersion();
}

void CAvpack::StreamDataCB(SGOutputData* output, void* user) {
    auto& self = *static_cast<CAvpack*>(user);
    const auto size = static_cast<uint32_t>(output->data_size);
    self.m_output.insert(self.m_output.end(), output->data_pointer, output->data_pointer + size);
    self.m_pieces.push_back(size);
}

void CAvpack::dropPieces() {
    m_output.clear();
    m_pieces.clear();
    m_piecesTaken = m_bytesTaken = 0;
}

bool CAvpack::inputFrame(const void* data, unsigned length, const AttrMap& attributes) {
    if (!m_handle) return false;
    dropPieces();
    const AttrFrame frame(data, length, attributes, AttrFrame::kBitRate);
    return succeeds([&] { return m_handle->InputFrame(frame.get()); }) ||
           fail(Component::errorParam);
}

bool CAvpack::getPacket(Memory::TSharedPtr<IAvpackData>& piece) {
    if (m_piecesTaken == m_pieces.size()) return fail(Component::errorNoOutPut);
    const uint32_t size = m_pieces[m_piecesTaken++];
    piece.reset(new CAvpackDataImpl(m_output.data() + m_bytesTaken, size));
    m_bytesTaken += size;
    return true;
}

bool CAvpack::inputFrameEx(const void* data, unsigned length, const AttrMap& attributes,
                           Memory::CPacket& packet) {
    if (!m_handle || !packet.valid()) return false;
    dropPieces();
    const AttrFrame frame(data, length, attributes, AttrFrame::kForeignStream);
    return succeeds([&] { return m_handle->InputFrame(frame.get(), packet); }) ||
           fail(Component::errorParam);
}

CRtpPacket* CAvpack::rtp() const {
    const bool isRtp = m_handle && m_handle->type() == SG_STREAM_TYPE_RTP;
    return isRtp ? static_cast<CRtpPacket*>(m_handle.get()) : nullptr;
}

bool CAvpack::setParam(const Infra::CString& key, int64_t value) {
    if (rtp()) setRtpParam(*rtp(), key, value);
    return m_handle != nullptr;
}

bool CAvpack::getParam(const Infra::CString& key, int64_t& value) {
    if (rtp()) getRtpParam(*rtp(), key, value);
    return m_handle != nullptr;
}

bool CAvpack::setExtInfo(const Infra::CString& key, const void* data, unsigned length) {
    if (!rtp()) return m_handle != nullptr;
    if (key == kCustomData) return rtp()->AppendHeader(data, length);
    if (key == kExtensionData) return rtp()->SetParam(data, static_cast<int>(length)) == 0;
    return true;
}

bool CAvpack::getExtInfo(const Infra::CString& key, Memory::TSharedPtr<IAvpackData>& data) {
    if (rtp() && key == kExtensionData) {
        const void* extension;
        int length;
        rtp()->GetParam(extension, length);
        data.reset(new CAvpackDataImpl(extension, static_cast<uint32_t>(length)));
    }
    return m_handle != nullptr;
}

}  // namespace Norvale::Avpack
