#pragma once

#include <cstdint>
#include <span>

#include "media/avsplit/include/avsplit.h"
#include "media/avsplit/io/FileParseContext.h"
#include "media/avsplit/tools/DynamicBuffer.h"
#include "media/common/Adts.h"

namespace Norvale::Avsplit {

// Puts the bytes of one frame together, from parts of a file and from headers that the file keeps
// elsewhere. The next frame takes their place. Results are SP_RESULT codes.
//
// A file analyzer has one for the frames that its parse reports and another, with an accessor of
// its own, for those that callers read back. So neither needs a lock: the front end lets one
// read-back in at a time, by a recursive mutex that the parse never takes, and whoever is told of
// a frame may read back.
class FrameReader {
  public:
    explicit FrameReader(CFileParseContext& file) : m_file(file) {}

    void Clear() { m_bytes.Clear(); }
    int Append(std::span<const uint8_t> bytes);
    // The header that a raw AAC frame of `size` bytes needs outside its container.
    int AppendAdts(const Media::AacConfig& config, int size, uint8_t profile = 1);
    // All of them, or SP_ERROR_FILE_READ. Takes no room for more than the file holds.
    int AppendFromFile(int64_t offset, int size);

    // What was appended; may be changed in place. Good until the next call of the above.
    std::span<uint8_t> Bytes() const {
        return {m_bytes.data(), static_cast<size_t>(m_bytes.size())};
    }
    // The frame is what was appended, and all of it is payload.
    void Describe(SP_FRAME_INFO& frame) const {
        frame.framePointer = frame.streamPointer = m_bytes.data();
        frame.frameLen = frame.streamLen = m_bytes.size();
    }

  private:
    CFileParseContext& m_file;
    CDynamicBuffer m_bytes;
};

}  // namespace Norvale::Avsplit
