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
        m_bytes.insert(m_bytes.end(), piece.begin(), piece.end());
        if (m_bytes.size() <= kLongestFrame) return true;
        Drop();
        return false;
    }
    // What was appended and not taken yet.
    std::span<unsigned char> Bytes() { return m_bytes; }
    std::span<const unsigned char> Bytes() const { return m_bytes; }
    void Drop() { m_bytes.clear(); }

    // Ends a frame. Its bytes stay where they are until Release; the rest begins the next frame.
    std::span<unsigned char> Take(size_t length) {
        std::vector<unsigned char> rest;
        if (!m_spare.empty()) {
            rest = std::move(m_spare.back());
            m_spare.pop_back();
        }
        rest.assign(m_bytes.begin() + static_cast<std::ptrdiff_t>(length), m_bytes.end());
        m_bytes.resize(length);
        m_taken.push_back(std::exchange(m_bytes, std::move(rest)));
        return m_taken.back();
    }
    std::span<unsigned char> Take() { return Take(m_bytes.size()); }

    // The frames that were taken are no longer in use.
    void Release() {
        if (m_taken.empty()) return;
        m_spare = std::move(m_taken);
        m_taken.clear();
    }

  private:
    std::vector<unsigned char> m_bytes;
    std::vector<std::vector<unsigned char>> m_taken;
    std::vector<std::vector<unsigned char>> m_spare;  // storage for frames to come
};

}  // namespace Norvale::Avsplit
