#include "media/avpack/core/Package.h"

#include <algorithm>
#include <new>

#include "media/avpack/core/VideoCodecs.h"

namespace Norvale::Avpack {
namespace {

void* SGMalloc(int size) {
    return new (std::nothrow) uint8_t[static_cast<size_t>(size)];
}

void SGFree(void* block, int) {
    delete[] static_cast<uint8_t*>(block);
}

void SGDataCB(SGOutputData*, void*) {}

}  // namespace

CPackage::CPackage(unsigned type, const SGCreateParam* param)
    : m_nType(type), func_malloc(SGMalloc), func_free(SGFree), func_datacb(SGDataCB) {
    if (!param) return;
    m_pUser = param->user;
    if (param->sg_malloc) func_malloc = param->sg_malloc;
    if (param->sg_free) func_free = param->sg_free;
    if (param->sg_datacb) func_datacb = param->sg_datacb;
}

int CPackage::SetDataCallBack(SGDataCB_t callback, void* user) {
    func_datacb = callback;
    m_pUser = user;
    return SG_ERR_NOERR;
}

int CPackage::Begin() {
    m_begin.reset();
    m_hasPictures = m_missesKeyFrame = false;
    return Init();
}

template <class Write>
int CPackage::withKeyFrame(const SGFrameInfo* frame, Write write) {
    if (!hasBytes(frame) || frame->frame_type != SG_FRAME_TYPE_VIDEO) return write();
    const bool isKey = isKeyPicture(*frame);
    // Other pictures may leave it to their key picture to tell the encoding.
    if ((isKey || frame->frame_encode) && !carries(m_nType, *frame))
        return m_hasPictures ? SG_ERR_NOERR : SG_ERR_ENCODE_UNSUPPORT;
    if (!isKey) return m_missesKeyFrame ? int{SG_ERR_NOERR} : write();
    m_missesKeyFrame = true;  // also when memory runs out on the way
    const int error = write();
    m_missesKeyFrame = error == SG_ERR_MEMORY_OUT;
    m_hasPictures |= error == SG_ERR_NOERR;
    return error;
}

int CPackage::InputFrame(const SGFrameInfo* frame, std::optional<int64_t> sourceTime,
                         int64_t delay) {
    const int64_t begin = m_begin.value_or(sourceTime.value_or(0));
    m_sourceTime = sourceTime;
    if (sourceTime) m_sourceTime = std::max<int64_t>(*sourceTime - begin, 0);
    m_delay = delay;
    m_hasWritten = false;
    const int error = withKeyFrame(frame, [&] { return InputData(frame, 0u); });
    if (m_hasWritten && sourceTime) m_begin = begin;
    return error;
}

int CPackage::InputFrame(const SGFrameInfo* frame, Memory::CPacket& packet) {
    packet.resize(0);
    return withKeyFrame(frame, [&] { return InputData(frame, packet); });
}

int CPackage::InputData(const SGFrameInfo*, Memory::CPacket&) {
    return SG_ERR_PARAM_ERR;
}

int CPackage::SetParam(const void*, int) {
    return SG_ERR_NOERR;
}

int CPackage::GetParam(const void*&, int&) {
    return SG_ERR_NOERR;
}

int CPackage::GetFileHeader(SGOutputData* output) {
    output->data_pointer = nullptr;
    output->data_size = 0;
    output->offset_type = 0;
    output->offset_pos = 0;
    output->offset_pos64 = 0;
    return SG_ERR_NOERR;
}

int32_t CPackage::Deliver(std::span<const uint8_t> bytes, SeekOrigin origin, uint64_t position) {
    SGOutputData output{};
    output.struct_size = sizeof output;
    output.data_pointer = const_cast<uint8_t*>(bytes.data());
    output.data_size = static_cast<int32_t>(bytes.size());
    output.offset_type = static_cast<int32_t>(origin);
    output.offset_pos = static_cast<uint32_t>(position);
    output.offset_pos64 = static_cast<int64_t>(position);
    func_datacb(&output, m_pUser);
    m_hasWritten |= !bytes.empty();
    return output.data_size;
}

bool CPackage::Append(std::span<const uint8_t> bytes, uint64_t& end) {
    const int32_t taken = Deliver(bytes, SeekOrigin::Begin, end);
    if (taken < static_cast<int32_t>(bytes.size())) return false;
    end += static_cast<uint32_t>(taken);
    return true;
}

}  // namespace Norvale::Avpack
