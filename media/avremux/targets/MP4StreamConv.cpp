#include "media/avremux/targets/MP4StreamConv.h"

namespace Norvale::Avremux {

using Media::AutoLock;

bool CMP4StreamConv::StreamConv(std::span<const uint8_t> source, const CONV_FRAME_INFO& info) {
    AutoLock lock(m_lock);
    if (info.eConvFrameType == CONV_T_AUDIO && info.frameEncodeType != SP_ENCODE_AUDIO_AAC)
        return addSound(source, info);
    if (info.eConvFrameType == CONV_T_IFRAME) {
        if (m_nMode == MODE_MULTIPLEFILE && !isSameFormat(info)) ReStart();
        m_convFrameInfo = info;
        if (info.frameEncodeType < SP_ENCODE_VIDEO_MPEG4 ||
            info.frameEncodeType > SP_ENCODE_VIDEO_NV_H264) {
            report(SCERR_NoSupport);
            return false;
        }
    }
    return ContainerConv::StreamConv(source, info);
}

// What the last key picture didn't tell counts as the same.
bool CMP4StreamConv::isSameFormat(const CONV_FRAME_INFO& picture) const {
    const CONV_FRAME_INFO& last = m_convFrameInfo;
    if (last.frameRate && last.frameRate != picture.frameRate) return false;
    if (last.frameEncodeType && last.frameEncodeType != picture.frameEncodeType) return false;
    if (!last.width && !last.height) return true;
    return last.width == picture.width && last.height == picture.height;
}

void CMP4StreamConv::ReStart() {
    ContainerConv::EndInput();
    if (!m_output.beginNext()) return report(SCERR_FileOpen);
    CreateContxt();
    ++m_nFileCount;
}

bool CMP4StreamConv::addSound(std::span<const uint8_t> source, const CONV_FRAME_INFO& info) {
    if (!m_aacEncode.put(source, info)) return false;
    CONV_FRAME_INFO aac = info;
    aac.frameEncodeType = SP_ENCODE_AUDIO_AAC;
    aac.samplesPerSec = m_aacEncode.format().rate;
    aac.channels = m_aacEncode.format().channels;
    aac.bitsPerSample = 16;
    bool isTaken = true;
    for (auto frame = m_aacEncode.next(); !frame.empty(); frame = m_aacEncode.next())
        isTaken &= ContainerConv::StreamConv(frame, aac);
    return isTaken;
}

void CMP4StreamConv::EndInput() {
    AutoLock lock(m_lock);
    ContainerConv::EndInput();
}

bool CMP4StreamConv::GetBackup(Avpack::SGOutputData& index) {
    AutoLock lock(m_lock);
    // The index of a broken file names a frame that isn't there.
    return !m_output.isBroken() && writer() && Avpack::SG_GetBackup(writer(), &index) > 0;
}

void CMP4StreamConv::SetExceptionCallBack(pExceptionCallback callback, void* user) {
    if (!callback) return;
    m_exception = callback;
    m_pExceptionUser = user;
}

}  // namespace Norvale::Avremux
