#include "media/avremux/targets/MuxConv.h"

#include <algorithm>

namespace Norvale::Avremux {

// Longer than any source collects sound to send it at once.
constexpr int64_t kPause = Media::kTicksPerSecond * 3 / 2;

bool MuxConv::StreamConv(const SGFrameInfo& frame, Time time, int64_t delay) {
    if (isKeyPicture(frame)) m_bFindIFrame = Avpack::carries(m_container, frame);
    if (!m_bFindIFrame || isLeftOut(frame)) return false;
    if (isSound(frame)) {
        if (isEarly(time, m_begin)) return false;
        m_lastHeard = std::max(m_lastPicture, time);
        if (!m_lastPicture) time.reset();
        if (time) {
            const int64_t sincePicture = *time - *m_lastPicture;
            time = std::max<int64_t>(static_cast<int64_t>(pictureTime()) + sincePicture, 0);
        }
        return deliver(addSound(frame, time));
    }
    // What the encoder still has is heard before a pause, not behind it.
    if (m_lastHeard && *time - *m_lastHeard > kPause) {
        deliver(addLastSound());
        m_lastHeard.reset();
    }
    const int64_t step = m_lastPicture ? *time - *m_lastPicture
                                       : static_cast<int64_t>(Avpack::frameRateOf(frame).timeOf(1));
    const size_t size = addPicture(frame, Media::PictureStep::ofTicks(step, delay));
    if (size) m_lastPicture = time;
    if (!m_begin) m_begin = m_lastPicture;
    return deliver(size);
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
