#include "tests/media/avremux/Judge.h"

const SourceStream& video() {
    static const SourceStream stream = makeVideo({.count = kPictures, .keyInterval = 25});
    return stream;
}

SourceStream makeTone(AudioOptions options) {
    options.seconds = kSeconds;
    options.frequency = kTone;
    return makeAudio(options);
}

// Frequency and length are measured by the tone's periods, each of which goes from far below zero
// to far above.
void expectTone(const std::vector<int16_t>& pcm) {
    ASSERT_FALSE(pcm.empty());
    const int high = *std::ranges::max_element(pcm) / 2;
    EXPECT_GT(high, 500) << "the sound is silent";
    std::vector<size_t> periods;
    bool isBelow = false;
    for (size_t i = 0; i < pcm.size(); ++i) {
        if (pcm[i] < -high) isBelow = true;
        if (pcm[i] > high && std::exchange(isBelow, false)) periods.push_back(i);
    }
    ASSERT_GT(periods.size(), 2u);
    const double seconds = double(periods.back() - periods[0]) / kSoundRate;
    EXPECT_NEAR(double(periods.size() - 1) / seconds, kTone, 0.01 * kTone);
    // Encoders begin with silence and fill up their last frame with it.
    EXPECT_NEAR(double(pcm.size()) / kSoundRate, kSeconds, 0.15);
    EXPECT_NEAR(seconds, kSeconds, 0.3);
}

void expectAll(std::span<const Expected> targets, const std::string& source,
               const SourceStream& sound) {
    TempFolder folder;
    std::vector<FileToRead> files;
    for (const Expected& expected : targets) {
        files.push_back({folder.path(std::to_string(expected.type)), expected.hasPictures});
        convertToFile(expected.type, source, files.back().path);
    }
    const std::vector<FileFound> found = readFiles(files);
    for (size_t i = 0; i < targets.size(); ++i) {
        const Expected& expected = targets[i];
        SCOPED_TRACE(sound.codec + " to type " + std::to_string(expected.type));
        EXPECT_EQ(found[i].streams.size(), expected.hasPictures ? 2u : 1u);
        const std::string codec = *expected.sound ? expected.sound : sound.codec;
        const StreamFound* const audio = found[i].find(codec);
        ASSERT_NE(audio, nullptr) << codec;
        EXPECT_EQ(audio->sampleRate,
                  expected.rate ? expected.rate : int(sound.frames[0].sample_rate));
        expectTone(found[i].sound);
        EXPECT_GE(double(found[i].sound.size()) / kSoundRate, kSeconds - 0.03) << "the end is lost";
        if (!expected.hasPictures) continue;
        const StreamFound* const pictures = found[i].find("h264");
        ASSERT_NE(pictures, nullptr);
        EXPECT_EQ(pictures->packets, kPictures);
        EXPECT_NEAR(pictures->seconds, kSeconds, 0.05);
        EXPECT_EQ(found[i].pictures, video().decoded);
    }
}
