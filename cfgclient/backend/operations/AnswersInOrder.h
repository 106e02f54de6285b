#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

namespace opt_net {

// Tells which answer is which file when only their order does, and files that the server lacks have
// no answer. More questions settle it. How long an answer takes never does, as a busy agent is as
// silent as one that has nothing to send:
//
// 1. All files are asked for. If as many answers come, these are the files.
// 2. They are asked for again. When the answers begin anew, the first row of them was complete: now
//    it is known how many files are missing, and so which few files an answer may be.
// 3. One whose content is unique becomes the marker. Of the files that it may be, some are asked
//    for once, twice, three times and so on, and then all: how often the content comes in a row
//    tells which file it is.
// 4. All files are asked for with the marker between them. Where nothing comes between two markers,
//    the file is missing.
//
// In the end, the whole row of answers has to be the one that a server with just these files gives.
// One that has a single file, or only equal ones, can't be told from one that is still busy.
class AnswersInOrder {
  public:
    // All files have been asked for, in the order of their numbers: 0, 1, 2 and so on.
    explicit AnswersInOrder(int fileCount);

    // What to ask for when no more answers come; nothing as long as some have to.
    std::vector<int> Next();
    // Has to hear of other questions, too; gives them back.
    std::vector<int> Ask(std::vector<int> files);

    enum State { kOpen, kKnown, kContradictory };
    State Add(const std::string& content);

    // When they are known: the files that the server has.
    std::map<int, std::string> Files() const;

  private:
    using Content = const std::string*;  // the same one for equal contents

    std::vector<int> firstOnesAgain();
    bool chooseMarker();
    std::vector<int> someCandidates();
    int markersInARow();
    std::vector<int> allWithMarker(int place);
    State check();

    const int m_fileCount;
    std::set<std::string> m_contents;
    std::vector<int> m_asked;
    std::vector<Content> m_answers;
    std::set<int> m_late{0};  // places of answers that were waited for
    enum { kAll, kAgain, kCandidates, kMarked } m_step = kAll;

    // The marker is one of the candidates, and so is the file of the answer behind it.
    Content m_markerContent = nullptr, m_contentBehind = nullptr;
    std::vector<int> m_candidates;
    int m_first = 0, m_end = 0;  // those of them that were asked for several times
    size_t m_seen = 0;           // answers before that
    int m_marker = -1;
    long m_earlierMarkers = 0;  // answers with it before those that stand between the files

    std::map<int, Content> m_files;
};

}  // namespace opt_net
