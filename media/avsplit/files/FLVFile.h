#pragma once

#include <mutex>
#include <vector>

#include "media/avsplit/framework/FileParseBase.h"
#include "media/avsplit/streams/FlvStream.h"

namespace Norvale::Avsplit {

// FLV files. A frame is made complete again when it is read back; its streamLen is 0 then.
class CFLVFile : public CFileParseBase {
  public:
    CFLVFile() : CFLVFile(std::make_unique<CFlvStream>()) {}

    int OnFrame(SP_FRAME_INFO* frame) override;
    int GetFrameByIndex(const SP_INDEX_INFO* index, SP_FRAME_INFO* frame) override;

  private:
    explicit CFLVFile(std::unique_ptr<CFlvStream> stream)
        : CFileParseBase(nullptr), m_payload(stream->Payload()) {
        m_pAvsplit = std::move(stream);
    }
    struct Change {
        int64_t frameOffset;  // of the first frame that it holds for
        FlvPayload payload;
    };
    FlvPayload PayloadAt(int64_t frameOffset);

    const FlvPayload& m_payload;  // of m_pAvsplit
    std::mutex m_changesLock;
    std::vector<Change> m_changes;     // in the order of the file
    Media::LinkedBuffer m_linkBuffer;  // the frame read back
};

}  // namespace Norvale::Avsplit
