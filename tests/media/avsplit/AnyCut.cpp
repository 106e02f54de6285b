#include "tests/media/avsplit/AnyCut.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <random>
#include <sstream>

namespace {

std::vector<uint8_t> copyOf(const unsigned char* data, int64_t size) {
    return data && size > 0 ? std::vector<uint8_t>(data, data + size) : std::vector<uint8_t>();
}

void takeFrames(void* parser, std::vector<OwnedFrame>& frames) {
    SP_FRAME_INFO info;
    while (SP_GetOneFrame(parser, &info) == SP_SUCCESS) frames.push_back(own(info));
}

std::string describe(const std::vector<OwnedFrame>& frames, size_t i) {
    if (i >= frames.size()) return "no frame";
    std::ostringstream text;
    const SP_FRAME_INFO& f = frames[i].info;
    text << "type " << f.frameType << '/' << f.frameSubType << ", codec " << f.frameEncodeType
         << ", " << f.frameLen << " bytes, payload " << f.streamLen << ", number " << f.frameSeq
         << ", " << f.width << 'x' << f.height << '@' << f.frameRate << ", error " << f.errorFlags;
    return text.str();
}

}  // namespace

OwnedFrame own(SP_FRAME_INFO info) {
    OwnedFrame frame;
    frame.frame = copyOf(info.framePointer, info.frameLen);
    frame.stream = copyOf(info.streamPointer, info.streamLen);
    info.framePointer = info.streamPointer = info.extDataPtr = nullptr;
    info.digtalSignatureEncdecDataPtr = info.svacEncryptKeyData = nullptr;
    frame.info = info;
    return frame;
}

bool OwnedFrame::operator==(const OwnedFrame& other) const {
    return std::memcmp(&info, &other.info, sizeof info) == 0 && frame == other.frame &&
           stream == other.stream;
}

std::vector<OwnedFrame> parseInBlocks(int streamType, std::span<const uint8_t> stream,
                                      const std::vector<size_t>& blockSizes) {
    std::vector<OwnedFrame> frames;
    void* parser = SP_CreateAvsplitEx(streamType, 0);
    for (size_t at = 0, i = 0; at < stream.size(); ++i) {
        size_t size = std::min(blockSizes[i % blockSizes.size()], stream.size() - at);
        std::unique_ptr<unsigned char[]> block(new unsigned char[size]);
        std::copy_n(stream.begin() + static_cast<long>(at), size, block.get());
        SP_ParseData(parser, block.get(), static_cast<int>(size));
        takeFrames(parser, frames);
        at += size;
    }
    SP_FlushBuffer(parser);
    takeFrames(parser, frames);
    SP_Destroy(parser);
    return frames;
}

bool beginsAnewWhenCleared(int streamType, std::span<const uint8_t> stream, size_t part) {
    std::vector<uint8_t> bytes(stream.begin(), stream.end());
    std::vector<OwnedFrame> frames;
    void* parser = SP_CreateAvsplitEx(streamType, 0);
    SP_ParseData(parser, bytes.data(), static_cast<int>(part));
    SP_ClearBuffer(parser);
    SP_ParseData(parser, bytes.data(), static_cast<int>(bytes.size()));
    takeFrames(parser, frames);
    SP_FlushBuffer(parser);
    takeFrames(parser, frames);
    SP_Destroy(parser);
    return std::ranges::equal(frames, parseInBlocks(streamType, stream, {stream.size()}), {},
                              &OwnedFrame::stream, &OwnedFrame::stream);
}

std::string differencesByCut(int streamType, std::span<const uint8_t> stream, unsigned seed) {
    std::vector<OwnedFrame> whole = parseInBlocks(streamType, stream, {stream.size()});
    std::mt19937 random(seed);
    std::vector<size_t> odd(61);
    for (size_t& size : odd) size = 1 + random() % (1U << random() % 16);
    std::vector<std::vector<size_t>> cuts = {odd, {1400}};
    if (stream.size() < 200'000) cuts.push_back({1});

    for (const std::vector<size_t>& sizes : cuts) {
        std::vector<OwnedFrame> cut = parseInBlocks(streamType, stream, sizes);
        if (cut == whole) continue;
        size_t i = 0;
        while (i < whole.size() && i < cut.size() && whole[i] == cut[i]) ++i;
        std::ostringstream text;
        text << "Stream type " << streamType << ", frame " << i
             << ".\n  Whole: " << describe(whole, i) << "\n  In blocks of " << sizes[0]
             << (sizes.size() > 1 ? " and so on" : "") << ": " << describe(cut, i) << '\n';
        return text.str();
    }
    return {};
}
