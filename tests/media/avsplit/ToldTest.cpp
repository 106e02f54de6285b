#include <gtest/gtest.h>

#include "media/avsplit/api/ToldFrame.h"
#include "tests/support/Ffmpeg.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/MediaFile.h"
#include "tests/support/media/Packager.h"

namespace {

using namespace Norvale::Avsplit;

std::vector<Told> picturesOf(std::string stream) {
    std::vector<Told> pictures;
    void* parser = SP_CreateAvsplit(0);
    auto take = [&] {
        SP_FRAME_INFO frame;
        for (Told told; SP_GetToldFrame(parser, &frame, &told) == SP_SUCCESS;)
            if (frame.frameType == SP_FRAME_TYPE_VIDEO && frame.streamLen > 0)
                pictures.push_back(told);
    };
    constexpr size_t kBlock = 5000;
    for (size_t at = 0; at < stream.size(); at += kBlock) {
        SP_ParseData(parser, reinterpret_cast<uint8_t*>(&stream[at]),
                     static_cast<int>(std::min(kBlock, stream.size() - at)));
        take();
    }
    SP_FlushBuffer(parser);
    take();
    SP_Destroy(parser);
    return pictures;
}

// Each picture's own times, as ffmpeg has written them.
TEST(Told, timesAreThePicturesOwn) {
    const struct {
        const char *codec, *format;
        double tolerance;
        size_t leastTold;
    } cases[] = {
        {"libx264", "mpegts", 0, 100},
        {"libx264", "flv", 0.0011, 100},
        {"libx264", "vob", 0, 30},  // a packet of several pictures has one time
        {"mpeg2video -bf 2", "vob", 0, 30},
    };
    TempFolder folder;
    const std::string source = folder.path("source"), copy = folder.path("copy");
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.codec) + " in " + c.format);
        ffmpeg("-v error -f lavfi -i testsrc2=s=160x120:d=4 -c:v " + std::string(c.codec) +
               " -f mpegts " + source);
        ffmpeg("-v fatal -i " + source + " -c copy -f " + c.format + " " + copy);
        const std::vector<Told> pictures = picturesOf(folder.read("copy"));
        const std::vector<ProbeRow> packets = probe(source, "packet=pts_time,dts_time");
        ASSERT_EQ(pictures.size(), packets.size());
        size_t told = 0;
        for (size_t i = 0; i < pictures.size(); ++i) {
            if (!pictures[i].shown) continue;
            ++told;
            const auto since = [&](int64_t time, const char* entry) {
                return double(time - *pictures[0].shown) / 90000 - std::stod(packets[i][entry]) +
                       std::stod(packets[0]["pts_time"]);
            };
            EXPECT_NEAR(since(*pictures[i].shown, "pts_time"), 0, c.tolerance + 1e-6) << i;
            if (!pictures[i].decoded) continue;
            EXPECT_NEAR(since(*pictures[i].decoded, "dts_time"), 0, c.tolerance + 1e-6) << i;
        }
        EXPECT_GE(told, c.leastTold);
    }
}

// AVI files tell times by the number of chunks, of which those that repeat a picture are empty.
TEST(Told, timesOfAviFilesCountRepeatedPictures) {
    TempFolder folder;
    const std::string path = folder.path("a.avi");
    ffmpeg(
        "-v error -f lavfi -i testsrc2=s=160x120:r=30000/1001:d=4 -vf "
        "\"select='not(between(t,1,3))'\" "
        "-fps_mode passthrough -c:v mjpeg " +
        path);
    std::vector<double> times;
    for (const ProbeRow& packet : probe(path, "packet=dts_time,size"))
        if (packet["size"] != "0") times.push_back(std::stod(packet["dts_time"]));
    const std::vector<Told> pictures = picturesOf(folder.read("a.avi"));
    ASSERT_EQ(pictures.size(), times.size());
    EXPECT_GT(times.back(), 3.9);
    for (size_t i = 0; i < times.size(); ++i)
        EXPECT_NEAR(double(*pictures[i].decoded) / 90000, times[i], 1e-4);
}

// The platform's own frames have 16 bits for the milliseconds, and a date.
TEST(Told, timesOfFramesGoOnBehindAnyPause) {
    const std::vector<uint8_t> bytes(5000, 1);
    std::vector<Norvale::Avpack::SGFrameInfo> frames;
    const std::vector<int64_t> times = {1000, 1040, 66540, 66580, 137000, 137040, 4000000};
    for (int64_t time : times) {
        frames.push_back(frameOf(bytes, Norvale::Avpack::SG_FRAME_TYPE_VIDEO, 0));
        frames.back().frame_time = static_cast<uint32_t>(time);
    }
    const std::vector<Told> pictures =
        picturesOf(Packager(Norvale::Avpack::SG_STREAM_TYPE_NAV).write(frames));
    ASSERT_EQ(pictures.size(), times.size());
    for (size_t i = 0; i < times.size(); ++i)
        EXPECT_EQ(*pictures[i].shown - *pictures[0].shown, (times[i] - times[0]) * 90);
}

}  // namespace
