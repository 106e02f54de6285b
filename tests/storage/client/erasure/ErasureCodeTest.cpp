#include "storage/client/erasure/ErasureCode.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <functional>
#include <memory>
#include <random>
#include <string>
#include <thread>
#include <vector>

#include "storage/client/erasure/JerasureApi.h"
#include "tests/support/Bytes.h"
#include "tests/support/LogCapture.h"

using namespace Norvale::ZELK;

namespace {

// The pieces of one strip, filled with random data.
class Strip {
  public:
    Strip(int dataNum, int parityNum, size_t size)
        : pieces(dataNum + parityNum), m_dataNum(dataNum), m_size(size) {
        std::minstd_rand random(1);
        for (size_t i = 0; i < pieces.size(); i++) {
            m_memory.emplace_back(static_cast<char*>(malloc((size + 15) / 16 * 16)));
            std::generate_n(m_memory[i].get(), size, std::ref(random));
            pieces[i] = {m_memory[i].get(), i < size_t(dataNum) ? pieceValid : pieceLost};
        }
    }

    const tagPieceInfo_t* data() const { return pieces.data(); }
    const tagPieceInfo_t* parity() const { return pieces.data() + m_dataNum; }
    std::string bytes(int i) const { return {m_memory[i].get(), m_size}; }
    std::vector<std::string> all() const {
        std::vector<std::string> result;
        for (size_t i = 0; i < pieces.size(); i++) result.push_back(bytes(i));
        return result;
    }
    void lose(int i) {
        memset(m_memory[i].get(), 0x55, m_size);
        pieces[i].state = pieceLost;
    }
    void setAll(PieceState state) {
        for (tagPieceInfo_t& piece : pieces) piece.state = state;
    }

    std::vector<tagPieceInfo_t> pieces;

  private:
    struct Free {
        void operator()(char* memory) const { free(memory); }
    };

    std::vector<std::unique_ptr<char, Free>> m_memory;
    int m_dataNum;
    size_t m_size;
};

}  // namespace

TEST(ErasureCodeTest, numbersOfPiecesChooseTheAlgorithm) {
    const struct {
        int data, parity, algorithm;
        bool valid;
        const char* log;
    } cases[] = {
        {1, 0, 1, true, "M = 0,is stripe not parity!"},
        {4, 2, 3, true, ""},
        {1, 3, 1, true, ""},
        {2, 4, 1, false, "M < N,is error!"},
        {256, 1, 1, false, "data or parity bigger than 255!"},
        {250, 100, 1, false, "m_matrix is null!"},
        {4, 2, 4, false, "algorithm(4) is larger than maxAlgorithm!"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::to_string(c.data) + "+" + std::to_string(c.parity));
        LogCapture log;
        CErasureCode code;
        EXPECT_EQ(code.init(c.data, c.parity, 16, static_cast<ECAlgorithm>(c.algorithm)), c.valid);
        EXPECT_TRUE(log.has(c.log)) << log.take();
        const Strip strip(1, 1, 16);
        EXPECT_TRUE(c.valid || !code.encode(strip.data(), strip.parity()));
    }
}

TEST(ErasureCodeTest, anyTwoPiecesComeBackWithEitherArithmetic) {
    constexpr int kPieces = 6;
    std::vector<std::string> expected;
    for (const char* version : {"2.0", "1.2"}) {
        JerasureApi::configureJerasureVersion(version);
        CErasureCode code;
        ASSERT_TRUE(code.init(4, 2, 1001, defaultAlgorithm));
        Strip strip(4, 2, 1001);
        ASSERT_TRUE(code.encode(strip.data(), strip.parity()));
        if (expected.empty()) expected = strip.all();
        ASSERT_TRUE(strip.all() == expected) << version;

        for (int first = 0; first < kPieces; first++)
            for (int second = first; second < kPieces; second++) {
                strip.setAll(pieceValid);
                strip.lose(first);
                strip.lose(second);
                ASSERT_TRUE(code.decode(strip.data(), strip.parity()));
                ASSERT_TRUE(strip.all() == expected) << first << " " << second;
            }
        for (int i : {0, 2, 5}) strip.lose(i);
        EXPECT_FALSE(code.decode(strip.data(), strip.parity()));
    }
}

