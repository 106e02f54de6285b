#include "media/avremux/targets/ContainerConv.h"

#include "media/avpack/api/TimedInput.h"

namespace Norvale::Avremux {

using namespace Avpack;

ContainerConv::ContainerConv(const ContainerStyle& style, IOutput& output, uint32_t preHeaderLen)
    : m_output(output), m_style(style), m_nPreHeaderLen(preHeaderLen) {
    CreateContxt();
}

void ContainerConv::CreateContxt() {
    m_begin.reset();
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

bool ContainerConv::input(const SGFrameInfo& frame, Time time, int64_t delay) {
    const int error = time ? SG_InputTimedFrame(m_writer.get(), &frame, *time, delay)
                           : SG_InputFrame(m_writer.get(), &frame);
    if (error == SG_ERR_MEMORY_OUT) m_output.tellLoss();
    return error == SG_ERR_NOERR;
}

bool ContainerConv::StreamConv(const SGFrameInfo& frame, Time time, int64_t delay) {
    if (!isSound(frame)) {
        const bool hasB = m_style.pictures == ContainerStyle::kAll;
        if (m_style.pictures == ContainerStyle::kNone || (!hasB && isLeftOut(frame))) return true;
        SGFrameInfo picture = frame;
        if (!hasB && !isKeyPicture(frame)) picture.frame_sub_type = SG_FRAME_SUB_TYPE_P;
        const bool isWritten = input(picture, time, delay);
        if (isWritten && !m_begin && isKeyPicture(frame)) m_begin = time;
        return isWritten;
    }
    if (m_style.pictures == ContainerStyle::kNoB && isEarly(time, m_begin)) return true;
    SGFrameInfo sound = frame;
    if (m_style.soundRate) {
        const int rate = m_style.soundRate(formatOf(frame).rate);
        const auto pcm = m_resample.Encode(frame, {rate, 1});
        if (pcm.empty()) return true;
        sound = withBytes(frame, {reinterpret_cast<const uint8_t*>(pcm.data()), pcm.size_bytes()});
        sound.frame_encode = SG_ENCODE_AUDIO_PCM16;
        sound.sample_rate = static_cast<uint32_t>(rate);
        sound.bit_per_sample = 16;
        sound.channels = 1;
    }
    // AVI files have one number for PCM of both widths.
    if (m_style.writer == SG_STREAM_TYPE_AVI && frame.frame_encode == SG_ENCODE_AUDIO_PCM)
        sound.frame_encode = SG_ENCODE_AUDIO_PCM16;
    return input(sound, time);
}

bool ContainerConv::PassThrough(std::span<const uint8_t> frame) {
    if (m_style.writer != SG_STREAM_TYPE_NAV) return false;
    SGOutputData piece{};
    piece.struct_size = sizeof piece;
    piece.data_pointer = const_cast<uint8_t*>(frame.data());
    piece.data_size = static_cast<int32_t>(frame.size());
    piece.offset_type = 1;  // behind the last one
    m_output.write(piece);
    return true;
}

void ContainerConv::EndInput() {
    if (SG_CreateTailer(m_writer.get(), nullptr) != SG_ERR_NOERR) m_output.tellLoss();
    m_writer.reset();
}

}  // namespace Norvale::Avremux
