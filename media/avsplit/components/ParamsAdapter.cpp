#include "media/avsplit/components/ParamsAdapter.h"

#include <algorithm>
#include <iterator>

#include "platform/component/ComponentTypes.h"

namespace Norvale::Avsplit {
namespace {

using namespace Component;

struct Pair {
    int from, to;
};

template <size_t n>
int translate(const Pair (&pairs)[n], int value, int otherwise) {
    auto found =
        std::find_if(std::begin(pairs), std::end(pairs), [=](Pair p) { return p.from == value; });
    return found == std::end(pairs) ? otherwise : found->to;
}

constexpr Pair kErrors[] = {
    {SP_SUCCESS, errorNoError},
    {SP_ERROR_INVALID_HANDLE, errorInvalidHandle},
    {SP_ERROR_FILE_TYPE_NOSUPPORT, errorNoSupport},
    {SP_ERROR_STREAM_NOSUPPORT, errorNoSupport},
    {SP_ERROR_THREAD_CREATE_FAILED, errorThread},
    {SP_ERROR_THREAD_CLOSE_FAILED, errorThread},
    {SP_ERROR_PARAMETER, errorParam},
    {SP_ERROR_INDEX_OUTOFRANGE, errorParam},
    {SP_ERROR_FILE_SIZE_ZERO, errorFileRead},
    {SP_ERROR_BAD_FORMATTED, errorFormat},
    {SP_ERROR_FILE_READ, errorFileRead},
    {SP_ERROR_FILE_OPEN, errorFileOpen},
    {SP_ERROR_BUFFER_OVERFLOW, errorBufferOverFlow},
    {SP_ERROR_SYSTEM_OUT_OF_MEMORY, errorSysOutOfMem},
    {SP_ERROR_LIST_EMPTY, errorNoOutPut},
    {SP_ERROR_UNGET_STREAM_TYPE, errorNoSupport},
};

constexpr Pair kFrameTypes[] = {
    {SP_FRAME_TYPE_VIDEO, frameTypeVideo},
    {SP_FRAME_TYPE_AUDIO, frameTypeAudio},
    {SP_FRAME_TYPE_DATA, frameTypeExt},
};

constexpr Pair kFrameSubTypes[] = {
    {SP_FRAME_SUB_TYPE_VIDEO_I_FRAME, frameSubtypeIFrame},
    {SP_FRAME_SUB_TYPE_VIDEO_P_FRAME, frameSubtypePFrame},
    {SP_FRAME_SUB_TYPE_VIDEO_B_FRAME, frameSubtypeBFrame},
    {SP_FRAME_SUB_TYPE_VIDEO_S_FRAME, frameSubtypeSFrame},
    {SP_FRAME_SUB_TYPE_WATERMARK_TEXT, frameSubtypeWatermarkText},
    {SP_FRAME_SUB_TYPE_WATERMARK_JPEG, frameSubtypeWatermarkJpeg},
    {SP_FRAME_SUB_TYPE_WATERMARK_BMP, frameSubtypeWatermarkJpeg},  // one kind for both
    {SP_FRAME_SUB_TYPE_DATA_INTL, frameSubtypeIntlData},
    {SP_FRAME_SUB_TYPE_VIDEO_JPEG_FRAME, frameSubtypeJpegFrame},
    {SP_FRAME_SUB_TYPE_DATA_ITS, frameSubtypeItsData},
    {SP_FRAME_SUB_TYPE_DATA_GPS, frameSubtypeGpsData},
    {SP_FRAME_SUB_TYPE_DATA_INTLEX, frameSubtypeIntlexData},
    {SP_FRAME_SUB_TYPE_DATA_MOTION_CARD, frameSubtypeMotionCardData},
    {SP_FRAME_SUB_TYPE_DATA_LIGHT, frameSubtypeLightData},
    {SP_FRAME_SUB_TYPE_DATA_RAW, frameSubtypeRawData},
    {SP_FRAME_SUB_TYPE_DATA_VIDEO_SYNOPSIS, frameSubtypeVideoSynopsisData},
    {SP_FRAME_SUB_TYPE_DATA_SDP, frameSubtypeSdpData},
    {SP_FRAME_SUB_TYPE_DATA_I_INDEX, frameSubtypeIndexI},
    {SP_FRAME_SUB_TYPE_DATA_MOTION, frameSubtypeMotionData},
    {SP_FRAME_SUB_TYPE_DATA_LABEL, frameSubtypeLabelData},
    {SP_FRAME_SUB_TYPE_DATA_SCREEN_CAPTION, frameSubtypeScreenCaptionData},
    {SP_FRAME_SUB_TYPE_DATA_EVENT, frameSubtypeEventData},
    {SP_FRAME_SUB_TYPE_DATA_FILEHEAD, frameSubtypeFileHeadData},
};

constexpr Pair kVideoCodecs[] = {
    {SP_ENCODE_VIDEO_MPEG4, encodeTypeMpeg4},
    {SP_ENCODE_VIDEO_HI_H264, encodeTypeH264},
    {SP_ENCODE_VIDEO_JPEG, encodeTypeJpeg},
    {SP_ENCODE_VIDEO_NV_H264, encodeTypeH264},
    {SP_ENCODE_VIDEO_STD_H264, encodeTypeH264},
    {SP_ENCODE_VIDEO_MPEG2, encodeTypeMpeg2},
    {SP_ENCODE_VIDEO_SVAC, encodeTypeSvac},
    {SP_ENCODE_VIDEO_NV_H265, encodeTypeHevc},
    {SP_ENCODE_VIDEO_H263, encodeTypeH263},
    {SP_ENCODE_VIDEO_MSMPEG4V1, encodeTypeMsmpe4v1},
    {SP_ENCODE_VIDEO_MSMPEG4V2, encodeTypeMsmpe4v2},
    {SP_ENCODE_VIDEO_MSMPEG4V3, encodeTypeMsmpe4v3},
    {SP_ENCODE_VIDEO_WMV1, encodeTypeWmv1},
    {SP_ENCODE_VIDEO_WMV2, encodeTypeWmv2},
    {SP_ENCODE_VIDEO_HIK_H264, encodeTypeHikH264},
};

constexpr Pair kAudioCodecs[] = {
    {SP_ENCODE_AUDIO_PCM, encodeTypePcm},         {SP_ENCODE_AUDIO_G729, encodeTypeG729},
    {SP_ENCODE_AUDIO_IMA, encodeTypeIma},         {SP_ENCODE_PCM_MULAW, encodeTypeMulaw},
    {SP_ENCODE_AUDIO_G721, encodeTypeG721},       {SP_ENCODE_PCM8_VWIS, encodeTypeVmis},
    {SP_ENCODE_MS_ADPCM, encodeTypeAdpcm},        {SP_ENCODE_AUDIO_G711A, encodeTypeG711a},
    {SP_ENCODE_AUDIO_AMR, encodeTypeAmr},         {SP_ENCODE_AUDIO_PCM16, encodeTypePcm16},
    {SP_ENCODE_AUDIO_G711U, encodeTypeG711u},     {SP_ENCODE_AUDIO_G723, encodeTypeG723},
    {SP_ENCODE_AUDIO_AAC, encodeTypeAac},         {SP_ENCODE_AUDIO_G726_40, encodeTypeG726_40},
    {SP_ENCODE_AUDIO_G726_32, encodeTypeG726_32}, {SP_ENCODE_AUDIO_G726_24, encodeTypeG726_24},
    {SP_ENCODE_AUDIO_G726_16, encodeTypeG726_16}, {SP_ENCODE_AUDIO_MP2, encodeTypeMp2},
    {SP_ENCODE_AUDIO_OGG, encodeTypeOgg},         {SP_ENCODE_AUDIO_MP3, encodeTypeMp3},
};

constexpr Pair kStreamTypes[] = {
    {SP_STREAM_TYPE_MPEG4, streamTypeRaw},
    {SP_STREAM_TYPE_NVPT, streamTypeNvpt},
    {SP_STREAM_TYPE_NEW, streamTypeNew},
    {SP_STREAM_TYPE_HB, streamTypeHb},
    {SP_STREAM_TYPE_PS, streamTypePs},
    {SP_STREAM_TYPE_NVSTD, streamTypeNvstd},
    {SP_STREAM_TYPE_ASF, streamTypeAsf},
    {SP_STREAM_TYPE_3GPP, streamType3gp},
    {SP_STREAM_TYPE_RAW, streamTypeRaw},
    {SP_STREAM_TYPE_TS, streamTypeTs},
    {SP_STREAM_TYPE_AVI, streamTypeAvi},
    {SP_STREAM_TYPE_MP4, streamTypeMp4},
    {SP_STREAM_TYPE_CGI, streamTypeCgi},
    {SP_STREAM_TYPE_WAV, streamTypeWav},
    {SP_STREAM_TYPE_FLV, streamTypeFlv},
    {SP_STREAM_TYPE_MKV, streamTypeMkv},
    {SP_STREAM_TYPE_RAW_MPEG4, streamTypeRawMpeg4},
    {SP_STREAM_TYPE_RAW_H264, streamTypeRawH264},
    {SP_STREAM_TYPE_RAW_H265, streamTypeRawH265},
    {SP_STREAM_TYPE_WMV, streamTypeWmv},
    {SP_STREAM_TYPE_RAW_MPEG2, streamTypeRawMpeg2},
    {SP_STREAM_TYPE_RAW_SVAC, streamTypeRawSvac},
    {SP_STREAM_TYPE_MOV, streamTypeMov},
    {SP_STREAM_TYPE_VOB, streamTypeVob},
};

struct Name {
    std::string_view name;
    int streamType;
};
constexpr Name kNames[] = {
    {"NVPT", SP_STREAM_TYPE_NVPT},       {"NEW", SP_STREAM_TYPE_NEW},
    {"HB", SP_STREAM_TYPE_HB},           {"RAW", SP_STREAM_TYPE_RAW},
    {"CGI", SP_STREAM_TYPE_CGI},         {"NVSTD", SP_STREAM_TYPE_NVSTD},
    {"NVAV", SP_STREAM_TYPE_NVSTD},      {"PS", SP_STREAM_TYPE_PS},
    {"TS", SP_STREAM_TYPE_TS},           {"RTP", SP_STREAM_TYPE_RTP},
    {"WAV", SP_STREAM_TYPE_WAV},         {"AVI", SP_STREAM_TYPE_AVI},
    {"ASF", SP_STREAM_TYPE_ASF},         {"3GP", SP_STREAM_TYPE_MP4},
    {"MOV", SP_STREAM_TYPE_MP4},         {"MP4", SP_STREAM_TYPE_MP4},
    {"HIK", SP_STREAM_TYPE_HIK_PRIVATE}, {"HIKPS", SP_STREAM_TYPE_HIK_PS},
    {"H264", SP_STREAM_TYPE_RAW_H264},   {"AVC", SP_STREAM_TYPE_RAW_H264},
    {"H265", SP_STREAM_TYPE_RAW_H265},   {"HEVC", SP_STREAM_TYPE_RAW_H265},
    {"HENGYI", SP_STREAM_TYPE_HENGYI},   {"HUANGHE", SP_STREAM_TYPE_HUANGHE},
    {"LANGCHI", SP_STREAM_TYPE_LANGCHI}, {"TDWY", SP_STREAM_TYPE_TDWY},
    {"DALI", SP_STREAM_TYPE_DALI},       {"LVFF", SP_STREAM_TYPE_LVFF},
    {"H3C", SP_STREAM_TYPE_H3C},         {"FENGDA", SP_STREAM_TYPE_FENGDA},
    {"IFV", SP_STREAM_TYPE_IFV},         {"ZWSJ", SP_STREAM_TYPE_ZWSJ},
    {"SANLI", SP_STREAM_TYPE_SANLI},     {"VOB", SP_STREAM_TYPE_VOB},
};

}  // namespace

int CParamsAdapter::TransErrorID(int code) {
    return translate(kErrors, code, errorNoError);
}

int CParamsAdapter::TransFrameType(int frameType) {
    return translate(kFrameTypes, frameType, frameTypeUnknown);
}

int CParamsAdapter::TransFrameSubType(int frameSubType) {
    return translate(kFrameSubTypes, frameSubType, frameSubtypeUnknown);
}

int CParamsAdapter::TransEncodeType(int frameType, int encodeType) {
    if (frameType == SP_FRAME_TYPE_VIDEO)
        return translate(kVideoCodecs, encodeType, encodeTypeUnknown);
    if (frameType == SP_FRAME_TYPE_AUDIO)
        return translate(kAudioCodecs, encodeType, encodeTypeUnknown);
    return encodeTypeUnknown;
}

int CParamsAdapter::TransStreamType(int streamType) {
    // Other makers' formats have the same numbers on both sides.
    if (streamType >= SP_STREAM_TYPE_HENGYI && streamType <= SP_STREAM_TYPE_STAR) return streamType;
    return translate(kStreamTypes, streamType, streamTypeUnknown);
}

int CParamsAdapter::TransErrorFlags(int errorFlags) {
    if (errorFlags == SP_ERROR_FLAGS_FRAME_HALF_BAKED) return validFlagsLostTailer;
    bool same = errorFlags >= 0 && errorFlags < SP_ERROR_FLAGS_NOSUPPORT &&
                errorFlags != SP_ERROR_FLAGS_UNKNOWN;
    return same ? errorFlags : validFlagsUnknown;
}

int CParamsAdapter::TransDeinterlace(int deinterlace) {
    bool known = deinterlace >= deinterlacePair && deinterlace <= deinterlaceNone;
    return known ? deinterlace : deinterlaceNone;
}

int CParamsAdapter::RevTransStringStreamType(std::string_view name) {
    auto found = std::find_if(std::begin(kNames), std::end(kNames),
                              [=](const Name& known) { return known.name == name; });
    return found == std::end(kNames) ? SP_STREAM_TYPE_UNKNOWN : found->streamType;
}

}  // namespace Norvale::Avsplit
