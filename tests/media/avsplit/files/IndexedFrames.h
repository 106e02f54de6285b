#pragma once

#include <memory>
#include <string>
#include <vector>

#include "media/avsplit/framework/AnalyzerInterfaces.h"
#include "tests/media/avsplit/streams/ContainerFrames.h"

// What a file analyzer tells of a file, and what it reads back. For a new format:
//
//     IndexedFrames file(SP_STREAM_TYPE_ASF, samplePath("h264_aac.asf"));
//     EXPECT_EQ(file.result, SP_SUCCESS);
//     const std::vector<OwnedFrame> frames = file.readAll();
//     expectPictures(frames, videoOf(samplePath("h264_aac.asf")), Stamp::kAny);
//     EXPECT_EQ(damageFound(SP_STREAM_TYPE_ASF, sample("h264_aac.asf")), "");
class IndexedFrames : public Norvale::Avsplit::IIndexCallBack {
  public:
    IndexedFrames(int streamType, const std::string& path);

    int result = 0;                    // of the parse
    std::vector<SP_INDEX_INFO> index;  // as told
    std::vector<OwnedFrame> frames;    // as told, with the bytes that came along

    // The result of reading one back; its bytes are good until the next call.
    int read(size_t i, SP_FRAME_INFO& frame);
    // All frames, read back in a random order, which must all succeed; a frame told with its bytes
    // must come back with the same.
    std::vector<OwnedFrame> readAll();

    int OnIndex(SP_INDEX_INFO* place, SP_FRAME_INFO* frame) override;

  private:
    std::unique_ptr<Norvale::Avsplit::IFileAnalyzer> m_analyzer;
};

// For formats that tell B frames as P frames.
SourceStream withoutBFrames(SourceStream video);
// Its first frames, for recordings that broke off. Not for streams with B frames.
SourceStream beginningOf(SourceStream video, size_t frames);

// Parses the file whole, cut off at many places and with many bytes changed, and reads every frame
// back each time. Says where the reported bytes exceed what the file could hold; the sanitizers and
// the test's time limit tell the rest.
std::string damageFound(int streamType, const std::vector<uint8_t>& file);
