#include "media/common/SoundJoiner.h"

#include <gtest/gtest.h>

#include "media/common/Adts.h"

namespace {

using namespace Norvale::Media;

// A frame of AAC, 44.1 kHz and stereo, whose header claims so many bytes more than there are.
std::string aac(size_t size, char content, size_t excess = 0) {
    std::string frame(size, content);
    const AdtsHeader head{1, 4, 2, static_cast<uint16_t>(size + excess)};
    head.write(reinterpret_cast<uint8_t*>(frame.data()));
    return frame;
}

struct Pieces {
    const char* what;
    std::vector<std::string> pieces;
    std::vector<std::string> frames;
};

TEST(SoundJoiner, GivesWholeFrames) {
    const std::string a = aac(100, 'a'), b = aac(200, 'b'), c = aac(300, 'c'), d = aac(90, 'd'),
                      all = a + b + c + d;
    const std::string claims = aac(100, 'e', 50), plain(2000, 'p'),
                      looksSo = "so" + a.substr(0, 7) + "sound",
                      loud = std::string(20000, 'l') + a.substr(0, 50);
    const auto cutAt = [&](std::vector<size_t> places) {
        std::vector<std::string> pieces;
        size_t begin = 0;
        for (const size_t place : places) {
            pieces.push_back(all.substr(begin, place - begin));
            begin = place;
        }
        pieces.push_back(all.substr(begin));
        return pieces;
    };
    const Pieces cases[] = {
        {"alone", {a, b, c}, {a, b, c}},
        {"several at once", {a + b, c + d}, {a, b, c, d}},
        {"cut in a frame", cutAt({150, 610}), {a, b, c, d}},
        {"cut in a header", cutAt({103, 305}), {a, b, c, d}},
        {"pieces of a frame", cutAt({100, 110, 200, 350, 351}), {a, b, c, d}},
        {"joined in a frame", {all.substr(50, 200), all.substr(250)}, {b, c, d}},
        {"joined in a frame, one in each piece",
         {"end" + a.substr(0, 60), a.substr(60) + b},
         {a, b}},
        {"pieces of a frame, from within one",
         {all.substr(30, 40), all.substr(70, 40), all.substr(110, 90), all.substr(200)},
         {all.substr(30, 40), b, c, d}},
        {"a piece is missing",
         {a + b.substr(0, 50), c + d, a},
         {a, b.substr(0, 50) + c.substr(0, 150), d, a}},
        {"damaged between", {a + "noise" + b.substr(0, 150), b.substr(150) + c + d}, {a, b, c, d}},
        {"a damaged length", {a + aac(100, 'e', 5000) + b + c + d}, {a, b, c, d}},
        {"without headers", {"plain", "sound"}, {"plain", "sound"}},
        {"like a header by chance", {looksSo, plain, looksSo}, {looksSo, plain, looksSo}},
        {"too much to wait for more", {loud, loud}, {loud, loud}},
        {"wrong headers", {claims, claims}, {claims, claims}},
    };
    for (const auto& [what, pieces, frames] : cases) {
        SoundJoiner joiner;
        std::vector<std::string> joined;
        for (const std::string& piece : pieces) {
            const std::span bytes(reinterpret_cast<const uint8_t*>(piece.data()), piece.size());
            const JoinedSound sound = joiner.join(SoundKind::Aac, bytes);
            for (const SoundFrame& frame : sound.frames)
                joined.emplace_back(frame.bytes.begin(), frame.bytes.end());
        }
        EXPECT_EQ(joined, frames) << what;
    }
}

}  // namespace
