#include "media/avsplit/framework/LogicData.h"

#include <gtest/gtest.h>

#include <random>
#include <string>

#include "media/avsplit/include/avsplit.h"

namespace Norvale::Avsplit {
namespace {

// A caller's block in an allocation of its own, so that the sanitizer sees every byte too far.
class Block {
  public:
    explicit Block(std::string_view text)
        : m_bytes(new unsigned char[text.size()]), m_size(static_cast<int>(text.size())) {
        std::copy(text.begin(), text.end(), m_bytes.get());
    }
    int joinTo(CLogicData& window) { return window.JoinData(m_bytes.get(), m_size); }

  private:
    std::unique_ptr<unsigned char[]> m_bytes;
    int m_size;
};

std::string textOf(const CLogicData& window) {
    std::string text;
    for (int i = 0; i < window.Size(); ++i) text += static_cast<char>(window[i]);
    return text;
}

// Bytes that GetData handed out, with what they must go on to say.
struct Handed {
    unsigned char* data;
    std::string text;
    bool isUnchanged() const {
        return std::string_view(reinterpret_cast<char*>(data), text.size()) == text;
    }
};

// Random passes against a plain string: the window shows kept and new bytes in order, and what it
// handed out stays readable until the next block, across growth, saving and a flush.
TEST(LogicData, keepsWhatItHandedOutUntilTheNextBlock) {
    std::mt19937 random(7);
    auto below = [&](size_t n) { return n ? static_cast<int>(random() % n) : 0; };
    CLogicData window;
    ASSERT_EQ(window.Init(0), 0);
    std::string expected;  // the window
    int64_t consumed = 0;

    for (int pass = 0; pass < 2000; ++pass) {
        std::string next(static_cast<size_t>(below(pass % 50 ? 60 : 70'000)), '\0');
        for (char& c : next) c = static_cast<char>(random());
        auto block = std::make_unique<Block>(next);
        ASSERT_EQ(block->joinTo(window), 0);
        expected += next;
        ASSERT_EQ(window.Size(), static_cast<int>(expected.size()));
        int64_t stream, frame;
        window.SetKeyPos(5, 3);
        window.GetKeyPos(stream, frame);
        ASSERT_EQ(frame, consumed + 3);
        ASSERT_EQ(stream, consumed + 5);

        std::vector<Handed> handed;
        int saved = -1;
        auto read = [&] {
            for (int i = 0; i < 8 && !expected.empty(); ++i) {
                int from = below(expected.size()), length = below(expected.size() - from + 1);
                handed.push_back({window.GetData(from, length), expected.substr(from, length)});
                ASSERT_NE(handed.back().data, nullptr);
                if (below(4) == 0) {  // the last one counts
                    saved = below(expected.size());
                    ASSERT_EQ(window.SetCurParseIndex(saved), 0);
                }
            }
        };
        read();
        for (const Handed& bytes : handed) ASSERT_TRUE(bytes.isUnchanged());
        auto drop = [&](std::string& text) {
            size_t gone = saved < 0 ? text.size() : static_cast<size_t>(saved);
            consumed += static_cast<int64_t>(gone);
            text.erase(0, gone);
        };
        if (pass % 7 == 0) {
            drop(expected);
            window.JoinSaved();
            ASSERT_TRUE(window.AtEnd());
            ASSERT_EQ(textOf(window), expected);
            saved = -1;
            read();
            for (const Handed& bytes : handed) ASSERT_TRUE(bytes.isUnchanged());
        }
        drop(expected);
        unsigned char* rest;
        int size;
        ASSERT_EQ(window.GetRemainData(&rest, &size), 0);
        block.reset();  // the caller's block is gone: what was saved is the window's own
        ASSERT_EQ(std::string(reinterpret_cast<char*>(rest), static_cast<size_t>(size)), expected);
    }
}

TEST(LogicData, refusesWhatLiesOutside) {
    CLogicData window;
    window.Init(0);
    EXPECT_EQ(window.SetCurParseIndex(0), SP_ERROR_SYSTEM_OUT_OF_MEMORY);  // no block yet
    EXPECT_EQ(window.JoinData(nullptr, 4), SP_ERROR_SYSTEM_OUT_OF_MEMORY);
    Block block("abcdef");
    EXPECT_EQ(block.joinTo(window), 0);
    EXPECT_EQ(window.JoinData(reinterpret_cast<unsigned char*>(&block), -1), SP_ERROR_PARAMETER);
    EXPECT_EQ(textOf(window), "abcdef");

    struct {
        int from, length;
    } outside[] = {{-1, 2}, {0, -1}, {0, 7}, {5, 2}, {6, 0}, {1, INT_MAX}};
    for (auto [from, length] : outside) EXPECT_EQ(window.GetData(from, length), nullptr) << from;
    EXPECT_EQ(window[6], 0);
    EXPECT_EQ(window[-1], 0);
    unsigned short value;
    EXPECT_FALSE(window.GetShortValue(5, value));
    EXPECT_TRUE(window.GetShortValue(4, value));
    EXPECT_EQ(value, 'e' << 8 | 'f');

    EXPECT_EQ(window.SetCurParseIndex(2), 0);
    EXPECT_EQ(window.SetCurParseIndex(6), SP_ERROR_PARAMETER);  // and all of it counts as read
    Block next("xyz");
    next.joinTo(window);
    EXPECT_EQ(textOf(window), "xyz");
    int64_t stream, frame;
    window.SetKeyPos(1, 0);
    window.GetKeyPos(stream, frame);
    EXPECT_EQ(frame, 6);
}

TEST(LogicData, findsStartCodesAcrossItsParts) {
    const std::string stream("ab\0\0\1cd\0\0\1", 10);
    for (size_t cut = 0; cut <= stream.size(); ++cut) {
        CLogicData window;
        window.Init(0);
        Block first(stream.substr(0, cut)), second(stream.substr(cut));
        first.joinTo(window);
        window.SetCurParseIndex(0);
        second.joinTo(window);
        EXPECT_EQ(findStartCode(window, 0), 2) << cut;
        EXPECT_EQ(findStartCode(window, 3), 7) << cut;
        EXPECT_EQ(findStartCode(window, 8), 10) << cut;
    }
}

}  // namespace
}  // namespace Norvale::Avsplit
