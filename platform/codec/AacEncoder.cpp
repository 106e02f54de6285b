#include "platform/codec/AacEncoder.h"

#include <vo-aacenc/cmnMemory.h>
#include <vo-aacenc/voAAC.h>

namespace Norvale::Codec {

struct AacEncoder::Library {
    VO_AUDIO_CODECAPI api{};
    VO_MEM_OPERATOR memory{cmnMemAlloc, cmnMemFree, cmnMemSet, cmnMemCopy,
                           cmnMemCheck, nullptr,    nullptr};
    VO_HANDLE handle = nullptr;

    Library() {
        VO_CODEC_INIT_USERDATA user{VO_IMF_USERMEMOPERATOR, &memory, 0, 0};
        if (voGetAACEncAPI(&api) != VO_ERR_NONE ||
            api.Init(&handle, VO_AUDIO_CodingAAC, &user) != VO_ERR_NONE)
            handle = nullptr;
    }
    ~Library() {
        if (handle) api.Uninit(handle);
    }
};

AacEncoder::AacEncoder() = default;

AacEncoder::~AacEncoder() = default;

bool AacEncoder::setFormat(int sampleRate, int bitRate, int channels) {
    m_library.reset();
    if (channels != 1 && channels != 2) return false;
    auto library = std::make_unique<Library>();
    AACENC_PARAM param{sampleRate, bitRate, static_cast<short>(channels), 1};
    if (!library->handle ||
        library->api.SetParam(library->handle, VO_PID_AAC_ENCPARAM, &param) != VO_ERR_NONE)
        return false;
    m_library = std::move(library);
    m_channels = static_cast<size_t>(channels);
    return true;
}

std::span<const uint8_t> AacEncoder::encode(const int16_t* pcm) {
    if (!m_library) return {};
    VO_CODECBUFFER in{}, out{};
    in.Buffer = reinterpret_cast<VO_PBYTE>(const_cast<int16_t*>(pcm));
    in.Length = static_cast<VO_U32>(kSamples * m_channels * sizeof *pcm);
    out.Buffer = m_frame;
    out.Length = sizeof m_frame;
    VO_AUDIO_OUTPUTINFO info{};
    if (m_library->api.SetInputData(m_library->handle, &in) != VO_ERR_NONE ||
        m_library->api.GetOutputData(m_library->handle, &out, &info) != VO_ERR_NONE)
        return {};
    m_frame[1] &= 0xF7;  // the encoder says MPEG-2; readers of files look for MPEG-4
    return {m_frame, out.Length};
}

}  // namespace Norvale::Codec
