#include "media/avremux/targets/MuxConv.h"

namespace Norvale::Avremux {

bool MuxConv::StreamConv(std::span<const uint8_t> source, const CONV_FRAME_INFO& info) {
    CONV_FRAME_INFO frame = info;
    if (info.eConvFrameType == CONV_T_IFRAME) {
        m_bFindIFrame = true;
        m_nFrameRate = info.frameRate;
    }
    frame.frameRate = m_nFrameRate;
    if (!m_bFindIFrame || info.eConvFrameType == CONV_T_BFRAME) return false;

    const bool isSound = info.eConvFrameType == CONV_T_AUDIO;
    return deliver(isSound ? addSound(source, frame) : addPicture(source, frame));
}

bool MuxConv::deliver(size_t size) {
    if (size == 0) return false;
    Avpack::SGOutputData piece{};
    piece.struct_size = sizeof piece;
    piece.data_pointer = m_buffer.data();
    piece.data_size = static_cast<int32_t>(size);
    piece.offset_type = 1;  // behind the last one
    m_output.write(piece);
    return true;
}

std::span<uint8_t> MuxConv::room(std::span<const uint8_t> frame) {
    // Each unit of a picture may get a header of its own.
    const size_t size = 2 * frame.size() + (64 << 10);
    if (size > m_buffer.size()) m_buffer.resize(size);
    return m_buffer;
}

}  // namespace Norvale::Avremux
