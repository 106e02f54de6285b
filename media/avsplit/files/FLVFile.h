#pragma once

#include "media/avsplit/framework/FileParseBase.h"
#include "media/avsplit/streams/FlvStream.h"

namespace Norvale::Avsplit {

// FLV files. A frame is made complete again when it is read back; its streamLen is 0 then.
class CFLVFile : public CFileParseBase {
  public:
    CFLVFile() : CFLVFile(std::make_unique<CFlvStream>()) {}

    int GetFrameByIndex(const SP_INDEX_INFO* index, SP_FRAME_INFO* frame) override;

  private:
    explicit CFLVFile(std::unique_ptr<CFlvStream> stream)
        : CFileParseBase(nullptr), m_payload(stream->Payload()) {
        m_pAvsplit = std::move(stream);
    }
    std::span<uint8_t> Rebuild(const SP_FRAME_INFO& frame, std::span<uint8_t> data);

    const FlvPayload& m_payload;       // of m_pAvsplit
    Media::LinkedBuffer m_linkBuffer;  // the frame read back
};

}  // namespace Norvale::Avsplit
