#include "media/avpack/wavpacket/WavPacket.h"

#include "media/common/Bytes.h"

namespace Norvale::Avpack {
namespace {

struct Wav_PcmFormat {
    char riff_id[4] = {'R', 'I', 'F', 'F'};
    uint32_t file_size_8;  // bytes behind this field
    char wave_high_fmt[4] = {'W', 'A', 'V', 'E'};
    char wave_low_fmt[4] = {'f', 'm', 't', ' '};
    uint32_t type_size = 16;
    uint16_t fmt_tag = 1;
    uint16_t ch_num = 1;
    uint32_t sample_rate = 8000;
    uint32_t bytes_per_sec = 16000;
    uint16_t block_align = 2;
    uint16_t bitpersamples = 16;
    char data_id[4] = {'d', 'a', 't', 'a'};
    uint32_t data_size;
};
static_assert(sizeof(Wav_PcmFormat) == 44);

}  // namespace

int CWavPacket::Init() {
    m_file = {};
    return SG_ERR_NOERR;
}

void CWavPacket::WriteFileHeader() {
    const auto size = static_cast<uint32_t>(m_file.m_nFileOffset);
    Wav_PcmFormat header{.file_size_8 = size - 8, .data_size = size - uint32_t{sizeof header}};
    Deliver({reinterpret_cast<const uint8_t*>(&header), sizeof header}, SeekOrigin::Begin);
}

int CWavPacket::CreateHeader(const SGHeaderInfo*, unsigned) {
    WriteFileHeader();
    m_file.m_nFileOffset += sizeof(Wav_PcmFormat);
    return SG_ERR_NOERR;
}

int CWavPacket::InputData(const SGFrameInfo* frame, unsigned) {
    if (!hasBytes(frame) || !m_file.m_nFileOffset || frame->frame_type != SG_FRAME_TYPE_AUDIO)
        return SG_ERR_PARAM_ERR;
    if (frame->frame_encode != SG_ENCODE_AUDIO_PCM16 &&
        frame->frame_encode != SG_ENCODE_AUDIO_G711A)
        return SG_ERR_ENCODE_UNSUPPORT;
    if (frame->frame_size > INT32_MAX || frame->frame_size > UINT32_MAX - m_file.m_nFileOffset)
        return SG_ERR_MEMORY_OUT;
    // From the first frame on the sizes are those of a good file, though an empty one.
    if (!m_file.m_bAudio) WriteFileHeader();
    m_file.m_bAudio = true;
    return Append(bytesOf(*frame), m_file.m_nFileOffset) ? SG_ERR_NOERR : SG_ERR_MEMORY_OUT;
}

int CWavPacket::CreateTailer(const SGTailerInfo*, unsigned) {
    if (!m_file.m_nFileOffset) return SG_ERR_PARAM_ERR;
    WriteFileHeader();
    return SG_ERR_NOERR;
}

}  // namespace Norvale::Avpack
