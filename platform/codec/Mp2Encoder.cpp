#include "platform/codec/Mp2Encoder.h"

#include <twolame.h>

namespace Norvale::Codec {

void Mp2Encoder::Destroy::operator()(twolame_options_struct* state) const {
    twolame_close(&state);
}

bool Mp2Encoder::setFormat(int sampleRate, int bitRate, int channels) {
    m_state.reset();
    if (channels != 1 && channels != 2) return false;
    std::unique_ptr<twolame_options_struct, Destroy> state(twolame_init());
    if (!state) return false;
    twolame_options* options = state.get();
    twolame_set_verbosity(options, 0);
    twolame_set_num_channels(options, channels);
    twolame_set_mode(options, channels == 1 ? TWOLAME_MONO : TWOLAME_STEREO);
    twolame_set_in_samplerate(options, sampleRate);
    twolame_set_out_samplerate(options, sampleRate);
    twolame_set_bitrate(options, bitRate / 1000);
    if (twolame_init_params(options) != 0) return false;
    m_state = std::move(state);
    return true;
}

std::span<const uint8_t> Mp2Encoder::encode(const int16_t* pcm) {
    if (!m_state) return {};
    const int size = twolame_encode_buffer_interleaved(m_state.get(), pcm, int{kSamples}, m_frame,
                                                       int{sizeof m_frame});
    return {m_frame, size > 0 ? static_cast<size_t>(size) : 0};
}

}  // namespace Norvale::Codec
