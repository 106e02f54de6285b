#include "media/avremux/Conversion.h"

#include <ctime>
#include <new>
#include <tuple>
#include <utility>

namespace Norvale::Avremux {

using namespace Avpack;

namespace {

constexpr int kParserBuffer = 1 << 20;
// Of sound in front of the pictures, in frames and bytes; other files have no pictures.
constexpr size_t kMostAhead = 200, kMostBytesAhead = 4 << 20;

SG_FRAME_SUB_TYPE pictureType(int subType) {
    switch (subType) {
        case SP_FRAME_SUB_TYPE_VIDEO_I_FRAME:
        case SP_FRAME_SUB_TYPE_VIDEO_JPEG_FRAME:
            return SG_FRAME_SUB_TYPE_I;
        case SP_FRAME_SUB_TYPE_VIDEO_B_FRAME:
            return SG_FRAME_SUB_TYPE_B;
        default:
            return SG_FRAME_SUB_TYPE_P;
    }
}

std::time_t localSeconds(const SP_TIME& time) {
    std::tm date{};
    date.tm_year = time.nYear - 1900;
    date.tm_mon = time.nMonth - 1;
    date.tm_mday = time.nDay;
    date.tm_hour = time.nHour;
    date.tm_min = time.nMinute;
    date.tm_sec = time.nSecond;
    date.tm_isdst = -1;
    return mktime(&date);
}

// Damaged sources tell any format, and a second of such sound may fill the disk. 0 isn't told.
bool isPossible(const SP_FRAME_INFO& sound) {
    const auto isWithin = [](int value, int least, int most) {
        return value == 0 || (value >= least && value <= most);
    };
    if (!isWithin(sound.samplesPerSec, 1000, 384000)) return false;
    const int encoding = sound.frameEncodeType;
    const bool isG711 = encoding == SP_ENCODE_AUDIO_G711A || encoding == SP_ENCODE_AUDIO_G711U ||
                        encoding == SP_ENCODE_PCM_MULAW;
    if (!isG711 && encoding != SP_ENCODE_AUDIO_PCM && encoding != SP_ENCODE_AUDIO_PCM16)
        return true;
    const int bits = isG711 ? 8 : sound.bitsPerSample;  // whatever width is told
    constexpr int64_t kMostBits = 1 << 24;              // a second
    return isWithin(sound.channels, 1, 64) && isWithin(bits, 8, 64) &&
           int64_t{sound.samplesPerSec} * sound.channels * bits <= kMostBits;
}

// What is damaged, holds no bytes or is neither picture nor sound is left out.
bool isWhole(const SP_FRAME_INFO& frame) {
    return (frame.frameType == SP_FRAME_TYPE_VIDEO ||
            (frame.frameType == SP_FRAME_TYPE_AUDIO && isPossible(frame))) &&
           (frame.errorFlags == SP_ERROR_FLAGS_NOERROR ||
            frame.errorFlags == SP_ERROR_FLAGS_LENGTH) &&
           frame.streamPointer && frame.streamLen > 0;
}

void describeSound(const SP_FRAME_INFO& source, SGFrameInfo& frame) {
    frame.frame_type = SG_FRAME_TYPE_AUDIO;
    frame.sample_rate = static_cast<uint32_t>(source.samplesPerSec);
    // The parser rounds the rates of FLV.
    if (source.streamType == SP_STREAM_TYPE_FLV && frame.sample_rate % 5500 == 0)
        frame.sample_rate += frame.sample_rate / 440;
    frame.bit_per_sample = static_cast<uint32_t>(source.bitsPerSample);
    frame.channels = static_cast<uint32_t>(source.channels);
    frame.bit_rate = source.audioBitrate;
    // Some sources have one number for PCM of both widths.
    if (frame.frame_encode == SG_ENCODE_AUDIO_PCM16 && frame.bit_per_sample == 8)
        frame.frame_encode = SG_ENCODE_AUDIO_PCM;
    // Writers count the samples of G.711 as they are when decoded; sources don't agree on that.
    if (frame.frame_encode == SG_ENCODE_AUDIO_G711A || frame.frame_encode == SG_ENCODE_AUDIO_G711U)
        frame.bit_per_sample = 16;
}

void describePicture(const SP_FRAME_INFO& source, SGFrameInfo& frame) {
    frame.frame_type = SG_FRAME_TYPE_VIDEO;
    frame.frame_sub_type = pictureType(source.frameSubType);
    frame.deinter_lace = static_cast<uint32_t>(source.deinterlace);
    if (!isKeyPicture(frame)) return;
    frame.width = static_cast<uint32_t>(source.width);
    frame.heigth = static_cast<uint32_t>(source.height);
}

}  // namespace

// Seconds since 1970 of the local date; 0 for a frame without one. The system looks for the time
// zone each time that it is asked.
uint32_t Conversion::secondsOf(const SP_TIME& date) {
    if (date.nMonth == 0) return 0;
    const auto fields = [](const SP_TIME& d) {
        return std::tie(d.nSecond, d.nMinute, d.nHour, d.nDay, d.nMonth, d.nYear);
    };
    if (fields(date) != fields(m_date)) m_seconds = static_cast<uint32_t>(localSeconds(date));
    m_date = date;
    return m_seconds;
}

// The parser and the packager number encodings alike.
SGFrameInfo Conversion::describe(const SP_FRAME_INFO& source, const Told& told) {
    SGFrameInfo frame{};
    frame.struct_size = sizeof frame;
    frame.frame_pointer = source.streamPointer;
    frame.frame_size = static_cast<uint32_t>(source.streamLen);
    frame.frame_encode = static_cast<uint32_t>(source.frameEncodeType);
    frame.frame_data = secondsOf(source.frameTime);
    frame.company_type = source.companyType;
    frame._3rdstream_header_length = source.tpStreamHeaderLen;
    if (source.frameType == SP_FRAME_TYPE_AUDIO)
        describeSound(source, frame);
    else
        describePicture(source, frame);
    if (isKeyPicture(frame)) {
        // What the parser has measured jitters. The first one is as good as any.
        if (told.rate || !m_rate)
            m_rate =
                told.rate.value_or(Media::PictureRate(static_cast<uint32_t>(source.frameRate)));
        const bool isTold = source.frameRate > 0 || source.rateDenominator;
        frame.frame_rate = isTold ? m_rate->pictures / m_rate->seconds : 0;
    }
    return frame;
}

Conversion::Conversion(Parser parser, std::unique_ptr<IOutput> output, const Target& target,
                       uint32_t preHeaderLen)
    : m_parser(std::move(parser)),
      m_output(std::move(output)),
      m_converter(target.make(*m_output, preHeaderLen)),
      m_headPieces(m_output->pieces()) {}

// The output is made last, so that no file is emptied for a conversion that can't be.
template <class MakeOutput>
int Conversion::open(SC_TYPE type, Target::Way way, int sourceType, uint32_t preHeaderLen,
                     MakeOutput makeOutput, Ptr& conversion) try {
    const Target* target = findTarget(type);
    if (!target) return way == Target::kStream ? SCERR_Param : SCERR_NoSupport;
    if (!(target->ways & way)) return SCERR_NoSupport;
    const bool isRtpSource = sourceType == SP_STREAM_TYPE_RTP;
    Parser parser(isRtpSource ? SP_CreateAvsplitEx(sourceType, kParserBuffer)
                              : SP_CreateAvsplit(kParserBuffer));
    if (!parser) return SCERR_Param;
    std::unique_ptr<IOutput> output = makeOutput();
    if (!output) return SCERR_FileOpen;
    conversion.reset(new Conversion(std::move(parser), std::move(output), *target, preHeaderLen));
    conversion->m_isRtpSource = isRtpSource;
    conversion->m_needsEnd = way != Target::kStream || target->streamHasEnd;
    return SCERR_NoError;
} catch (const std::bad_alloc&) {
    return SCERR_BufferOverFlow;
}

int Conversion::Open(SC_TYPE type, pfSCPacketsCallback callback, void* user, Ptr& conversion,
                     int sourceType) {
    if (!callback) return SCERR_Param;
    return open(
        type, Target::kStream, sourceType, 0,
        [&] { return std::make_unique<PacketOutput>(callback, user); }, conversion);
}

int Conversion::OpenFile(SC_TYPE type, const char* path, uint32_t preHeaderLen, Ptr& conversion) {
    if (!path) return SCERR_Param;
    auto makeOutput = [path] {
        auto file = std::make_unique<FileOutput>(path);
        return file->isOpen() ? std::move(file) : nullptr;
    };
    return open(type, Target::kFile, SP_STREAM_TYPE_UNKNOWN, preHeaderLen, makeOutput, conversion);
}

int Conversion::OpenProc(SC_TYPE type, pFileDataCallback callback, void* user,
                         uint32_t preHeaderLen, Ptr& conversion) {
    if (!callback) return SCERR_Param;
    return open(
        type, Target::kProc, SP_STREAM_TYPE_UNKNOWN, preHeaderLen,
        [&] { return std::make_unique<ProcOutput>(callback, user); }, conversion);
}

int Conversion::InputData(const void* data, int length) try {
    if (!data || length <= 0) return SCERR_Param;
    auto* bytes = static_cast<uint8_t*>(const_cast<void*>(data));
    m_hasInput = true;
    if (SP_ParseData(m_parser.get(), bytes, length) != SP_SUCCESS) return SCERR_Param;
    convertFrames();
    return writeResult();
} catch (const std::bad_alloc&) {
    return SCERR_SysOutOfMem;
}

int Conversion::EndPut() try {
    if (!std::exchange(m_needsEnd, false)) {
        releaseFrames();
        if (!m_hasFrames) {  // a short stream's format may be known only now
            SP_FlushBuffer(m_parser.get());
            convertFrames();
            releaseFrames();
        }
        if (m_hasFrames && m_output->pieces() <= m_headPieces) return SCERR_NoOutPut;
        if (m_hasInput && !m_hasFrames) return SCERR_Format;
        return writeResult();
    }
    // The last picture of most sources is complete only now.
    SP_FlushBuffer(m_parser.get());
    convertFrames();
    releaseFrames();
    const bool hasOutput = m_output->pieces() > m_headPieces;
    m_converter->EndInput();
    m_output->close();
    if (const int error = writeResult()) return error;
    if (m_hasInput && !m_hasFrames) return SCERR_Format;
    return m_hasFrames && !hasOutput ? SCERR_NoOutPut : SCERR_NoError;
} catch (const std::bad_alloc&) {
    return SCERR_SysOutOfMem;
}

void Conversion::convertFrames() {
    SP_FRAME_INFO frame;
    for (Told told; SP_GetToldFrame(m_parser.get(), &frame, &told) == SP_SUCCESS;) {
        const bool isSound = frame.frameType == SP_FRAME_TYPE_AUDIO;
        const bool isAhead = isSound && frame.streamType == SP_STREAM_TYPE_AVI && !m_hasBegun;
        if (isAhead && m_soundAhead.size() < kMostAhead && m_bytesAhead < kMostBytesAhead) {
            m_soundAhead.emplace_back(frame, told);
            m_bytesAhead += static_cast<size_t>(frame.frameLen);
            continue;
        }
        m_hasBegun = true;
        if (isSound) releaseSoundAhead();
        m_missingTimes.put(frame, told);
        releaseSoundAhead();
    }
}

void Conversion::releaseSoundAhead() {
    for (HeldFrame& held : std::exchange(m_soundAhead, {}))
        m_missingTimes.put(held.info, held.told);
}

void Conversion::releaseFrames() {
    releaseSoundAhead();
    m_missingTimes.release();
    m_lookahead.release();
}

void Conversion::convert(SP_FRAME_INFO& frame, const Told& told) {
    if (!isWhole(frame)) return;
    m_hasFrames = true;
    if (m_output->isBroken()) return;
    m_payload.describe(frame);
    if (!told.isEncrypted) m_earlySets.put(frame);
    SGFrameInfo described = describe(frame, told);
    const FrameTime time =
        isSound(described) ? m_clock.sound(told)
                           : m_clock.picture(frame, told, m_rate.value_or(Media::PictureRate()));
    described.frame_time = time.stamp;
    const bool isLeftOut =
        told.isEncrypted &&
        !m_converter->PassThrough({frame.framePointer, static_cast<size_t>(frame.frameLen)});
    if (isKeyPicture(described)) m_missesKeyFrame = isLeftOut;
    if (!told.isEncrypted && (isSound(described) || !m_missesKeyFrame))
        m_converter->StreamConv(described, time.ticks, time.delay);
}

void Conversion::SetEncryptKey(unsigned type, const void* key, int length) {
    auto* bytes = static_cast<uint8_t*>(const_cast<void*>(key));
    SP_StreamEncryptKey(m_parser.get(), type, bytes, length);
}

}  // namespace Norvale::Avremux
