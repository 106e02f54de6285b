#include "tests/media/avsplit/files/IndexedFrames.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>
#include <random>

#include "media/avsplit/detection/ParserCreator.h"
#include "media/avsplit/io/FileFactory.h"
#include "tests/support/TempFolder.h"

using namespace Norvale::Avsplit;

IndexedFrames::IndexedFrames(int streamType, const std::string& path)
    : m_analyzer(CParserCreator::CreateFileAnalyzer(static_cast<unsigned>(streamType))) {
    IFileManipPtr file = CFileFactory::createFileManipObj(path.c_str(), READ_ONLY);
    result = m_analyzer->ParseFile(file, this);
}

int IndexedFrames::OnIndex(SP_INDEX_INFO* place, SP_FRAME_INFO* frame) {
    index.push_back(*place);
    frames.push_back(own(*frame));
    return 0;
}

int IndexedFrames::read(size_t i, SP_FRAME_INFO& frame) {
    frame = frames[i].info;
    return m_analyzer->GetFrameByIndex(&index[i], &frame);
}

std::vector<OwnedFrame> IndexedFrames::readAll() {
    std::vector<size_t> order(frames.size());
    std::iota(order.begin(), order.end(), 0);
    std::shuffle(order.begin(), order.end(), std::mt19937(1));
    std::vector<OwnedFrame> read(frames.size());
    for (size_t i : order) {
        SP_FRAME_INFO frame;
        EXPECT_EQ(this->read(i, frame), SP_SUCCESS) << "frame " << i;
        if (frame.streamType == SP_STREAM_TYPE_FLV) frame.streamLen = frame.frameLen;  // told as 0
        read[i] = own(frame);
        EXPECT_TRUE(frames[i].frame.empty() || read[i] == frames[i]) << "frame " << i;
    }
    return read;
}

SourceStream withoutBFrames(SourceStream video) {
    using namespace Norvale::Avpack;
    for (SGFrameInfo& frame : video.frames)
        if (frame.frame_sub_type == SG_FRAME_SUB_TYPE_B) frame.frame_sub_type = SG_FRAME_SUB_TYPE_P;
    return video;
}

SourceStream beginningOf(SourceStream video, size_t frames) {
    video.frames.resize(frames);
    video.decoded.resize(frames);
    return video;
}

std::string damageFound(int streamType, const std::vector<uint8_t>& file) {
    std::mt19937 random(1);
    TempFolder folder;
    for (int round = 0; round < 300; ++round) {
        std::string damaged(file.begin(), file.end());
        if (round % 2)
            damaged.resize(random() % file.size());
        else
            for (int i = 0; i < 1 + round / 30; ++i)
                damaged[random() % file.size()] = static_cast<char>(random());
        IndexedFrames found(streamType, folder.write("damaged", damaged));
        size_t bytes = 0;
        for (size_t i = 0; i < found.frames.size(); ++i) {
            SP_FRAME_INFO frame;
            if (found.read(i, frame) == SP_SUCCESS) bytes += own(frame).frame.size();
        }
        // Headers that a file holds once may stand in front of every frame.
        if (bytes > 2 * damaged.size() + 100 * found.frames.size())
            return "round " + std::to_string(round) + ": " + std::to_string(bytes) +
                   " bytes of frames in a file of " + std::to_string(damaged.size());
    }
    return {};
}
