#include "media/avremux/targets/ContainerConv.h"

#include <ctime>

namespace Norvale::Avremux {

using namespace Avpack;

namespace {

// Seconds since 1970 of the local date; 0 for a frame without one.
uint32_t secondsOf(const SP_TIME& time) {
    if (time.nYear == 0) return 0;
    std::tm date{};
    date.tm_year = time.nYear - 1900;
    date.tm_mon = time.nMonth - 1;
    date.tm_mday = time.nDay;
    date.tm_hour = time.nHour;
    date.tm_min = time.nMinute;
    date.tm_sec = time.nSecond;
    date.tm_isdst = -1;
    return static_cast<uint32_t>(mktime(&date));
}

}  // namespace

ContainerConv::ContainerConv(const ContainerStyle& style, IOutput& output, uint32_t preHeaderLen)
    : m_output(output), m_style(style), m_nPreHeaderLen(preHeaderLen) {
    CreateContxt();
}

void ContainerConv::CreateContxt() {
    const SGCreateParam param{sizeof param, this, nullptr, nullptr, ProcessCallPackegeData};
    m_writer.reset(SG_CreateHandle(m_style.writer, &param));
    SGHeaderInfo header{};
    header.struct_size = sizeof header;
    header.pre_header_len = m_nPreHeaderLen;
    SG_CreateHeader(m_writer.get(), &header);
}

void ContainerConv::ProcessCallPackegeData(SGOutputData* piece, void* user) {
    // A writer tells of a frame that it left out by a piece without bytes.
    if (piece->data_size > 0) static_cast<ContainerConv*>(user)->m_output.write(*piece);
}

SGFrameInfo ContainerConv::describe(std::span<const uint8_t> source, const CONV_FRAME_INFO& info) {
    SGFrameInfo frame{};
    frame.struct_size = sizeof frame;
    frame.frame_pointer = const_cast<uint8_t*>(source.data());
    frame.frame_size = static_cast<uint32_t>(source.size());
    const bool isSound = info.eConvFrameType == CONV_T_AUDIO;
    frame.frame_type = isSound ? SG_FRAME_TYPE_AUDIO : SG_FRAME_TYPE_VIDEO;
    frame.frame_sub_type = isSound ? 0 : static_cast<uint32_t>(info.eConvFrameType);
    frame.frame_encode = static_cast<uint32_t>(info.frameEncodeType);
    frame.frame_time = static_cast<uint32_t>(info.timestamp);
    frame.frame_data = secondsOf(info.frametime);
    frame.width = static_cast<uint32_t>(info.width);
    frame.heigth = static_cast<uint32_t>(info.height);
    frame.frame_rate = static_cast<uint32_t>(info.frameRate);
    frame.deinter_lace = static_cast<uint32_t>(info.deinterlace);
    frame.sample_rate = static_cast<uint32_t>(info.samplesPerSec);
    frame.bit_per_sample = static_cast<uint32_t>(info.bitsPerSample);
    // Writers count the samples of G.711 as they are when decoded; sources don't agree on that.
    if (info.frameEncodeType == SP_ENCODE_AUDIO_G711A ||
        info.frameEncodeType == SP_ENCODE_AUDIO_G711U)
        frame.bit_per_sample = 16;
    frame.channels = static_cast<uint32_t>(info.channels);
    frame.company_type = info.companyType;
    frame._3rdstream_header_length = info.tpstreamHeaderLength;
    frame.bit_rate = static_cast<uint32_t>(info.bitrate);
    return frame;
}

bool ContainerConv::input(const SGFrameInfo& frame) {
    const int error = SG_InputFrame(m_writer.get(), &frame);
    if (error == SG_ERR_MEMORY_OUT) m_output.tellLoss();
    return error == SG_ERR_NOERR;
}

bool ContainerConv::StreamConv(std::span<const uint8_t> source, const CONV_FRAME_INFO& info) {
    SGFrameInfo frame = describe(source, info);
    if (info.eConvFrameType != CONV_T_AUDIO) {
        const bool isTaken =
            m_style.pictures == ContainerStyle::kAll ||
            (m_style.pictures == ContainerStyle::kNoB && info.eConvFrameType != CONV_T_BFRAME);
        return !isTaken || input(frame);
    }
    // AVI files have one number for PCM of both widths.
    if (m_style.writer == SG_STREAM_TYPE_AVI && info.frameEncodeType == SP_ENCODE_AUDIO_PCM)
        frame.frame_encode = SG_ENCODE_AUDIO_PCM16;
    if (!m_style.soundRate) return input(frame);

    const int rate = m_style.soundRate(info.samplesPerSec);
    const auto pcm = m_resample.Encode(source, info, {rate, 1});
    frame.frame_pointer = reinterpret_cast<uint8_t*>(const_cast<int16_t*>(pcm.data()));
    frame.frame_size = static_cast<uint32_t>(pcm.size_bytes());
    frame.frame_encode = SG_ENCODE_AUDIO_PCM16;
    frame.sample_rate = static_cast<uint32_t>(rate);
    frame.bit_per_sample = 16;
    frame.channels = 1;
    return pcm.empty() || input(frame);
}

void ContainerConv::EndInput() {
    SG_CreateTailer(m_writer.get(), nullptr);
    m_writer.reset();
}

}  // namespace Norvale::Avremux
