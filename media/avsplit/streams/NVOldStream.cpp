#include "media/avsplit/streams/NVOldStream.h"

#include "media/avsplit/streams/OldRecorderStream.h"

namespace Norvale::Avsplit {
namespace {

constexpr int kLongestUndecided = 1 << 20;

bool beginsPicture(uint32_t id) {
    return id == kHbVideoId || (id >= 0x1FA && id <= 0x1FD) || id == kNvptVideoId || id == 0x1B0 ||
           id == 0x1B6;
}

// Whether the next block begins here, or the input ends.
bool isBlockEnd(const CLogicData& window, int at) {
    return window.GetIntValue(at) == kOldAudioId || (window.AtEnd() && at == window.Size());
}

}  // namespace

int CNVOldStream::ParseData(CLogicData* window, IFrameCallBack* receiver) {
    if (!window || !receiver) return SP_ERROR_PARAMETER;
    m_receiver = receiver;
    return m_analyzer ? m_analyzer->ParseData(window, this) : ParseBlocks(*window);
}

int CNVOldStream::FlushBuffer(CLogicData* window, IFrameCallBack* receiver) {
    if (!window || !receiver) return SP_ERROR_PARAMETER;
    m_receiver = receiver;
    if (m_analyzer) return m_analyzer->FlushBuffer(window, this);
    window->JoinSaved();
    int result = ParseBlocks(*window);
    window->DropSaved();
    return result;
}

int CNVOldStream::ParseBlocks(CLogicData& window) {
    // Handed out only when no picture follows: its analyzer reads the window from the beginning.
    std::vector<AudioBlock> blocks;
    int at = 0;
    bool isUndecided = false;  // the window doesn't tell the format: to ask once is enough
    while (window.IsParameterValid(at, 4)) {
        const uint32_t id = window.GetIntValue(at);
        if (id == kOldAudioId) {
            AudioBlock& block = blocks.emplace_back(AudioBlock{{}, at});
            if (!BuildBlock(window, at, block.frame)) {
                blocks.pop_back();
                break;
            }
            at += block.frame.frameLen;
        } else if (!isUndecided && beginsPicture(id)) {
            if (ChooseAnalyzer(window)) return m_analyzer->ParseData(&window, this);
            if (window.Size() <= kLongestUndecided && !window.AtEnd()) return window.KeepFrom(0);
            isUndecided = true;
            at += 4;
        } else {
            ++at;
        }
    }
    for (AudioBlock& block : blocks) {
        block.frame.frameSeq = ++m_delivered;
        window.SetKeyPos(block.start + (block.frame.streamPointer - block.frame.framePointer),
                         block.start);
        m_receiver->OnFrame(&block.frame);
    }
    return window.KeepFrom(at);
}

// False until the block is complete. While the form is open, that means in both forms.
bool CNVOldStream::BuildBlock(CLogicData& window, int start, SP_FRAME_INFO& frame) {
    SP_FRAME_INFO found{};
    for (OldAudioHead head : {kShortAudioHead, kLongAudioHead}) {
        if (m_head && *m_head != head) continue;
        SP_FRAME_INFO block{};
        if (!buildOldAudioBlock(window, start, head, block)) {
            if (window.AtEnd()) continue;
            return false;
        }
        block.streamType = head == kShortAudioHead ? SP_STREAM_TYPE_NEW : SP_STREAM_TYPE_HB;
        if (isBlockEnd(window, start + block.frameLen)) {
            m_head = head;
            frame = block;
            return true;
        }
        if (!found.frameLen) found = block;
    }
    if (!found.frameLen) return false;
    frame = found;
    frame.frameLen = 4;  // the identifier
    frame.errorFlags = SP_ERROR_FLAGS_LENGTH;
    return true;
}

bool CNVOldStream::ChooseAnalyzer(CLogicData& window) {
    m_analyzer = m_findAnalyzer(window);
    window.DropSaved();
    if (m_analyzer && m_analyzer->Init() != SP_SUCCESS) m_analyzer.reset();
    return m_analyzer != nullptr;
}

// The analyzer's frames: it numbers the audio blocks from 1 again.
int CNVOldStream::OnFrame(SP_FRAME_INFO* frame) {
    if (frame->frameType == SP_FRAME_TYPE_AUDIO) frame->frameSeq += m_delivered;
    return m_receiver->OnFrame(frame);
}

int CNVOldFile::OnFrame(SP_FRAME_INFO* frame) {
    if (frame->streamType != SP_STREAM_TYPE_HB) return CFileParseBase::OnFrame(frame);
    return StopParse();
}

}  // namespace Norvale::Avsplit
