#include "media/avsplit/components/ParamsAdapter.h"

#include <algorithm>
#include <iterator>

#include "media/avsplit/Formats.h"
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
    const Format* format = findFormat(streamType);
    return format ? format->componentType : int{streamTypeUnknown};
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
    const Format* format = findFormat(name);
    return format ? format->streamType : int{SP_STREAM_TYPE_UNKNOWN};
}

}  // namespace Norvale::Avsplit
