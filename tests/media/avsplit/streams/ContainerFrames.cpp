#include "tests/media/avsplit/streams/ContainerFrames.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>

#include "media/avpack/Formats.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/MediaFile.h"

namespace {

std::vector<const OwnedFrame*> framesOf(const std::vector<OwnedFrame>& frames, int type) {
    std::vector<const OwnedFrame*> found;
    for (const OwnedFrame& frame : frames)
        if (frame.info.frameType == type) found.push_back(&frame);
    return found;
}

std::vector<uint8_t> joined(const std::vector<const OwnedFrame*>& frames) {
    std::vector<uint8_t> bytes;
    for (const OwnedFrame* frame : frames)
        bytes.insert(bytes.end(), frame->stream.begin(), frame->stream.end());
    return bytes;
}

void expectTime(const SP_FRAME_INFO& info, const SourceStream& source, size_t i) {
    if (i >= source.times.size() || std::isnan(source.times[i])) return;
    EXPECT_NEAR(info.timeStamp, source.times[i], 1);
}

}  // namespace

void expectPictures(const std::vector<OwnedFrame>& frames, const SourceStream& video, Stamp stamp) {
    const std::vector<const OwnedFrame*> pictures = framesOf(frames, SP_FRAME_TYPE_VIDEO);
    ASSERT_FALSE(pictures.empty());
    EXPECT_EQ(pictures.size(), video.frames.size());
    for (size_t i = 0; i < std::min(pictures.size(), video.frames.size()); ++i) {
        const SP_FRAME_INFO& info = pictures[i]->info;
        const Norvale::Avpack::SGFrameInfo& expected = video.frames[i];
        SCOPED_TRACE("picture " + std::to_string(i));
        EXPECT_EQ(info.frameSubType, static_cast<int>(expected.frame_sub_type));
        // ffmpeg may count the first zero of a start code to the picture before it, and writes some
        // start codes of three bytes where the container had none.
        EXPECT_NEAR(info.streamLen, expected.frame_size, 6);
        EXPECT_EQ(info.width, static_cast<int>(expected.width));
        EXPECT_EQ(info.height, static_cast<int>(expected.heigth));
        EXPECT_EQ(info.frameRate, static_cast<int>(expected.frame_rate));
        EXPECT_EQ(info.frameSeq, pictures[0]->info.frameSeq + static_cast<int>(i));
        EXPECT_EQ(info.errorFlags, 0);
        if (stamp == Stamp::kOwn) expectTime(info, video, i);
        if (stamp == Stamp::kNext) expectTime(info, video, std::min(i + 1, video.times.size() - 1));
        if (testing::Test::HasFailure()) return;  // the others will fail alike
    }
    const std::vector<uint8_t> bytes = joined(pictures);
    if (bytes == video.bytes) return;
    TempFolder folder;
    const std::string path = folder.write("raw", {bytes.begin(), bytes.end()});
    EXPECT_EQ(decodedPictures(path, "-v error "), video.decoded);
}

void expectSound(const std::vector<OwnedFrame>& frames, const SourceStream& sound, Stamp stamp) {
    const std::vector<const OwnedFrame*> pieces = framesOf(frames, SP_FRAME_TYPE_AUDIO);
    ASSERT_FALSE(pieces.empty());
    const std::vector<uint8_t> bytes = joined(pieces);
    EXPECT_TRUE(bytes == sound.bytes) << bytes.size() << " bytes for " << sound.bytes.size();

    // The time of a piece is that of the first frame that begins in it.
    std::vector<std::pair<const SP_FRAME_INFO*, size_t>> timed;
    size_t frame = 0, frameStart = 0, pieceEnd = 0;
    int number = pieces[0]->info.frameSeq;
    for (const OwnedFrame* piece : pieces) {
        EXPECT_EQ(piece->info.errorFlags, 0);
        EXPECT_EQ(piece->info.frameSeq, number++);
        while (frameStart < pieceEnd) frameStart += sound.frames.at(frame++).frame_size;
        pieceEnd += piece->stream.size();
        if (frameStart < pieceEnd) timed.emplace_back(&piece->info, frame);
    }
    for (size_t i = 0; i < timed.size() && !testing::Test::HasFailure(); ++i) {
        SCOPED_TRACE("sound " + std::to_string(i));
        const size_t next = std::min(i + 1, timed.size() - 1);
        if (stamp == Stamp::kOwn) expectTime(*timed[i].first, sound, timed[i].second);
        if (stamp == Stamp::kNext) expectTime(*timed[i].first, sound, timed[next].second);
    }
}

std::vector<uint8_t> packed(const char* name,
                            const std::vector<Norvale::Avpack::SGFrameInfo>& frames) {
    using namespace Norvale::Avpack;
    std::vector<uint8_t> stream;
    auto writer = makeWriter(NameKind::Stream, name);
    for (const SGFrameInfo& frame : frames) {
        Norvale::Memory::CPacket packet(frame.frame_size * 2 + (1 << 16));
        EXPECT_EQ(writer->InputData(&frame, packet), SG_ERR_NOERR);
        stream.insert(stream.end(), packet.getBuffer(), packet.getBuffer() + packet.size());
    }
    return stream;
}
