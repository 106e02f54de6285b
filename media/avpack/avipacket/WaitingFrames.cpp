#include "media/avpack/avipacket/WaitingFrames.h"

#include <algorithm>
#include <utility>

namespace Norvale::Avpack {

void WaitingFrames::put(const SGFrameInfo& frame, std::optional<int64_t> time, int64_t duration) {
    const auto bytes = bytesOf(frame);
    std::vector<uint8_t> copy(bytes.begin(), bytes.end());
    if (time) {
        m_now = *time;
        int64_t latest = *time;
        for (auto earlier = m_frames.rbegin(); earlier != m_frames.rend(); ++earlier) {
            if (earlier->info.frame_type != frame.frame_type) continue;
            // Sound that comes at once may be a group, which is told when it begins.
            if (frame.frame_type == SG_FRAME_TYPE_AUDIO &&
                *time - earlier->told.value_or(0) < earlier->duration / 2)
                break;
            latest -= earlier->duration;
            if (earlier->due) earlier->due = std::min(*earlier->due, latest);
        }
    }
    m_frames.push_back({frame, std::move(copy), duration, time, time});
    m_frames.back().info.frame_pointer = m_frames.back().bytes.data();
    m_nBytes += bytes.size();
}

WaitingFrames::Frame WaitingFrames::takeFront() {
    Frame frame = std::move(m_frames.front());
    m_frames.pop_front();
    m_nBytes -= frame.bytes.size();
    return frame;
}

// Frames that come but a quarter faster than usual have caught up after four times the delay.
bool WaitingFrames::hasWaitedFor(int64_t gap) const {
    constexpr int64_t kLongest = 3 * int64_t{Media::kTicksPerSecond};
    constexpr size_t kMostFrames = 1000, kMostBytes = 16 << 20;
    return m_frames.size() > kMostFrames || m_nBytes > kMostBytes ||
           m_now - front().told.value_or(m_now) > std::min(4 * gap, kLongest);
}

}  // namespace Norvale::Avpack
