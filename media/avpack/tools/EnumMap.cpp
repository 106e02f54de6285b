#include "media/avpack/tools/EnumMap.h"

#include <algorithm>
#include <iterator>

#include "platform/component/ComponentTypes.h"

namespace Norvale::Avpack {
namespace {

using namespace Component;

struct Pair {
    int64_t from;
    uint32_t to;
};

constexpr Pair kFrameTypes[] = {{frameTypeVideo, SG_FRAME_TYPE_VIDEO},
                                {frameTypeAudio, SG_FRAME_TYPE_AUDIO},
                                {frameTypeExt, SG_FRAME_TYPE_EXT}};

constexpr Pair kPictureKinds[] = {{frameSubtypeIFrame, SG_FRAME_SUB_TYPE_I},
                                  {frameSubtypePFrame, SG_FRAME_SUB_TYPE_P},
                                  {frameSubtypeBFrame, SG_FRAME_SUB_TYPE_B},
                                  {frameSubtypeJpegFrame, SG_FRAME_SUB_TYPE_JPEG_FRAME}};

constexpr Pair kDataKinds[] = {{frameSubtypeRawData, 0},           {frameSubtypeIntlData, 5},
                               {frameSubtypeMotionCardData, 8},    {frameSubtypeMotionFullData, 9},
                               {frameSubtypeGpsData, 10},          {frameSubtypeItsData, 11},
                               {frameSubtypeSdpData, 12},          {frameSubtypeLightData, 13},
                               {frameSubtypeVideoSynopsisData, 14}};

constexpr Pair kEncodings[] = {
    {encodeTypeMpeg4, SG_ENCODE_VIDEO_MPEG4},      {encodeTypeH264, SG_ENCODE_VIDEO_HI_H264},
    {encodeTypeJpeg, SG_ENCODE_VIDEO_JPEG},        {encodeTypeSvac, SG_ENCODE_VIDEO_SVAC},
    {encodeTypeMpeg2, SG_ENCODE_VIDEO_MPEG2},      {encodeTypeH263, SG_ENCODE_VIDEO_H263},
    {encodeTypeHikH264, SG_ENCODE_VIDEO_HIK_H264}, {encodeTypePcm, SG_ENCODE_AUDIO_PCM},
    {encodeTypeG729, SG_ENCODE_AUDIO_G729},        {encodeTypeIma, SG_ENCODE_AUDIO_IMA},
    {encodeTypeMulaw, SG_ENCODE_PCM_MULAW},        {encodeTypeG721, SG_ENCODE_AUDIO_G721},
    {encodeTypeVmis, SG_ENCODE_PCM8_VWIS},         {encodeTypeAdpcm, SG_ENCODE_MS_ADPCM},
    {encodeTypeG711a, SG_ENCODE_AUDIO_G711A},      {encodeTypeAmr, SG_ENCODE_AUDIO_AMR},
    {encodeTypePcm16, SG_ENCODE_AUDIO_PCM16},      {encodeTypeG711u, SG_ENCODE_AUDIO_G711U},
    {encodeTypeHevc, SG_ENCODE_VIDEO_NV_H265},     {encodeTypeG723, SG_ENCODE_AUDIO_G723},
    {encodeTypeAac, SG_ENCODE_AUDIO_AAC},          {encodeTypeG726_40, SG_ENCODE_AUDIO_G726_40},
    {encodeTypeG726_32, SG_ENCODE_AUDIO_G726_32},  {encodeTypeG726_24, SG_ENCODE_AUDIO_G726_24},
    {encodeTypeG726_16, SG_ENCODE_AUDIO_G726_16},  {encodeTypeMp2, SG_ENCODE_AUDIO_MP2},
    {encodeTypeOgg, SG_ENCODE_AUDIO_OGG},          {encodeTypeMp3, SG_ENCODE_AUDIO_MP3},
    {encodeTypeG722_1, SG_ENCODE_AUDIO_G722_1},
};

constexpr Pair kWaveTags[] = {
    {SG_ENCODE_AUDIO_G729, 0x44},  {SG_ENCODE_PCM_MULAW, 0x07},   {SG_ENCODE_AUDIO_G721, 0x40},
    {SG_ENCODE_MS_ADPCM, 0x02},    {SG_ENCODE_AUDIO_G711A, 0x06}, {SG_ENCODE_AUDIO_AMR, 0x4201},
    {SG_ENCODE_AUDIO_PCM16, 0x01}, {SG_ENCODE_AUDIO_G711U, 0x07}, {23, 0x14},
};

template <size_t count>
uint32_t lookUp(const Pair (&pairs)[count], int64_t value, uint32_t unknown) {
    auto found = std::find_if(pairs, pairs + count, [=](Pair p) { return p.from == value; });
    return found == pairs + count ? unknown : found->to;
}

}  // namespace

uint32_t ConvertFrameType(int64_t frameType) {
    return lookUp(kFrameTypes, frameType, SG_FRAME_TYPE_UNKNOW);
}

uint32_t ConvertFrameSubType(int64_t frameSubtype) {
    return lookUp(kPictureKinds, frameSubtype, SG_FRAME_SUB_TYPE_UNKNOW);
}

uint32_t ConvertDataSubType(int64_t frameSubtype) {
    return lookUp(kDataKinds, frameSubtype, ConvertFrameSubType(frameSubtype));
}

uint32_t ConvertEncodeType(int64_t encodeType) {
    return lookUp(kEncodings, encodeType, 0);
}

uint16_t get_codec_id(uint32_t audioEncode) {
    return static_cast<uint16_t>(lookUp(kWaveTags, audioEncode, 0));
}

}  // namespace Norvale::Avpack
