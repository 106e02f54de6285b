#include "cfgclient/backend/operations/AnswersInOrder.h"

#include <algorithm>
#include <numeric>
#include <optional>
#include <utility>

namespace opt_net {
namespace {

constexpr int kAtOnce = 8;  // candidates; also answers from which the marker is chosen

std::vector<int> numbers(int first, int end) {
    std::vector<int> all(end - first);
    std::iota(all.begin(), all.end(), first);
    return all;
}

}  // namespace

AnswersInOrder::AnswersInOrder(int fileCount)
    : m_fileCount(fileCount), m_asked(numbers(0, fileCount)) {}

std::vector<int> AnswersInOrder::Ask(std::vector<int> files) {
    m_asked.insert(m_asked.end(), files.begin(), files.end());
    return files;
}

std::vector<int> AnswersInOrder::Next() {
    if (m_answers.empty() || m_step == kMarked) return {};
    if (m_step == kAll) return Ask(firstOnesAgain());
    if (m_step == kAgain) return chooseMarker() ? Ask(someCandidates()) : std::vector<int>{};

    const int inARow = markersInARow();
    if (inARow == 0) return {};
    if (inARow == 1) return Ask(someCandidates());
    return Ask(allWithMarker(m_first + inARow - 2));
}

// Those that have been passed, as the agent may be busy with the next one; but enough to choose
// from.
std::vector<int> AnswersInOrder::firstOnesAgain() {
    m_step = kAgain;
    const int known = static_cast<int>(m_answers.size());
    m_late.insert(known);
    const int enough = m_fileCount - known + kAtOnce;
    return numbers(0, std::min(m_fileCount, std::max(known, enough)));
}

// A small one that comes quickly, as it will be asked for often. Behind it there has to be a
// content that doesn't come before it, which ends a row of markers. Both have come again already,
// so that no more of them are on their way.
bool AnswersInOrder::chooseMarker() {
    const auto row = m_answers.begin();
    int known = 1;
    while (!std::equal(row + known, m_answers.end(), row)) ++known;
    const int again = std::min(known, static_cast<int>(m_answers.size()) - known);

    std::optional<std::pair<bool, size_t>> best;
    for (int i = 0; i < again && (i < kAtOnce || !best); ++i) {
        const std::pair cost(m_late.contains(i), row[i]->size());
        if (std::count(row, row + known, row[i]) > 1 || (best && cost >= *best)) continue;
        int behind = i + 1;
        while (behind < again && std::find(row, row + i, row[behind]) != row + i) ++behind;
        if (behind >= again) continue;
        best = cost;
        m_markerContent = row[i];
        m_contentBehind = row[behind];
        m_candidates = numbers(i, behind + m_fileCount - known + 1);
    }
    m_seen = m_answers.size();
    return best.has_value();
}

// Backwards, so that the marker's answers to both questions come in a row.
std::vector<int> AnswersInOrder::someCandidates() {
    m_step = kCandidates;
    m_first = m_end;
    m_end = std::min(m_first + kAtOnce, static_cast<int>(m_candidates.size()));
    if (m_first == m_end) return {};
    std::vector<int> files;
    for (int i = m_end - 1; i >= m_first; --i)
        files.insert(files.end(), i - m_first + 1, m_candidates[i]);
    files.insert(files.end(), m_candidates.begin(), m_candidates.end());
    return files;
}

// 0 as long as nothing has come behind them.
int AnswersInOrder::markersInARow() {
    int count = 0;
    for (size_t i = m_seen; i < m_answers.size(); ++i) {
        if (m_answers[i] == m_markerContent) ++count;
        if (m_answers[i] != m_contentBehind || count == 0) continue;
        m_seen = i;
        return count;
    }
    return 0;
}

std::vector<int> AnswersInOrder::allWithMarker(int place) {
    if (place >= m_end) return {};
    m_step = kMarked;
    m_marker = m_candidates[place];
    m_earlierMarkers = std::ranges::count(m_asked, m_marker);
    std::vector<int> files{m_marker};
    for (int file = 0; file < m_fileCount; ++file) {
        if (file != m_marker) files.push_back(file);
        files.push_back(m_marker);
    }
    // One of these exists: its answer shows that no more markers come.
    files.insert(files.end(), m_candidates.begin() + place + 1, m_candidates.end());
    return files;
}

AnswersInOrder::State AnswersInOrder::Add(const std::string& content) {
    m_answers.push_back(&*m_contents.insert(content).first);
    if (m_step == kMarked) return check();
    if (m_answers.size() < m_asked.size()) return kOpen;
    for (int file = 0; file < m_fileCount; ++file) m_files[file] = m_answers[file];
    return kKnown;
}

AnswersInOrder::State AnswersInOrder::check() {
    const long markers = std::ranges::count(m_answers, m_markerContent) - m_earlierMarkers;
    if (markers <= 0) return kOpen;
    if (markers <= m_fileCount) {
        if (m_answers.back() == m_markerContent) return kOpen;
        const bool isNew = m_files.emplace(markers - 1, m_answers.back()).second;
        return isNew ? kOpen : kContradictory;
    }
    m_files[m_marker] = m_markerContent;
    std::vector<Content> expected;
    for (int file : m_asked)
        if (auto found = m_files.find(file); found != m_files.end())
            expected.push_back(found->second);
    if (m_answers.size() < expected.size()) return kOpen;
    return m_answers == expected ? kKnown : kContradictory;
}

std::map<int, std::string> AnswersInOrder::Files() const {
    std::map<int, std::string> files;
    for (const auto& [file, content] : m_files) files[file] = *content;
    return files;
}

}  // namespace opt_net
