#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <set>
#include <utility>
#include <vector>

namespace opt_net {

// A file that the server has, and the size by which its answers can be told from all others.
struct MarkerFile {
    int file;
    uint64_t size;
};

// Finds a marker among files of which it isn't known which ones the server has, when the answers
// don't tell whose they are either: asks for a few, and behind their answers for each again. The
// one that brings a known size once more is the marker.
class MarkerSearch {
  public:
    // With the sizes of all files that the server has.
    MarkerSearch(int fileCount, std::vector<uint64_t> sizes)
        : m_fileCount(fileCount), m_sizes(std::move(sizes)) {}

    // What to ask for, when no more answers come; empty when all were tried.
    std::vector<int> next() {
        constexpr int kAtOnce = 3;
        if (!m_seen.empty() && m_again > m_first) return {--m_again};
        m_seen.clear();
        std::vector<int> files;
        for (m_first = m_end; m_end < std::min(m_first + kAtOnce, m_fileCount); ++m_end)
            files.push_back(m_end);
        m_again = m_end;
        return files;
    }

    // For the size of each answer.
    std::optional<MarkerFile> look(uint64_t size) {
        if (std::ranges::count(m_sizes, size) != 1 || m_seen.insert(size).second) return {};
        return MarkerFile{m_again, size};
    }

  private:
    const int m_fileCount;
    const std::vector<uint64_t> m_sizes;
    int m_first = 0, m_end = 0;  // the few that were asked for
    int m_again = 0;             // the last one that was asked for again
    std::set<uint64_t> m_seen;   // unique sizes of their answers
};

}  // namespace opt_net
