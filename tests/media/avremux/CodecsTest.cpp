#include <set>

#include "media/avsplit/include/avsplit.h"
#include "tests/media/avremux/Convert.h"
#include "tests/support/media/MediaFile.h"

namespace {

// The encodings of the pictures that our own reader finds in a stream.
std::vector<int> readBack(std::string stream) {
    std::vector<int> encodings;
    void* parser = SP_CreateAvsplit(0);
    auto take = [&] {
        for (SP_FRAME_INFO frame; SP_GetOneFrame(parser, &frame) == SP_SUCCESS;)
            if (frame.frameType == SP_FRAME_TYPE_VIDEO && frame.streamLen > 0)
                encodings.push_back(frame.frameEncodeType);
    };
    SP_ParseData(parser, reinterpret_cast<uint8_t*>(stream.data()),
                 static_cast<int>(stream.size()));
    take();
    SP_FlushBuffer(parser);
    take();
    SP_Destroy(parser);
    return encodings;
}

constexpr int kPictures = 8;
constexpr SC_TYPE kTargets[] = {SC_TS,  SC_PS,       SC_GDPS,     SC_GAYSPS,  SC_MP4,
                                SC_FLV, SC_ASF_FILE, SC_AVI_FILE, SC_NAV_FILE};

// What a conversion calls a success can be read, and of the rest it tells.
TEST(Codecs, areCarriedOrRefused) {
    const struct {
        const char* name;
        std::set<int> encodings;  // as our reader numbers it
        std::set<SC_TYPE> refused;
        std::set<SC_TYPE> onlyForPlayers;
    } codecs[] = {
        {"h264", {SP_ENCODE_VIDEO_HI_H264, SP_ENCODE_VIDEO_NV_H264}, {}, {}},
        {"hevc",
         {SP_ENCODE_VIDEO_NV_H265},
         {SC_MP4, SC_FLV, SC_ASF_FILE},
         {SC_PS, SC_GDPS, SC_GAYSPS}},
        {"mpeg4", {SP_ENCODE_VIDEO_MPEG4}, {SC_FLV}, {}},
        {"mpeg2video",
         {SP_ENCODE_VIDEO_MPEG2},
         {SC_MP4, SC_FLV, SC_ASF_FILE, SC_AVI_FILE},
         {SC_PS, SC_GDPS, SC_GAYSPS, SC_NAV_FILE}},
        {"mjpeg", {SP_ENCODE_VIDEO_JPEG}, {SC_TS, SC_PS, SC_GDPS, SC_GAYSPS, SC_FLV}, {}},
    };
    TempFolder folder;
    for (const auto& codec : codecs) {
        const SourceStream pictures =
            makeVideo({.codec = codec.name, .count = kPictures, .keyInterval = 4});
        const bool isRaw = codec.name != std::string("mjpeg");
        const std::string source =
            isRaw ? std::string(pictures.bytes.begin(), pictures.bytes.end()) : navOf({&pictures});
        for (SC_TYPE type : kTargets) {
            SCOPED_TRACE(std::string(codec.name) + " to type " + std::to_string(type));
            const std::string path = folder.path("out");
            SCHANDLE handle;
            ASSERT_EQ(SC_OpenFile(type, path.c_str(), 1, &handle), 0);
            EXPECT_EQ(feed(handle, source), 0);
            const bool isRefused = codec.refused.contains(type);
            EXPECT_EQ(SC_EndInput(handle), isRefused ? int{SCERR_NoOutPut} : 0);
            SC_Close(handle);
            if (isRefused) continue;
            const bool isPs = type == SC_PS || type == SC_GDPS || type == SC_GAYSPS;
            if (type != SC_NAV_FILE) {
                EXPECT_EQ(decodedPictures(path, isPs ? "-v error -f mpeg" : "-v error"),
                          pictures.decoded);
            }
            if (codec.onlyForPlayers.contains(type) || type == SC_MP4 || type == SC_ASF_FILE)
                continue;
            const std::vector<int> found = readBack(folder.read("out"));
            EXPECT_EQ(found.size(), size_t{kPictures});
            for (int encoding : found) EXPECT_TRUE(codec.encodings.contains(encoding)) << encoding;
        }
    }
}

}  // namespace
