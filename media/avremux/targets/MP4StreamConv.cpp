#include "media/avremux/targets/MP4StreamConv.h"

#include "media/common/Adts.h"

namespace Norvale::Avremux {

using Media::AutoLock;

bool CMP4StreamConv::StreamConv(std::span<const uint8_t> source, const CONV_FRAME_INFO& info) {
    AutoLock lock(m_lock);
    if (info.eConvFrameType == CONV_T_AUDIO)
        return info.frameEncodeType == SP_ENCODE_AUDIO_AAC ? addAac(source, info)
                                                           : encodeSound(source, info);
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
    if (!writer() || m_output.isBroken()) return;
    ContainerConv::EndInput();
    if (!m_output.beginNext()) return report(SCERR_FileOpen);
    CreateContxt();
    ++m_nFileCount;
}

// A source may give several frames at once; in the file each is a sample of its own.
bool CMP4StreamConv::addAac(std::span<const uint8_t> source, const CONV_FRAME_INFO& info) {
    using Media::AdtsHeader;
    bool isTaken = true;
    while (source.size() > AdtsHeader::kSize && source[0] == 0xFF && (source[1] & 0xF6) == 0xF0) {
        const size_t length = AdtsHeader::read(source.data()).frameLength;
        if (length <= AdtsHeader::kSize || length > source.size()) return false;
        isTaken &= ContainerConv::StreamConv(source.first(length), info);
        source = source.subspan(length);
    }
    return source.empty() ? isTaken : ContainerConv::StreamConv(source, info);
}

bool CMP4StreamConv::encodeSound(std::span<const uint8_t> source, const CONV_FRAME_INFO& info) {
    return m_aacEncode.put(source, info) && addEncoded();
}

bool CMP4StreamConv::addEncoded() {
    CONV_FRAME_INFO aac{};
    aac.eConvFrameType = CONV_T_AUDIO;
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
    m_aacEncode.finish();
    addEncoded();
    ContainerConv::EndInput();
}

bool CMP4StreamConv::GetBackup(Avpack::SGOutputData& index) {
    AutoLock lock(m_lock);
    // The index of a broken file names a frame that isn't there.
    if (m_output.isBroken() || !writer() || Avpack::SG_GetBackup(writer(), &index) <= 0)
        return false;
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
