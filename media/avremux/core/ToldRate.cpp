#include "media/avremux/core/ToldRate.h"

namespace Norvale::Avremux {

Media::PictureRate ToldRate::of(const SP_FRAME_INFO& picture) {
    if (picture.rateValue && picture.rateDenominator)
        return {picture.rateValue, picture.rateDenominator};
    const bool isMeasured = picture.streamType == SP_STREAM_TYPE_PS ||
                            picture.streamType == SP_STREAM_TYPE_TS ||
                            picture.streamType == SP_STREAM_TYPE_VOB;
    const auto rate = static_cast<uint32_t>(picture.frameRate);
    if (!isMeasured) return Media::PictureRate(rate);
    if (const uint32_t told = fromParameterSets(picture)) m_rate = told;
    if (!m_rate) m_rate = rate;  // the first one measured is as good as any
    return Media::PictureRate(m_rate);
}

uint32_t ToldRate::fromParameterSets(const SP_FRAME_INFO& picture) {
    if (picture.frameEncodeType != SP_ENCODE_VIDEO_NV_H264) return 0;
    if (!m_h264) m_h264.reset(H264_Parser_Open());
    if (!m_h264) return 0;
    const NVSP_INPUT_PARAM input{picture.streamPointer, picture.streamLen, 0};
    NVSP_FRAME_INFO info{};
    H264_Parser_Start(m_h264.get(), &input, &info);
    return info.frame_rate > 0 ? static_cast<uint32_t>(info.frame_rate) : 0;
}

}  // namespace Norvale::Avremux
