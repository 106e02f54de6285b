#include "media/avpack/mp4packet/Track.h"

#include <algorithm>

#include "media/avpack/core/Package.h"
#include "media/avpack/tools/Clock.h"
#include "media/common/Adts.h"
#include "media/common/AvcConfig.h"
#include "media/common/Mpeg4Config.h"

namespace Norvale::Avpack::Mp4 {
namespace {

constexpr Codec kCodecs[] = {
    {SG_FRAME_TYPE_VIDEO, SG_ENCODE_VIDEO_MPEG4, kVideo | kMpeg4, 0x20},
    {SG_FRAME_TYPE_VIDEO, SG_ENCODE_VIDEO_HI_H264, kVideo | kH264},
    {SG_FRAME_TYPE_VIDEO, SG_ENCODE_VIDEO_JPEG, kVideo | kJpeg},
    {SG_FRAME_TYPE_VIDEO, SG_ENCODE_VIDEO_NV_H264, kVideo | kH264},
    {SG_FRAME_TYPE_AUDIO, SG_ENCODE_AUDIO_AAC, kAudio, 0x40},
    {SG_FRAME_TYPE_AUDIO, SG_ENCODE_AUDIO_MP2, kAudio, 0x69},
};
constexpr Codec kPrivateData = {SG_FRAME_TYPE_EXT, 0, kExt};

std::span<const uint8_t> withoutAdts(std::span<const uint8_t> frame) {
    using Media::AdtsHeader;
    if (frame.size() <= AdtsHeader::kSize || frame[0] != 0xFF || frame[1] != 0xF1) return frame;
    const size_t length = AdtsHeader::read(frame.data()).frameLength;
    const bool isSound = length > AdtsHeader::kSize && length <= frame.size();
    return frame.first(isSound ? length : frame.size()).subspan(AdtsHeader::kSize);
}

// Moves the decoder configuration from the front of an MPEG-4 key frame into the sample's `config`.
void takeConfig(Sample& sample) {
    static constexpr uint8_t kTimeCode = 0xB3, kUserData = 0xB2, kPicture[] = {0xB6};
    static constexpr uint8_t kHeaders[] = {0x00, 0x01, 0x20, 0xB0, 0xB5, kTimeCode, kUserData};
    const auto [config, picture] = Media::splitMpeg4KeyFrame(sample.bytes, kHeaders, kPicture);
    // A time code or user data alone is no configuration, and must not replace one.
    if (Media::findMpeg4Code(config, std::span(kHeaders).first(5)) == config.size()) return;
    sample.config.assign(config.begin(), config.end());
    sample.bytes = picture;
}

// Empty for a sampling rate that AAC has no number for.
std::vector<uint8_t> aacConfig(uint32_t sampleRate, uint32_t channels) {
    const auto rate = std::find(Media::kAacRates.begin(), Media::kAacRates.end(), sampleRate);
    if (rate == Media::kAacRates.end()) return {};
    constexpr uint32_t kLowComplexity = 2;
    const auto index = static_cast<uint32_t>(rate - Media::kAacRates.begin());
    std::vector<uint8_t> bytes(2);
    Media::writeBe16(bytes.data(), static_cast<uint16_t>(kLowComplexity << 11 | index << 7 |
                                                         (channels & 15) << 3));
    return bytes;
}

}  // namespace

const Codec* findCodec(const SGFrameInfo& frame) {
    if (frame.frame_type == SG_FRAME_TYPE_EXT) return &kPrivateData;
    for (const Codec& codec : kCodecs)
        if (codec.frameType == frame.frame_type && codec.encode == frame.frame_encode)
            return &codec;
    return nullptr;
}

Sample::Sample(const Codec& codec, const SGFrameInfo& frame)
    : isKey(frame.frame_sub_type == SG_FRAME_SUB_TYPE_I), bytes(bytesOf(frame)) {
    if (codec.traits & kJpeg) isKey |= frame.frame_sub_type == SG_FRAME_SUB_TYPE_JPEG_FRAME;
    if (codec.encode == SG_ENCODE_AUDIO_AAC) bytes = withoutAdts(bytes);
    if (codec.traits & kMpeg4 && isKey) takeConfig(*this);
}

Track::Track(const Codec& codec, const SGFrameInfo& first, uint32_t fileTraits, Time time)
    : codec(&codec),
      traits(codec.traits | fileTraits),
      created(get_current_mp4_time()),
      positions(fileTraits & k64Bit ? 8 : 4),
      times(0) {
    if (traits & kVideo) {
        const Media::PictureRate rate = frameRateOf(first);
        timeScale = Media::kTicksPerSecond;
        sampleDuration = static_cast<uint32_t>(rate.timeOf(1));
        if (!time) {  // a scale in which all pictures last equally long
            const uint32_t factor = std::max(timeScale / rate.pictures, 1u);
            timeScale = rate.pictures * factor;
            sampleDuration = rate.seconds * factor;
        }
        width = first.width;
        height = first.heigth;
        if (traits & kH264) config = Media::makeAvcConfig(bytesOf(first));
    }
    if (traits & kAudio) {
        timeScale = first.sample_rate;
        sampleDuration = sampleCount(first);
        channels = first.channels;
        bitsPerSample = first.bit_per_sample;
        if (codec.encode == SG_ENCODE_AUDIO_AAC) config = aacConfig(timeScale, channels);
        m_soundClock = Media::SoundClock(timeScale);
        m_soundClock.moveTo(0);
        if (time.value_or(0) > 0) {
            begin = *time;
            traits |= kLate;
        }
    }
    times = TimeTable(sampleDuration);
}

bool Track::takes(const Codec& itsCodec, const SGFrameInfo& frame) const {
    if (codec != &itsCodec) return false;
    return !(traits & kAudio) || ((!frame.sample_rate || frame.sample_rate == timeScale) &&
                                  (!frame.channels || frame.channels == channels));
}

bool Track::lacksParameterSets() const {
    return traits & kH264 && !Media::isComplete(config);
}

void Track::prepare() {
    for (EntryTable* table : {&sizes, &positions, &keys}) table->prepare();
    times.prepare();
    delays.prepare();
}

// Where the next sample begins, in the track's own ticks.
uint64_t Track::placeOf(Time time) noexcept {
    if (traits & kAudio) {
        if (time) time = std::max<int64_t>(*time - begin, 0) * timeScale / Media::kTicksPerSecond;
        const int64_t place = m_soundClock.next(time);
        m_soundClock.add(sampleDuration);
        return static_cast<uint64_t>(place);
    }
    return time ? static_cast<uint64_t>(*time) : times.end();
}

void Track::add(Sample&& sample, size_t size, uint64_t position, Time time,
                int64_t delay) noexcept {
    times.add(placeOf(time));
    delays.add(delay);
    if (delay) traits |= kReordered;
    sizes.add(size);
    positions.add(position);
    if (traits & kVideo && sample.isKey) keys.add(sizes.count());
    if (!sample.config.empty()) config = std::move(sample.config);
}

uint64_t Track::loseFrom(uint64_t place) noexcept {
    uint32_t left = sizes.count();
    while (left > 0 && positions[left - 1] + sizes[left - 1] > place) sizes.clear(--left);
    return left ? positions[left - 1] : 0;
}

}  // namespace Norvale::Avpack::Mp4
