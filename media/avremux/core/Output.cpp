#include "media/avremux/core/Output.h"

#include <algorithm>

namespace Norvale::Avremux {

using Infra::CLfsFile;

void PacketOutput::put(Avpack::SGOutputData& piece) {
    if (m_cbPacket) m_cbPacket(piece.data_pointer, piece.data_size, m_pUser);
}

void ProcOutput::put(Avpack::SGOutputData& piece) {
    m_cbFile(piece.data_pointer, piece.data_size, piece.offset_pos64, piece.offset_type, m_pUser);
}

FileOutput::FileOutput(const std::string& path) {
    const size_t name = path.rfind('/') + 1, dot = path.rfind('.');
    const bool hasExtension = dot != std::string::npos && dot >= name;
    m_saveFile = path.substr(0, hasExtension ? dot : path.size());
    m_extName = path.substr(m_saveFile.size());
    m_fWrite.open(path.c_str(), CLfsFile::modeWrite | CLfsFile::modeCreate);
}

void FileOutput::put(Avpack::SGOutputData& piece) {
    if (!m_fWrite.isOpen()) return;
    const long place =
        m_fWrite.seek(piece.offset_pos64, static_cast<CLfsFile::SeekPosition>(piece.offset_type));
    // Each piece goes to the system at once: what was converted outlives this process.
    if (m_fWrite.write(piece.data_pointer, piece.data_size) == piece.data_size &&
        m_fWrite.handOver()) {
        m_end = std::max(m_end, m_fWrite.getPosition());
        return;
    }
    // The file ends with its last whole piece again, which leaves room for an index.
    m_fWrite.truncate(m_end);
    m_fWrite.seek(place, CLfsFile::begin);
    piece.data_size = 0;
    m_isBroken = true;
}

bool FileOutput::beginNext() {
    m_end = 0;
    const std::string path = m_saveFile + "_" + std::to_string(++m_nFileCount) + m_extName;
    if (!m_fWrite.open(path.c_str(), CLfsFile::modeWrite | CLfsFile::modeCreate)) m_isBroken = true;
    return m_fWrite.isOpen();
}

}  // namespace Norvale::Avremux