// The parity that every client of a cluster makes; worked out elsewhere, with the rows 1 1 1 1 and
// 1 70 143 200 over the field of the polynomial 0x11D.
TEST(ErasureCodeTest, parityIsThatOfOtherClients) {
    CErasureCode code;
    ASSERT_TRUE(code.init(4, 2, 4, defaultAlgorithm));
    Strip strip(4, 2, 4);
    for (int i = 0; i < 4; i++) memcpy(strip.pieces[i].buffer, &"datanodekeepthem"[4 * i], 4);
    ASSERT_TRUE(code.encode(strip.data(), strip.parity()));
    EXPECT_EQ(strip.bytes(4), bytes("15031019"));
    EXPECT_EQ(strip.bytes(5), bytes("1C43579B"));
}

TEST(ErasureCodeTest, absentPiecesNeedNoBuffer) {
    CErasureCode code;
    ASSERT_TRUE(code.init(4, 2, 64, defaultAlgorithm));
    Strip strip(4, 2, 64);
    for (int i : {2, 3}) memset(strip.pieces[i].buffer, 0, 64);
    ASSERT_TRUE(code.encode(strip.data(), strip.parity()));
    const std::vector<std::string> expected = strip.all();

    for (int i : {2, 3}) strip.pieces[i] = {nullptr, pieceAbsent};
    ASSERT_TRUE(code.encode(strip.data(), strip.parity()));
    EXPECT_EQ(strip.all(), expected);

    // The lost piece comes from either parity piece while the other one was not read.
    for (int absent : {4, 5}) {
        Strip read(4, 2, 64);
        for (int i = 0; i < 6; i++) memcpy(read.pieces[i].buffer, expected[i].data(), 64);
        read.setAll(pieceValid);
        read.lose(1);
        read.pieces[absent] = {nullptr, pieceAbsent};
        ASSERT_TRUE(code.decode(read.data(), read.parity()));
        EXPECT_EQ(read.bytes(1), expected[1]);
    }
}

TEST(ErasureCodeTest, copiesAreMadeFromAnyValidOne) {
    CErasureCode code;
    ASSERT_TRUE(code.init(1, 2, 64, defaultAlgorithm));
    Strip strip(1, 2, 64);
    const std::string expected = strip.bytes(0);
    ASSERT_TRUE(code.encode(strip.data(), strip.parity()));
    strip.pieces[2].state = pieceValid;
    strip.lose(0);
    strip.lose(1);
    ASSERT_TRUE(code.decode(strip.data(), strip.parity()));
    EXPECT_EQ(strip.all(), std::vector<std::string>(3, expected));

    strip.setAll(pieceLost);
    EXPECT_FALSE(code.decode(strip.data(), strip.parity()));
    strip.pieces[1] = {nullptr, pieceValid};
    EXPECT_FALSE(code.decode(strip.data(), strip.parity()));
}

TEST(ErasureCodeTest, rebuildsReadTheFirstUsablePieces) {
    const struct {
        int data, parity;
        uint64_t rebuild, candidate, excluded;
        uint64_t expected;  // 0: not possible
    } cases[] = {
        {4, 2, 0b000001, 0b111110, 0b000000, 0b011110},
        {4, 2, 0b000001, 0b111110, 0b000010, 0b111100},
        {4, 2, 0b000001, 0b111100, 0b000010, 0b111100},  // the excluded one is no candidate
        {4, 2, 0b000011, 0b111100, 0b000100, 0},
        {4, 2, 0b000001, 0b001110, 0b000000, 0},
        {1, 2, 0b001, 0b110, 0b000, 0b100},
        {1, 2, 0b001, 0b010, 0b100, 0b010},
        {1, 2, 0b001, 0b010, 0b010, 0},
    };
    for (const auto& c : cases) {
        CErasureCode code;
        ASSERT_TRUE(code.init(c.data, c.parity, 16, defaultAlgorithm));
        uint64_t result = 0;
        EXPECT_EQ(code.optimizeRecoverPieces(c.rebuild, c.candidate, c.excluded, &result),
                  c.expected != 0);
        EXPECT_EQ(result, c.expected) << c.candidate << " without " << c.excluded;
    }
}

TEST(ErasureCodeTest, objectsCodeInParallel) {
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; i++)
        threads.emplace_back([] {
            for (int round = 0; round < 50; round++) {
                CErasureCode code;
                ASSERT_TRUE(code.init(4, 2, 256, defaultAlgorithm));
                Strip strip(4, 2, 256);
                const std::string expected = strip.bytes(0);
                ASSERT_TRUE(code.encode(strip.data(), strip.parity()));
                strip.setAll(pieceValid);
                strip.lose(0);
                ASSERT_TRUE(code.decode(strip.data(), strip.parity()));
                ASSERT_EQ(strip.bytes(0), expected);
            }
        });
    for (std::thread& thread : threads) thread.join();
}
