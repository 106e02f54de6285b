#include "media/avremux/targets/MuxConv.h"

namespace Norvale::Avremux {

bool MuxConv::StreamConv(const SGFrameInfo& frame) {
    if (isKeyPicture(frame)) {
        m_bFindIFrame = Avpack::carries(m_container, frame);
        m_nFrameRate = frame.frame_rate;
    }
    if (!m_bFindIFrame || isBPicture(frame)) return false;
    if (isSound(frame)) return deliver(addSound(frame));
    SGFrameInfo picture = frame;
    picture.frame_rate = m_nFrameRate;
    return deliver(addPicture(picture));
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

std::span<uint8_t> MuxConv::room(size_t frameSize) {
    // Each unit of a picture may get a header of its own.
    const size_t size = 2 * frameSize + (64 << 10);
    if (size > m_buffer.size()) m_buffer.resize(size);
    return m_buffer;
}

}  // namespace Norvale::Avremux
