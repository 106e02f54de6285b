#include <gtest/gtest.h>

#include "media/avpack/Formats.h"

namespace Norvale::Avpack {
namespace {

uint8_t s_bytes[] = {1, 2, 3};

SGFrameInfo audioFrame() {
    SGFrameInfo frame{};
    frame.struct_size = sizeof frame;
    frame.frame_pointer = s_bytes;
    frame.frame_size = sizeof s_bytes;
    frame.frame_type = SG_FRAME_TYPE_AUDIO;
    frame.frame_encode = SG_ENCODE_AUDIO_PCM16;
    return frame;
}

TEST(SgApi, AnswersMissingArguments) {
    SGFrameInfo frame = audioFrame();
    SGOutputData output{};
    unsigned size = 64;
    EXPECT_EQ(SG_DestroyHandle(nullptr), SG_ERR_HANDLE_EMPTY);
    EXPECT_EQ(SG_CreateHeader(nullptr, nullptr), SG_ERR_HANDLE_EMPTY);
    EXPECT_EQ(SG_InputFrame(nullptr, &frame), SG_ERR_HANDLE_EMPTY);
    EXPECT_EQ(SG_CreateTailer(nullptr, nullptr), SG_ERR_HANDLE_EMPTY);
    EXPECT_EQ(SG_GetBackup(nullptr, &output), SG_ERR_HANDLE_EMPTY);
    EXPECT_EQ(SG_GetParam(nullptr, 0, &output, &size), SG_ERR_HANDLE_EMPTY);
    EXPECT_EQ(SG_SetParam(nullptr, 0, &output, 64), SG_ERR_HANDLE_EMPTY);
    for (unsigned type : {7u, 10u, 19u, ~0u}) EXPECT_EQ(SG_CreateHandle(type, nullptr), nullptr);

    int pieces = 0;
    SGCreateParam param{};
    param.user = &pieces;
    param.sg_datacb = [](SGOutputData*, void* user) { ++*static_cast<int*>(user); };
    void* wav = SG_CreateHandle(SG_STREAM_TYPE_WAV, &param);
    ASSERT_NE(wav, nullptr);
    EXPECT_EQ(SG_CreateTailer(wav, nullptr), SG_ERR_PARAM_ERR);  // the writer's refusal
    EXPECT_EQ(SG_CreateHeader(wav, nullptr), SG_ERR_NOERR);
    EXPECT_EQ(pieces, 1);
    EXPECT_EQ(SG_InputFrame(wav, nullptr), SG_ERR_PARAM_ERR);
    for (uint32_t wrong : {111u, 113u}) {
        frame.struct_size = wrong;
        EXPECT_EQ(SG_InputFrame(wav, &frame), SG_ERR_PARAM_ERR);
    }
    EXPECT_EQ(pieces, 1);
    EXPECT_EQ(SG_GetParam(wav, 5, &output, &size), SG_ERR_NOERR);  // only RTP has parameters
    EXPECT_EQ(size, 0u);
    EXPECT_EQ(SG_GetParam(wav, 5, nullptr, &size), SG_ERR_PARAM_ERR);
    EXPECT_EQ(SG_DestroyHandle(wav), SG_ERR_NOERR);
}

TEST(SgApi, WorksWithoutHooks) {
    for (const SGCreateParam& param : {SGCreateParam{}, SGCreateParam{40, s_bytes, {}, {}, {}}}) {
        void* nav = SG_CreateHandle(SG_STREAM_TYPE_NAV, &param);
        SGFrameInfo frame = audioFrame();
        EXPECT_EQ(SG_CreateHeader(nav, nullptr), SG_ERR_NOERR);
        EXPECT_EQ(SG_InputFrame(nav, &frame), SG_ERR_NOERR);
        SGOutputData backup{};
        backup.data_size = 7;
        EXPECT_EQ(SG_GetBackup(nav, &backup), 0);
        EXPECT_EQ(backup.data_size, 0);
        EXPECT_EQ(SG_DestroyHandle(nav), SG_ERR_NOERR);
    }
}

TEST(SgApi, KnowsComponentNamesInTwoForms) {
    for (const char* name : {"NAV", "nav"}) {
        EXPECT_TRUE(makeWriter(NameKind::File, name)) << name;
        EXPECT_TRUE(makeWriter(NameKind::Stream, name)) << name;
    }
    EXPECT_TRUE(makeWriter(NameKind::File, "wav"));
    EXPECT_FALSE(makeWriter(NameKind::Stream, "wav"));
    for (const char* name : {"Nav", "NAVX", "na", ""})
        EXPECT_FALSE(makeWriter(NameKind::File, name)) << name;
}

}  // namespace
}  // namespace Norvale::Avpack
