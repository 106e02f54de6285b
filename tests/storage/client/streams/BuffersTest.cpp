#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <deque>
#include <random>
#include <string>
#include <vector>

#include "storage/client/pools/PieceMgr.h"
#include "storage/client/streams/ReadBuffer.h"
#include "storage/client/streams/WriteBuffer.h"

using namespace Norvale::ZELK;

namespace {

constexpr uint32_t kPiece = 4;
constexpr uint32_t kDepth = 2;
constexpr uint32_t kStrip = kPiece * kDepth;

using Strip = std::vector<DataPiece*>;

std::string content(const Strip& strip) {
    std::string bytes;
    for (const DataPiece* piece : strip) bytes.append(piece->buf, piece->len);
    return bytes;
}

std::string digits(size_t count) {
    std::string text(count, ' ');
    for (size_t i = 0; i < count; i++) text[i] = static_cast<char>('!' + i % 91);
    return text;
}

std::string getData(CReadBuffer& buffer, uint32_t length) {
    std::string bytes(length, '\0');
    bytes.resize(buffer.getData(bytes.data(), length));
    return bytes;
}

// An object that answers strips of `file`, in order.
class Reader {
  public:
    Reader(std::string bytes, uint32_t slots)
        : file(std::move(bytes)), buffer(kPiece, kDepth, slots) {}

    bool request() {
        Strip strip;
        if (m_next >= file.size() || !buffer.getStrip(strip)) return false;
        m_asked.push_back(strip);
        m_next += kStrip;
        return true;
    }
    void answer(bool confirmed = true) {
        uint32_t length = 0;
        for (DataPiece* piece : m_asked.front()) {
            const std::string part = file.substr(std::min(m_answered, file.size()), kPiece);
            memcpy(piece->buf, part.data(), part.size());
            m_answered += part.size();
            length += part.size();
        }
        m_asked.pop_front();
        buffer.putStrip(length, confirmed);
    }
    void giveBack() {
        for (; !m_asked.empty(); m_asked.pop_front()) buffer.putStrip(0, true);
    }
    size_t outstanding() const { return m_asked.size(); }
    // Returns whether the buffer kept what it held.
    bool seek(uint64_t offset) {
        giveBack();
        const uint64_t aligned = offset / kStrip * kStrip;
        m_next = m_answered = buffer.setOffset(aligned, false);
        buffer.getData(nullptr, static_cast<uint32_t>(offset - aligned));
        return m_next != aligned;
    }

    const std::string file;
    CReadBuffer buffer;

  private:
    std::deque<Strip> m_asked;
    size_t m_next = 0;
    size_t m_answered = 0;
};

}  // namespace

TEST(WriteBufferTest, handsOutFullStripsAndWaitsForTheirAnswer) {
    CWriteBuffer buffer(kPiece, kDepth, 4, 1000);
    const std::string data = digits(40);
    EXPECT_EQ(buffer.putData(data.data(), 10), 10u);
    Strip first, second, none;
    ASSERT_TRUE(buffer.getStrip(first));
    EXPECT_EQ(content(first), data.substr(0, 8));
    EXPECT_EQ(first[1]->fileOffset, 1004u);
    EXPECT_FALSE(buffer.getStrip(none));
    EXPECT_FALSE(buffer.empty());

    EXPECT_EQ(buffer.putData(data.data() + 10, 30), 6u);
    EXPECT_EQ(buffer.putData(data.data() + 16, 24), 0u);
    ASSERT_TRUE(buffer.getStrip(second));
    EXPECT_EQ(content(second), data.substr(8, 8));
    EXPECT_TRUE(buffer.empty());
    buffer.setEOF();
    EXPECT_FALSE(buffer.getStrip(none));
    buffer.consume(8);
    buffer.consume(8);
    EXPECT_TRUE(buffer.empty());
}

TEST(WriteBufferTest, theLastStripIsFilledWithEmptyPieces) {
    CWriteBuffer buffer(kPiece, 3, 6);
    buffer.putData("0123456789abcdef", 16);
    Strip full, last, none;
    ASSERT_TRUE(buffer.getStrip(full));
    buffer.consume(12);
    EXPECT_FALSE(buffer.getStrip(none));
    buffer.putData("gh", 2);
    buffer.setEOF();
    buffer.setEOF();
    ASSERT_TRUE(buffer.getStrip(last));
    ASSERT_EQ(last.size(), 3u);
    EXPECT_EQ(content(last), "cdefgh");
    EXPECT_EQ(last[2]->len, 0u);
    EXPECT_NE(last[2]->buf, nullptr);
    EXPECT_FALSE(buffer.getStrip(none));
    buffer.consume(6);
    EXPECT_TRUE(buffer.empty());
}

