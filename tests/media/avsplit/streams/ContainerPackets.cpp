#include "tests/media/avsplit/streams/ContainerPackets.h"

#include <gtest/gtest.h>

#include "tests/support/Ffmpeg.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/MediaFile.h"

std::vector<ContainerPacket> packetsOf(const std::string& path, int frameType) {
    const std::string stream = frameType == SP_FRAME_TYPE_VIDEO ? "v:0" : "a:0";
    TempFolder folder;
    ffmpeg("-v error -i " + quoted(path) + " -map 0:" + stream + " -c copy -f data " +
           folder.path("raw"));
    const std::string raw = folder.read("raw");

    std::vector<ContainerPacket> packets;
    auto at = raw.begin();
    for (const ProbeRow& row :
         probe(path, "packet=dts_time,flags,size", "-v error -select_streams " + stream)) {
        if (row.section != "packet") continue;
        const auto end = at + std::stol(row["size"]);
        packets.push_back(
            {row["flags"][0] == 'K', 1000 * std::strtod(row["dts_time"].c_str(), {}), {at, end}});
        at = end;
    }
    EXPECT_TRUE(at == raw.end());
    return packets;
}

void expectPackets(const std::vector<OwnedFrame>& frames, int frameType, const std::string& path,
                   Compare what, size_t front) {
    std::vector<const OwnedFrame*> found;
    for (const OwnedFrame& frame : frames)
        if (frame.info.frameType == frameType && !frame.stream.empty()) found.push_back(&frame);
    const std::vector<ContainerPacket> packets = packetsOf(path, frameType);
    ASSERT_EQ(found.size(), packets.size());
    for (size_t i = 0; i < packets.size() && !testing::Test::HasFailure(); ++i) {
        SCOPED_TRACE(path + ", packet " + std::to_string(i));
        const SP_FRAME_INFO& info = found[i]->info;
        EXPECT_EQ(info.errorFlags, 0);
        EXPECT_EQ(info.frameSeq, static_cast<int>(i) + 1);
        if (frameType == SP_FRAME_TYPE_VIDEO) {
            EXPECT_EQ(info.frameSubType == SP_FRAME_SUB_TYPE_VIDEO_I_FRAME, packets[i].isKey);
        }
        if (what == Compare::kTimes || what == Compare::kTimesAndBytes) {
            EXPECT_NEAR(info.timeStamp, packets[i].time, 1);
        }
        if (what == Compare::kBytes || what == Compare::kTimesAndBytes) {
            const auto& bytes = packets[i].bytes;
            EXPECT_TRUE(std::equal(bytes.begin() + static_cast<long>(front), bytes.end(),
                                   found[i]->stream.begin(), found[i]->stream.end()));
        }
    }
}
