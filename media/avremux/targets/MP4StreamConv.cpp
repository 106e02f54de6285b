#include "media/avremux/targets/MP4StreamConv.h"

#include <algorithm>
#include <utility>

#include "media/avpack/core/VideoCodecs.h"

namespace Norvale::Avremux {

using namespace Avpack;
using Media::AutoLock;

bool CMP4StreamConv::StreamConv(const SGFrameInfo& frame, Time time, int64_t delay) {
    AutoLock lock(m_lock);
    if (isSound(frame)) {
        if (frame.frame_encode == SG_ENCODE_AUDIO_AAC) return addFrames(m_aac, frame, time);
        if (isMpegAudio(frame)) return addFrames(m_mpegAudio, frame, time);
        return encodeSound(frame, time);
    }
    if (isKeyPicture(frame)) {
        if (m_nMode == MODE_MULTIPLEFILE && !isSameFormat(frame)) ReStart();
        m_lastKey = frame;
        if (!carries(SG_STREAM_TYPE_MP4, frame)) {
            report(SCERR_NoSupport);
            return false;
        }
    }
    return ContainerConv::StreamConv(frame, time, delay);
}

// What the last key picture didn't tell counts as the same.
bool CMP4StreamConv::isSameFormat(const SGFrameInfo& picture) const {
    const SGFrameInfo& last = m_lastKey;
    if (last.frame_rate && last.frame_rate != picture.frame_rate) return false;
    if (last.frame_encode && last.frame_encode != picture.frame_encode) return false;
    if (!last.width && !last.heigth) return true;
    return last.width == picture.width && last.heigth == picture.heigth;
}

void CMP4StreamConv::ReStart() {
    if (!writer() || m_output.isBroken()) return;
    finishSound();
    ContainerConv::EndInput();
    if (!m_output.beginNext()) return report(SCERR_FileOpen);
    CreateContxt();
    ++m_nFileCount;
}

// A source may give several frames at once, or cut them; in the file each is a sample of its own.
bool CMP4StreamConv::addFrames(Media::SoundJoiner& joiner, SGFrameInfo sound, Time time) {
    const Media::JoinedSound joined = joiner.join(soundKind(sound), bytesOf(sound), time);
    if (isMpegAudio(sound)) sound.frame_encode = SG_ENCODE_AUDIO_MP2;  // as the writer calls both
    bool isTaken = true;
    for (const Media::SoundFrame& frame : joined.frames)
        isTaken &= ContainerConv::StreamConv(withFrame(sound, frame), frame.time, 0);
    return isTaken;
}

bool CMP4StreamConv::encodeSound(const SGFrameInfo& frame, Time told) {
    constexpr int64_t kGap = Media::kTicksPerSecond / 4;
    if (isEarly(told, m_begin)) return true;
    // Pieces that came at once are told at nearly one time, and still follow one another.
    const Time time = told && *told >= m_soundHalf ? told : Time();
    if (time && *time > m_soundEnd + kGap) finishSound();
    const int64_t waiting = m_aacEncode.waiting();
    if (!m_aacEncode.put(frame)) return false;
    const int64_t duration = m_aacEncode.waiting() - waiting;
    m_soundEnd = time.value_or(m_soundEnd) + duration;
    if (told) m_soundHalf = *told + duration / 2;
    if (time) m_nextEncoded = std::max<int64_t>(*time - waiting, 0);
    return addEncoded();
}

bool CMP4StreamConv::addEncoded() {
    SGFrameInfo aac{};
    aac.struct_size = sizeof aac;
    aac.frame_type = SG_FRAME_TYPE_AUDIO;
    aac.frame_encode = SG_ENCODE_AUDIO_AAC;
    aac.sample_rate = static_cast<uint32_t>(m_aacEncode.format().rate);
    aac.channels = static_cast<uint32_t>(m_aacEncode.format().channels);
    aac.bit_per_sample = 16;
    bool isTaken = true;
    for (auto frame = m_aacEncode.next(); !frame.empty(); frame = m_aacEncode.next())
        isTaken &=
            ContainerConv::StreamConv(withBytes(aac, frame), std::exchange(m_nextEncoded, {}), 0);
    return isTaken;
}

void CMP4StreamConv::EndInput() {
    AutoLock lock(m_lock);
    finishSound();
    ContainerConv::EndInput();
}

void CMP4StreamConv::finishSound() {
    m_aacEncode.finish();
    addEncoded();
}

bool CMP4StreamConv::GetBackup(SGOutputData& index) {
    AutoLock lock(m_lock);
    // The index of a broken file names a frame that isn't there.
    if (m_output.isBroken() || !writer() || SG_GetBackup(writer(), &index) <= 0) return false;
    // The writer may end while the caller still reads.
    m_backup.assign(index.data_pointer, index.data_pointer + index.data_size);
    index.data_pointer = m_backup.data();
    return true;
}

void CMP4StreamConv::SetExceptionCallBack(pExceptionCallback callback, void* user) {
    if (!callback) return;
    m_exception = callback;
    m_pExceptionUser = user;
}

}  // namespace Norvale::Avremux
