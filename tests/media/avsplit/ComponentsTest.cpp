#include <gtest/gtest.h>

#include <condition_variable>
#include <mutex>
#include <vector>

#include "media/avsplit/components/ParamsAdapter.h"
#include "media/avsplit/include/AvsplitComponents.h"
#include "platform/component/ComponentTypes.h"
#include "platform/infra/LastError.h"
#include "tests/support/MakeComponent.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/Samples.h"

namespace Norvale::Avsplit {
namespace {

using namespace Component;

template <class Interface>
TComPtr<Interface> make(const char* factory, const char* type) {
    initAvsplitComponentLibrary();
    return makeComponent<Interface>(factory, type);
}

TEST(AvsplitComponent, cutsAStreamIntoFrames) {
    std::vector<uint8_t> stream = sample("bframes.h264");
    for (const char* type : {"UNKNOWN", "mp4", "H264"}) {  // "mp4" is no name of a format
        TComPtr<IAvsplit> parser = make<IAvsplit>("Avsplit", type);
        ASSERT_TRUE(parser);
        ASSERT_TRUE(parser->put(stream.data(), static_cast<unsigned>(stream.size())));
        long streamType = 0;
        EXPECT_TRUE(parser->getParam("streamtype", streamType));
        EXPECT_EQ(streamType, streamTypeRawH264);
        AttrMap frame;
        Memory::TSharedPtr<IAvsplitData> data;
        ASSERT_TRUE(parser->get(frame, data));
        EXPECT_EQ(frame["frametype"], 'V');
        EXPECT_EQ(frame["framesubtype"], frameSubtypeIFrame);
        EXPECT_EQ(frame["encodetype"], encodeTypeH264);
        EXPECT_EQ(frame["width"], 320);
        EXPECT_EQ(frame["rate"], 25);
        EXPECT_EQ(frame["framedatalen"], data->getLen());
        EXPECT_EQ(std::string(data->getBuffer(), data->getLen()),
                  std::string(stream.begin(), stream.begin() + data->getLen()));
        EXPECT_EQ(frame.count("year") + frame.count("samplespersec"), 0u);
        while (parser->get(frame, data)) {
        }
        EXPECT_EQ(Infra::getLastError(), errorNoOutPut);
    }
}

// A transport stream has time stamps, but no date.
TEST(AvsplitComponent, tellsTimesWithoutADate) {
    std::vector<uint8_t> stream = sample("h264_aac.ts");
    TComPtr<IAvsplit> parser = make<IAvsplit>("Avsplit", "UNKNOWN");
    ASSERT_TRUE(parser->put(stream.data(), static_cast<unsigned>(stream.size())));
    AttrMap frame;
    Memory::TSharedPtr<IAvsplitData> data;
    ASSERT_TRUE(parser->get(frame, data));
    EXPECT_GT(frame["timestamp"], 0);
    EXPECT_EQ(frame.count("year"), 0u);
}

TEST(AvsplitComponent, saysWhatItCannotDo) {
    TComPtr<IAvsplit> parser = make<IAvsplit>("Avsplit", "NVAV");
    long streamType = 0;
    EXPECT_TRUE(parser->getParam("streamtype", streamType));
    EXPECT_EQ(streamType, streamTypeNvstd);
    EXPECT_FALSE(make<IAvsplit>("Avsplit", "UNKNOWN")->put("unknown", 7));
    EXPECT_EQ(Infra::getLastError(), errorNoSupport);
    EXPECT_FALSE(parser->put(nullptr, 7));
    EXPECT_EQ(Infra::getLastError(), errorSysOutOfMem);
    EXPECT_FALSE(parser->setExtInfo("encryptkey_aes", nullptr, 16));
    EXPECT_TRUE(parser->setExtInfo("another", "key", 3));
    EXPECT_FALSE(parser->rev_func25());
    EXPECT_EQ(Infra::getLastError(), componentErrorUnimplementedOperation);
    EXPECT_EQ(Infra::getErrorMessage(errorParam), "\xB2\xCE\xCA\xFD\xD3\xD0\xCE\xF3");
}

struct Listener {
    bool onFrame(AttrMap& frame, IAvsplitData& data) {
        std::unique_lock lock(mutex);
        if (data.getLen())
            frames.push_back(frame);
        else
            done = frame.size() == 1 && frame["process"] == 100;
        changed.notify_all();
        return true;
    }
    std::mutex mutex;
    std::condition_variable changed;
    std::vector<AttrMap> frames;
    bool done = false;
};

TEST(FileParserComponent, indexesAFile) {
    TComPtr<IFileParser> parser = make<IFileParser>("FileParser", "");
    AttrMap info;
    EXPECT_FALSE(parser->getFileInfo(info));
    EXPECT_FALSE(parser->open("/nowhere/file"));
    EXPECT_EQ(Infra::getLastError(), errorFileOpen);

    TempFolder folder;
    ASSERT_TRUE(parser->open(folder.write("noise", std::string(5000, 'x')).c_str()));
    EXPECT_FALSE(parser->startParse({}));
    EXPECT_EQ(Infra::getLastError(), errorNoSupport);

    ASSERT_TRUE(parser->open(samplePath("bframes.h264").c_str()));
    for (int again = 0; again < 2; ++again) {
        Listener listener;
        ASSERT_TRUE(parser->startParse(IFileParser::Proc(&Listener::onFrame, &listener)));
        std::unique_lock lock(listener.mutex);
        listener.changed.wait(lock, [&] { return listener.done; });
        ASSERT_EQ(listener.frames.size(), 50u);
        EXPECT_LT(listener.frames[0]["process"], 100);

        ASSERT_TRUE(parser->getFileInfo(info));
        EXPECT_EQ(info["filelength"], static_cast<int64_t>(sample("bframes.h264").size()));
        EXPECT_EQ(info["framecount"], 50);
        EXPECT_EQ(info["videocount"],
                  info["keyframecount"] + info["pframecount"] + info["bframecount"]);

        AttrMap last;
        last["fileoffset"] = listener.frames[49]["fileoffset"];
        Memory::TSharedPtr<IAvsplitData> data;
        ASSERT_TRUE(parser->getFrameDataByIndexInfo(last, data));
        EXPECT_EQ(last["frameseq"], 50);
        EXPECT_EQ(last["fileoffset"] + data->getLen(), info["filelength"]);
        last["fileoffset"] = 1;
        EXPECT_FALSE(parser->getFrameDataByIndexInfo(last, data));
    }
    EXPECT_TRUE(parser->close());
    EXPECT_FALSE(parser->getFileInfo(info));
}

TEST(ParamsAdapter, listsThePlacesOfAPicturesBlocks) {
    std::vector<unsigned char> bytes(100);
    SP_FRAME_INFO frame{};
    frame.frameType = SP_FRAME_TYPE_VIDEO;
    frame.frameSubType = SP_FRAME_SUB_TYPE_WATERMARK_BMP;
    frame.framePointer = bytes.data();
    frame.streamPointer = bytes.data() + 72;
    frame.frameLen = 100;
    frame.width = 10;
    frame.srcPicWidth = 1920;
    frame.n_slice = 2;
    frame.m_slice = 1;
    frame.sliceInfoOffset = 40;
    frame.sliceInfoLength = 32;
    bytes[40 + 16] = bytes[40 + 17] = 0xFF;  // the second block's left edge
    bytes[40 + 16 + 8] = 77;

    AttrMap map;
    CParamsAdapter::TransDataStruct(frame, nullptr, map);
    EXPECT_EQ(map["width"], 1920);
    EXPECT_EQ(map["headerlen"], 72);
    EXPECT_EQ(map["framesubtype"], frameSubtypeWatermarkJpeg);
    EXPECT_EQ(map["blockpos_left_2"], -1);
    EXPECT_EQ(map["blockdata_offset_2"], 77);
    for (auto change : {+[](SP_FRAME_INFO& f) { f.m_slice = 2; },
                        +[](SP_FRAME_INFO& f) { f.sliceInfoOffset = 69; }}) {
        SP_FRAME_INFO wrong = frame;
        change(wrong);
        map.clear();
        CParamsAdapter::TransDataStruct(wrong, nullptr, map);
        EXPECT_EQ(map.count("n_slice"), 1u);
        EXPECT_EQ(map.count("blockpos_left_1"), 0u);
    }
}

}  // namespace
}  // namespace Norvale::Avsplit
