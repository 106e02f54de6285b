#include "media/hevc/HevcParser.h"

#include <gtest/gtest.h>

#include <map>
#include <memory>
#include <random>
#include <sstream>
#include <vector>

#include "tests/support/Ffmpeg.h"
#include "tests/support/TempFolder.h"

namespace {

// The frame in an allocation of its own size, so that the address sanitizer sees any read
// beyond it.
int parseFrame(void* handle, std::string_view bytes, T_NVPS_FRAME_INFO& info) {
    auto exact = std::make_unique<uint8_t[]>(bytes.size());
    std::copy(bytes.begin(), bytes.end(), exact.get());
    T_NVPS_INPUT_PARAM input = {static_cast<uint32_t>(bytes.size()), exact.get()};
    return HevcParserOneFrame(handle, &input, &info);
}

struct Handle {
    void* const parser = HevcParserOpen();
    ~Handle() { HevcParserClose(parser); }
};

struct Picture {
    int width, height;
    char kind;
    bool operator==(const Picture&) const = default;
};
void PrintTo(const Picture& picture, std::ostream* out) {
    *out << picture.width << "x" << picture.height << " " << picture.kind;
}

// One stream with its frames in stream order and what ffprobe says about each.
struct Stream {
    std::string bytes;
    std::vector<std::pair<size_t, size_t>> frames;  // position and size
    std::vector<Picture> pictures;

    std::string_view frame(size_t i) const {
        return std::string_view(bytes).substr(frames[i].first, frames[i].second);
    }
};

Stream encode(const TempFolder& folder, const std::string& source, const std::string& parameters,
              const std::string& options = "") {
    const std::string path = folder.path("a.hevc");
    ffmpeg("-f lavfi -i testsrc2=" + source + " " + options +
           " -c:v libx265 -preset ultrafast -x265-params log-level=error:pools=1:frame-threads=1:" +
           parameters + " " + path);
    std::map<size_t, std::pair<size_t, Picture>> found;
    std::istringstream lines(ffprobe("frame=pkt_pos,pkt_size,width,height,pict_type", path));
    for (std::string line; std::getline(lines, line);) {
        size_t position, size;
        Picture picture;
        if (sscanf(line.c_str(), "%zu,%zu,%d,%d,%c", &position, &size, &picture.width,
                   &picture.height, &picture.kind) == 5)
            found[position] = {size, picture};
    }
    Stream stream{folder.read("a.hevc"), {}, {}};
    for (const auto& [position, frame] : found) {
        stream.frames.emplace_back(position, frame.first);
        stream.pictures.push_back(frame.second);
    }
    return stream;
}

TEST(HevcParser, ReadsWhatFfprobeReads) {
    struct {
        std::string source, parameters, options;
        int rate;
    } cases[] = {
        // A size that is cropped in the stream, several slices, B frames.
        {"size=426x242:rate=30000/1001", "keyint=9:bframes=3:b-pyramid=1:slices=3", "", 30},
        {"size=1366x768:rate=50", "keyint=7:bframes=2:open-gop=1:repeat-headers=1:aud=1", "", 50},
        {"size=200x202:rate=15", "scaling-list=default:bframes=4:ctu=16", "-pix_fmt yuv444p10", 15},
        {"size=200x202:rate=12", "keyint=10:bframes=0:ref=5", "-pix_fmt yuv422p", 12},
        {"size=322x242:rate=10", "bframes=1", "-vf setsar=7/6 -colorspace bt709 -color_trc bt709",
         10},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.source + " " + c.parameters);
        TempFolder folder;
        Stream stream = encode(folder, c.source, c.parameters, "-frames:v 16 " + c.options);
        ASSERT_EQ(stream.frames.size(), 16u);
        Handle handle;
        for (size_t i = 0; i < stream.frames.size(); ++i) {
            T_NVPS_FRAME_INFO info;
            ASSERT_EQ(parseFrame(handle.parser, stream.frame(i), info), 0) << i;
            EXPECT_EQ((Picture{info.PicWidth, info.PicHeight, "BPI"[info.Frame_type]}),
                      stream.pictures[i])
                << i;
            EXPECT_EQ(info.Frame_rate, c.rate);
        }
    }
}

TEST(HevcParser, KeepsTheParameterSetsOfItsStream) {
    TempFolder folder;
    Stream small = encode(folder, "size=320x240:rate=25", "bframes=0", "-frames:v 3");
    Stream large = encode(folder, "size=640x480:rate=50", "bframes=0", "-frames:v 3");
    Handle handle, other;
    T_NVPS_FRAME_INFO info;
    EXPECT_LT(parseFrame(handle.parser, small.frame(1), info), 0) << "no parameter sets yet";
    EXPECT_EQ(info.PicWidth, 0);
    EXPECT_EQ(info.Frame_type, -1);

    // The sets of the next picture may travel at the end of a frame: they do not describe it.
    ASSERT_EQ(
        parseFrame(handle.parser, std::string(small.frame(0)) + std::string(large.frame(0)), info),
        0);
    EXPECT_EQ(info.PicWidth, 320);
    ASSERT_EQ(parseFrame(handle.parser, large.frame(1), info), 0);
    EXPECT_EQ(info.PicWidth, 640);
    EXPECT_EQ(info.Frame_rate, 50);
    EXPECT_LT(parseFrame(other.parser, large.frame(1), info), 0);

    // Parameter sets alone: no picture, but its size.
    constexpr std::string_view kFirstPicture("\0\0\1\x28", 4);
    std::string_view sets = small.frame(0).substr(0, small.frame(0).find(kFirstPicture));
    EXPECT_LT(parseFrame(handle.parser, sets, info), 0);
    EXPECT_EQ(info.PicWidth, 320);
    EXPECT_EQ(info.Frame_type, -1);
}

TEST(HevcParser, SurvivesDamagedStreams) {
    TempFolder folder;
    Stream stream = encode(folder, "size=322x242:rate=25",
                           "bframes=2:scaling-list=default:slices=2", "-frames:v 8");
    std::mt19937 random(3);
    Handle handle;
    T_NVPS_FRAME_INFO info;
    std::string_view head = stream.frame(0).substr(0, 200);
    for (size_t size = 0; size < head.size(); ++size)
        parseFrame(handle.parser, head.substr(0, size), info);
    for (int round = 0; round < 20000; ++round) {
        std::string frame(stream.frame(random() % stream.frames.size()).substr(0, 300));
        for (unsigned count = 1 + random() % 6; count > 0; --count)
            frame[random() % frame.size()] = static_cast<char>(random());
        if (parseFrame(handle.parser, frame, info) == 0) {
            ASSERT_GT(info.PicWidth, 0);
            ASSERT_GT(info.PicHeight, 0);
            ASSERT_TRUE(info.Frame_type >= 0 && info.Frame_type <= 2);
        }
    }
}

}  // namespace
