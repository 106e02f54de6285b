#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <utility>
#include <vector>

#include "platform/codec/AacEncoder.h"
#include "platform/codec/G711.h"
#include "platform/codec/Mp2Encoder.h"
#include "platform/codec/Resampler.h"
#include "tests/support/Ffmpeg.h"
#include "tests/support/TempFolder.h"

namespace Norvale::Codec {
namespace {

std::vector<int16_t> tone(int rate, size_t samples, int channels = 1) {
    std::vector<int16_t> pcm;
    for (size_t i = 0; i < samples; ++i) {
        const double angle = 2 * std::numbers::pi * 1000 * static_cast<double>(i) / rate;
        pcm.insert(pcm.end(), static_cast<size_t>(channels),
                   static_cast<int16_t>(10000 * std::sin(angle)));
    }
    return pcm;
}

template <class Bytes>
std::string textOf(const Bytes& bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size() * sizeof bytes[0]};
}

TEST(G711, decodesLikeOthersAndEncodesBack) {
    std::vector<uint8_t> codes(256);
    for (size_t i = 0; i < 256; ++i) codes[i] = static_cast<uint8_t>(i);
    TempFolder folder;
    const std::string path = folder.write("codes", textOf(codes));
    std::vector<int16_t> pcm(256);
    for (const char* format : {"mulaw", "alaw"}) {
        const bool isALaw = std::string(format) == "alaw";
        (isALaw ? g711a_Decode : g711u_Decode)(codes, pcm.data());
        ffmpeg("-v error -f " + std::string(format) + " -ar 8000 -ac 1 -i " + path + " -f s16le " +
               folder.path("pcm"));
        EXPECT_EQ(textOf(pcm), folder.read("pcm")) << format;
    }
    std::vector<uint8_t> encoded(256);
    g711a_Encode(pcm, encoded.data());
    EXPECT_EQ(encoded, codes);

    // No sample is off by more than half a step, which widens with the sample.
    for (int sample = -32768; sample < 32768; ++sample) {
        const auto value = static_cast<int16_t>(sample);
        uint8_t code;
        g711a_Encode({&value, 1}, &code);
        ASSERT_LE(std::abs(pcm[code] - sample), std::max(8, std::abs(sample) / 32 + 1)) << sample;
    }
}

TEST(Resampler, keepsPitchAndLengthInBlocksOfAnySize) {
    struct {
        int from, to, channels;
    } formats[] = {{8000, 16000, 1}, {44100, 16000, 2}, {16000, 8000, 1}, {5500, 44000, 1}};
    for (const auto& [from, to, channels] : formats) {
        SCOPED_TRACE(std::to_string(from) + " to " + std::to_string(to));
        Resampler resampler;
        ASSERT_TRUE(resampler.setFormat(from, to, channels));
        const std::vector<int16_t> in = tone(from, static_cast<size_t>(from), channels);
        std::vector<int16_t> out;
        for (size_t at = 0, frame = 1; at < in.size(); ++frame) {
            const size_t count =
                std::min(in.size() - at, (frame * 37 % 500 + 1) * static_cast<size_t>(channels));
            const size_t before = out.size();
            out.resize(before + resampler.roomFor(count));
            out.resize(before + resampler.convert({&in[at], count}, &out[before]));
            at += count;
        }
        const auto step = static_cast<size_t>(channels);
        EXPECT_NEAR(double(out.size() / step), to, 2);
        int periods = 0;  // each goes from far below zero to far above
        bool isBelow = false;
        for (size_t i = 0; i < out.size(); i += step) {
            if (out[i] < -5000) isBelow = true;
            if (out[i] > 5000 && std::exchange(isBelow, false)) ++periods;
        }
        EXPECT_NEAR(periods, 1000, 10);  // the filter needs a few to begin
    }
    Resampler resampler;
    EXPECT_FALSE(resampler.setFormat(0, 16000, 1));
    EXPECT_FALSE(resampler.setFormat(8000, 16000, 0));
    EXPECT_FALSE(resampler.setFormat(2000000000, 16000, 1));
}

template <class Encoder>
std::string encodeAll(Encoder& encoder, const std::vector<int16_t>& pcm, size_t channels) {
    std::string stream;
    for (size_t at = 0; at + Encoder::kSamples * channels <= pcm.size();
         at += Encoder::kSamples * channels)
        stream += textOf(encoder.encode(&pcm[at]));
    return stream;
}

TEST(Encoders, areReadByOthers) {
    TempFolder folder;
    for (int channels : {1, 2}) {
        const std::vector<int16_t> pcm = tone(16000, 1152 * 20, channels);
        Mp2Encoder mp2;
        ASSERT_TRUE(mp2.setFormat(16000, 160000, channels));
        const std::string stream = encodeAll(mp2, pcm, static_cast<size_t>(channels));
        EXPECT_EQ(stream.size(), 1440u * 20);
        const std::string probe = "-v error -of csv=p=0 -count_packets -show_entries ";
        EXPECT_EQ(runTool("ffprobe", probe + "stream=codec_name,sample_rate,channels,bit_rate " +
                                         folder.write("a.mp2", stream)),
                  "mp2,16000," + std::to_string(channels) + ",160000\n");

        AacEncoder aac;
        ASSERT_TRUE(aac.setFormat(16000, 32000, channels));
        const std::string frames = encodeAll(aac, pcm, static_cast<size_t>(channels));
        EXPECT_EQ(frames.substr(0, 2), "\xFF\xF1");
        EXPECT_EQ(runTool("ffprobe",
                          "-v error -count_packets -show_entries "
                          "stream=codec_name,sample_rate,channels,nb_read_packets "
                          "-of csv=p=0 " +
                              folder.write("a.aac", frames)),
                  "aac,16000," + std::to_string(channels) + ",22\n");
    }
    EXPECT_FALSE(AacEncoder().setFormat(5500, 11000, 1));
    EXPECT_FALSE(AacEncoder().setFormat(16000, 32000, 3));
}

}  // namespace
}  // namespace Norvale::Codec
