#pragma once

#include <cstddef>
#include <span>
#include <utility>
#include <vector>

#include "media/avsplit/framework/AnalyzerInterfaces.h"

namespace Norvale::Avsplit {

// Puts frames together that a container carries in pieces, and keeps those that were handed out
// until the next call of ParseData.
class FrameCollector {
  public:
    // False, with nothing collected any more, when the frame grows longer than any is.
    bool Append(std::span<const unsigned char> piece) {
        if (m_begin >= Bytes().size()) {  // wins back more room than it moves
            m_bytes.erase(m_bytes.begin(), m_bytes.begin() + static_cast<std::ptrdiff_t>(m_begin));
            m_begin = 0;
        }
        m_bytes.insert(m_bytes.end(), piece.begin(), piece.end());
        if (Bytes().size() <= kLongestFrame) return true;
        Drop();
        return false;
    }
    // What was appended and not taken yet.
    std::span<unsigned char> Bytes() { return std::span(m_bytes).subspan(m_begin); }
    std::span<const unsigned char> Bytes() const { return std::span(m_bytes).subspan(m_begin); }
    void Drop() {
        m_bytes.clear();
        m_begin = 0;
    }

    // Ends a frame. Its bytes stay where they are until Release; the rest begins the next frame.
    std::span<unsigned char> Take(size_t length) {
        const std::span<unsigned char> frame = Bytes().first(length),
                                       rest = Bytes().subspan(length);
        std::vector<unsigned char> copy;
        if (!m_spare.empty()) {
            copy = std::move(m_spare.back());
            m_spare.pop_back();
        }
        if (length < rest.size()) {  // the shorter part is copied
            copy.assign(frame.begin(), frame.end());
            m_begin += length;
            m_taken.push_back(std::move(copy));
            return m_taken.back();
        }
        copy.assign(rest.begin(), rest.end());
        m_begin = 0;
        m_taken.push_back(std::exchange(m_bytes, std::move(copy)));
        return frame;
    }
    std::span<unsigned char> Take() { return Take(Bytes().size()); }

    // The frames that were taken are no longer in use.
    void Release() {
        if (m_taken.empty()) return;
        m_spare = std::move(m_taken);
        m_taken.clear();
    }

  private:
    std::vector<unsigned char> m_bytes;
    size_t m_begin = 0;  // what lies before it was taken
    std::vector<std::vector<unsigned char>> m_taken;
    std::vector<std::vector<unsigned char>> m_spare;  // storage for frames to come
};

}  // namespace Norvale::Avsplit
