#include "media/avsplit/framework/FrameReader.h"

namespace Norvale::Avsplit {

int FrameReader::Append(std::span<const uint8_t> bytes) {
    return bytes.empty() ? int{SP_SUCCESS}
                         : m_bytes.AppendBuffer(bytes.data(), static_cast<int>(bytes.size()));
}

int FrameReader::AppendAdts(const Media::AacConfig& config, int size, uint8_t profile) {
    uint8_t header[Media::AdtsHeader::kSize];
    Media::adtsFor(config, static_cast<size_t>(size), profile).write(header);
    return Append(header);
}

int FrameReader::AppendFromFile(int64_t offset, int size) {
    if (!m_file.Holds(offset, size)) return SP_ERROR_FILE_READ;
    uint8_t* room = m_bytes.extend(size);
    if (!room) return SP_ERROR_SYSTEM_OUT_OF_MEMORY;
    return m_file.ReadAt(offset, room, size) == size ? SP_SUCCESS : SP_ERROR_FILE_READ;
}

}  // namespace Norvale::Avsplit
