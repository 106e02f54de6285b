#include "cfgclient/backend/operations/AnswersInOrder.h"

#include <gtest/gtest.h>

#include <optional>
#include <random>
#include <set>

using opt_net::AnswersInOrder;

namespace {

using Server = std::vector<std::optional<std::string>>;  // the contents; nothing for a missing file

// Lets the agent be silent `percent` of the time, whether it has more to send or not. Gives what is
// found, or nothing when there is no more to ask and to answer.
std::optional<std::map<int, std::string>> find(const Server& server, std::mt19937& random,
                                               unsigned percent) {
    AnswersInOrder order(static_cast<int>(server.size()));
    std::vector<std::string> row;
    auto ask = [&](int file) {
        if (server[file]) row.push_back(*server[file]);
    };
    for (size_t file = 0; file < server.size(); ++file) ask(static_cast<int>(file));
    for (size_t sent = 0;;) {
        if (sent == row.size() || random() % 100 < percent) {
            const std::vector<int> files = order.Next();
            for (int file : files) ask(file);
            if (files.empty() && sent == row.size()) return {};
            continue;
        }
        const AnswersInOrder::State state = order.Add(row[sent++]);
        if (state == AnswersInOrder::kContradictory) return {};
        if (state == AnswersInOrder::kOpen) continue;
        EXPECT_EQ(sent, row.size()) << "an answer is on its way";
        return order.Files();
    }
}

// A missing file and one with another's content leave the same gap in a row of answers.
TEST(AnswersInOrder, NoFileGetsAnothersName) {
    std::mt19937 random(1);
    int unsettled = 0;
    for (int round = 0; round < 20000; ++round) {
        Server server(round % 2 ? 56 : 1 + random() % 6);
        const unsigned missing = random() % 100, contents = 1 + random() % 200;
        std::map<int, std::string> files;
        std::set<std::string> different;
        for (size_t file = 0; file < server.size(); ++file) {
            if (random() % 100 < missing) continue;
            server[file] = std::to_string(random() % contents);
            files[static_cast<int>(file)] = *server[file];
            different.insert(*server[file]);
        }
        const bool isSteady = random() % 2;
        const auto found = find(server, random, isSteady ? 0 : 10);
        ASSERT_EQ(found.value_or(files), files) << "round " << round;
        if (isSteady && different.size() > 20) unsettled += !found;
    }
    EXPECT_EQ(unsettled, 0);
}

}  // namespace
