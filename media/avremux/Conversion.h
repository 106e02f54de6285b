#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "media/avremux/Targets.h"
#include "media/avremux/core/EarlySets.h"
#include "media/avremux/core/Lookahead.h"
#include "media/avremux/core/MissingTimes.h"
#include "media/avremux/core/Payload.h"
#include "media/avremux/core/SourceClock.h"
#include "media/avsplit/include/avsplit.h"

namespace Norvale::Avremux {

// One conversion: a parser cuts the source into frames, and a target takes them. The C interface
// and the components are thin callers of these operations; results are SCERR_ codes.
class Conversion {
  public:
    using Ptr = std::unique_ptr<Conversion>;

    // Each makes a conversion, or gives an error and makes none.
    static int Open(SC_TYPE type, pfSCPacketsCallback callback, void* user, Ptr& conversion,
                    int sourceType = SP_STREAM_TYPE_UNKNOWN);
    static int OpenFile(SC_TYPE type, const char* path, uint32_t preHeaderLen, Ptr& conversion);
    static int OpenProc(SC_TYPE type, pFileDataCallback callback, void* user, uint32_t preHeaderLen,
                        Ptr& conversion);

    // As SC_InputData and SC_EndInput say.
    int InputData(const void* data, int length);
    int EndPut();

    // For a callback that ends its own conversion: from now on nothing comes out.
    void Silence() { m_output->close(); }

    bool GetBackup(Avpack::SGOutputData& index) { return m_converter->GetBackup(index); }
    void SetEncryptKey(unsigned type, const void* key, int length);

    // Of MP4 targets; the others have no such settings.
    void SetConvertMode(int64_t mode) { m_converter->SetConvertMode(mode); }
    void SetExceptionCallBack(pExceptionCallback callback, void* user) {
        m_converter->SetExceptionCallBack(callback, user);
    }
    // The files written so far; 0 for other targets.
    int GetFileCount() const { return m_converter->GetFileCount(); }

    // The settings of a source or target that is RTP. Unknown keys, and those of other
    // conversions, have no effect.
    int GetParam(std::string_view key, int64_t& value) const;
    int SetParam(std::string_view key, int64_t value);
    // `length`: the room, and then what the data fills; 0 when the room is too small.
    int GetExtInfo(std::string_view key, void* buffer, uint32_t& length) const {
        return m_converter->GetExtInfo(key, buffer, length);
    }
    int SetExtInfo(std::string_view key, const void* data, uint32_t length) {
        return m_converter->SetExtInfo(key, data, length);
    }

  private:
    struct Destroy {
        void operator()(void* parser) const { SP_Destroy(parser); }
    };
    using Parser = std::unique_ptr<void, Destroy>;

    template <class MakeOutput>
    static int open(SC_TYPE type, Target::Way way, int sourceType, uint32_t preHeaderLen,
                    MakeOutput makeOutput, Ptr& conversion);
    Conversion(Parser parser, std::unique_ptr<IOutput> output, const Target& target,
               uint32_t preHeaderLen);

    void convertFrames();
    void releaseSoundAhead();
    void releaseFrames();
    void convert(SP_FRAME_INFO& frame, const Told& told);
    SGFrameInfo describe(const SP_FRAME_INFO& source, const Told& told);
    uint32_t secondsOf(const SP_TIME& date);
    int writeResult() const { return m_output->isComplete() ? SCERR_NoError : SCERR_FileWrite; }

    const Parser m_parser;
    const std::unique_ptr<IOutput> m_output;
    const std::unique_ptr<IStreamConv> m_converter;
    Payload m_payload;
    EarlySets m_earlySets;
    SourceClock m_clock;
    Lookahead m_lookahead{m_clock,
                          [this](SP_FRAME_INFO& frame, const Told& told) { convert(frame, told); }};
    MissingTimes m_missingTimes{
        [this](SP_FRAME_INFO& frame, const Told& told) { m_lookahead.put(frame, told); }};
    // AVI files begin with up to a second of the sound that belongs to the pictures behind it. It
    // waits for the first one, without which targets leave sound out.
    std::vector<HeldFrame> m_soundAhead;
    size_t m_bytesAhead = 0;
    bool m_hasBegun = false;
    std::optional<Media::PictureRate> m_rate;  // of the last key picture
    SP_TIME m_date{};                          // of the last frame
    uint32_t m_seconds = 0;
    const int64_t m_headPieces;  // of the output: what stands in front of all frames
    bool m_hasInput = false;
    bool m_hasFrames = false;       // whole ones
    bool m_missesKeyFrame = false;  // the last one was left out, as it is encrypted
    bool m_isRtpSource = false;
    bool m_needsEnd = false;  // EndPut is still to complete the output
};

}  // namespace Norvale::Avremux
