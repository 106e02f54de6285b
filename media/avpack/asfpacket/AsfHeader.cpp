#include "media/avpack/asfpacket/AsfHeader.h"

#include "media/avpack/asfpacket/AsfDataPacket.h"
#include "media/avpack/core/VideoCodecs.h"
#include "media/avpack/tools/Clock.h"
#include "media/avpack/tools/StreamFormat.h"
#include "media/common/Bytes.h"

namespace Norvale::Avpack {

using namespace Media;

namespace {

#pragma pack(push, 1)
struct Asf_Language_Object {
    Asf_Object object{ASF_Language_List_Object, sizeof(Asf_Language_Object)};
    uint16_t count = 1;
    uint8_t size = sizeof(name);
    char16_t name[6] = {'z', 'h', '-', 'c', 'n', 0};
};
struct Asf_Audio_Stream_Properties {
    Asf_Stream_Properties stream{.object = {ASF_Stream_Properties_Object, 116},
                                 .type = ASF_Audio_Media,
                                 .errorCorrection = ASF_Audio_Spread,
                                 .typeDataSize = sizeof format + sizeof codecData,
                                 .errorCorrectionSize = sizeof spread,
                                 .flags = 2};
    Avi_WaveFormat format;
    uint8_t codecData[12] = {};
    struct {
        uint8_t span = 1;
        uint16_t packetSize = kAsfPayloadSize;
        uint16_t chunkSize = kAsfPayloadSize;
        uint16_t silenceSize = 1;
        uint8_t silence = 0;
    } spread = {};
};
#pragma pack(pop)
static_assert(sizeof(Asf_Language_Object) == 39 && sizeof(Asf_Audio_Stream_Properties) == 116);

constexpr uint32_t kHeaderObjectSize = AsfHeader::kSize - sizeof(Asf_Data_Object);
constexpr uint32_t kSecond = 10000000;  // in units of 100 ns

uint64_t creationDate() {
    constexpr int64_t kFrom1601To1970 = 11644473600;
    return static_cast<uint64_t>(get_current_utc_time() + kFrom1601To1970) * kSecond;
}

}  // namespace

AsfHeader::AsfHeader(const SGFrameInfo& frame, std::span<const uint8_t> config, bool isStream)
    : m_config(config.begin(), config.end()),
      m_frameTime(frame.frame_rate ? frameRateOf(frame).timeOf(1, kSecond) : 0) {
    file.fileId = data.fileId = kAsfFileId;
    file.flags = isStream ? 3 : 2;  // seekable; still being written
    file.minPacketSize = file.maxPacketSize = kAsfPacketSize;
    file.maxBitrate = 1511712;
    if (isStream)
        file.fileSize = file.creationDate = file.dataPackets = file.playDuration =
            file.sendDuration = 1;
    else
        file.creationDate = creationDate();

    const auto formatSize = static_cast<uint32_t>(sizeof(Avi_BitmapInfo) + config.size());
    m_video = {.width = frame.width,
               .height = frame.heigth,
               .formatSize = static_cast<uint16_t>(formatSize),
               .format = {.biSize = formatSize,
                          .biWidth = frame.width,
                          .biHeight = frame.heigth,
                          .biPlanes = 1,
                          .biBitCount = 24,
                          .biCompression = videoCodec(frame.frame_encode).asf}};
}

std::array<uint8_t, AsfHeader::kSize> AsfHeader::write() const {
    const Asf_Stream_Properties video{
        .object = {ASF_Stream_Properties_Object,
                   sizeof(Asf_Stream_Properties) + sizeof m_video + m_config.size()},
        .type = ASF_Video_Media,
        .errorCorrection = ASF_No_Error_Correction,
        .typeDataSize = static_cast<uint32_t>(sizeof m_video + m_config.size()),
        .flags = 1};
    const Asf_Extern_Stream_Properties videoMore{
        .flags = 2, .stream = 1, .frameTime = m_frameTime};  // seekable

    // The extension takes what the other objects leave, and fills it up with padding.
    const auto extension = static_cast<uint32_t>(kHeaderObjectSize - sizeof(Asf_Header_Object) -
                                                 sizeof file - video.object.size -
                                                 (audio ? sizeof(Asf_Audio_Stream_Properties) : 0));
    const uint32_t inside = extension - sizeof(Asf_Header_Extension);
    const uint32_t padding = inside - sizeof(Asf_Language_Object) - sizeof videoMore;

    std::array<uint8_t, kSize> bytes{};
    uint8_t* to = bytes.data();
    to = writeLe(to, Asf_Header_Object{{ASF_Header_Object, kHeaderObjectSize}, audio ? 4u : 3u});
    to = writeLe(to, file);
    to = writeLe(to, Asf_Header_Extension{.object = {ASF_Header_Extension_Object, extension},
                                          .dataSize = inside});
    to = writeLe(to, Asf_Language_Object());
    to = writeLe(to, videoMore);
    writeLe(to, Asf_Object{ASF_Padding_Object, padding});
    to = writeLe(to + padding, video);
    to = writeLe(to, m_video);
    to = writeBytes(to, m_config.data(), m_config.size());
    if (audio) {
        Asf_Audio_Stream_Properties sound{.format = *audio};
        if (!isPcm(*audio)) sound.format.nBlockAlign = 2;
        sound.format.cbSize = sizeof sound.codecData;
        to = writeLe(to, sound);
    }
    writeLe(to, data);
    return bytes;
}

}  // namespace Norvale::Avpack