TEST(ReadBufferTest, stripsThatComeBackShortLeaveNoGap) {
    CReadBuffer buffer(kPiece, kDepth, 8);
    Strip strips[3];
    for (Strip& strip : strips) ASSERT_TRUE(buffer.getStrip(strip));
    buffer.putStrip(0, true);
    memcpy(strips[1][0]->buf, "0123", 4);
    memcpy(strips[1][1]->buf, "45", 2);
    buffer.putStrip(6, true);
    memcpy(strips[2][0]->buf, "6789", 4);
    buffer.putStrip(4, true);
    EXPECT_EQ(getData(buffer, 3), "012");
    EXPECT_EQ(getData(buffer, 100), "3456789");
    EXPECT_EQ(getData(buffer, 1), "");
}

TEST(ReadBufferTest, unconfirmedBytesWaitForLaterOnesOrTheEnd) {
    for (const uint64_t end : {8, 9, 12, 13, 16}) {
        Reader reader(digits(24), 8);
        for (int i = 0; i < 3; i++) ASSERT_TRUE(reader.request());
        reader.answer(false);
        EXPECT_EQ(getData(reader.buffer, 100), "");
        reader.answer(false);
        EXPECT_EQ(getData(reader.buffer, 100), reader.file.substr(0, 8));
        reader.buffer.setClosed(end);
        EXPECT_EQ(getData(reader.buffer, 100), reader.file.substr(8, end - 8));
        reader.giveBack();
        EXPECT_EQ(reader.buffer.setOffset(0, false), end);
        EXPECT_EQ(getData(reader.buffer, 100), reader.file.substr(0, end));
    }
}

TEST(ReadBufferTest, seeksKeepWhatIsStillThere) {
    Reader reader(digits(64), 5);  // 6 pieces
    for (int i = 0; i < 3; i++) ASSERT_TRUE(reader.request());
    EXPECT_FALSE(reader.request());
    for (int i = 0; i < 3; i++) reader.answer();
    EXPECT_EQ(getData(reader.buffer, 24), reader.file.substr(0, 24));
    EXPECT_TRUE(reader.seek(5));
    EXPECT_EQ(getData(reader.buffer, 100), reader.file.substr(5, 19));
    ASSERT_TRUE(reader.request());  // takes the slots of the first strip
    reader.answer();
    EXPECT_TRUE(reader.seek(8));
    EXPECT_EQ(getData(reader.buffer, 100), reader.file.substr(8, 24));
    EXPECT_FALSE(reader.seek(0));
    EXPECT_EQ(getData(reader.buffer, 100), "");
    EXPECT_EQ(reader.buffer.setOffset(0, true), 0u);
}

TEST(ReadBufferTest, anyOrderOfCallsGivesTheFilesBytes) {
    for (unsigned seed = 0; seed < 300; seed++) {
        std::minstd_rand random(seed + 1);
        Reader reader(digits(1 + random() % 150), 1 + random() % 9);
        uint64_t offset = 0;
        for (int step = 0; step < 300; step++) {
            switch (random() % 8) {
                case 0: {
                    const uint64_t target = random() % (reader.file.size() + 1);
                    if (random() % 4 || target / kStrip * kStrip == reader.file.size()) break;
                    reader.seek(target);
                    // What is not there yet is dropped when it comes; here it is sought again.
                    while (reader.request()) reader.answer();
                    reader.seek(target);
                    offset = target;
                    break;
                }
                case 1:
                case 2:
                case 3:
                    reader.request();
                    break;
                case 4:
                case 5:
                    if (reader.outstanding() > 0) reader.answer();
                    break;
                default: {
                    const std::string got = getData(reader.buffer, random() % 20);
                    ASSERT_EQ(got, reader.file.substr(offset, got.size())) << seed << " " << step;
                    offset += got.size();
                }
            }
        }
        while (offset < reader.file.size()) {
            while (reader.outstanding() > 0) reader.answer();
            const std::string got = getData(reader.buffer, 1000);
            ASSERT_TRUE(!got.empty() || reader.request()) << seed;
            ASSERT_EQ(got, reader.file.substr(offset, got.size())) << seed;
            offset += got.size();
        }
    }
}

TEST(BuffersTest, memoryComesWithUseAndReturnsToThePool) {
    CPieceData& pool = *CPieceMgr::instance()->get_mgr(4096);
    {
        CWriteBuffer writer(4096, 1, 100);
        CReadBuffer reader(4096, 2, 100);
        reader.setSize(200);
        writer.setSize(200);
        writer.putData("x", 1);
        Strip strip;
        reader.getStrip(strip);
        EXPECT_EQ(pool.created() - pool.idle(), 3u);
    }
    EXPECT_EQ(pool.created(), pool.idle());
}
