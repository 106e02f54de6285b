#include "media/avremux/core/Output.h"

namespace Norvale::Avremux {

using Infra::CLfsFile;

void PacketOutput::put(const Avpack::SGOutputData& piece) {
    if (m_cbPacket) m_cbPacket(piece.data_pointer, piece.data_size, m_pUser);
}

void ProcOutput::put(const Avpack::SGOutputData& piece) {
    m_cbFile(piece.data_pointer, piece.data_size, piece.offset_pos64, piece.offset_type, m_pUser);
}

FileOutput::FileOutput(const std::string& path) {
    const size_t name = path.rfind('/') + 1, dot = path.rfind('.');
    const bool hasExtension = dot != std::string::npos && dot >= name;
    m_saveFile = path.substr(0, hasExtension ? dot : path.size());
    m_extName = path.substr(m_saveFile.size());
    m_fWrite.open(path.c_str(), CLfsFile::modeWrite | CLfsFile::modeCreate);
}

void FileOutput::put(const Avpack::SGOutputData& piece) {
    if (m_isBroken || !m_fWrite.isOpen()) return;
    // Each piece goes to the system at once: what was converted outlives this process.
    m_fWrite.seek(piece.offset_pos64, static_cast<CLfsFile::SeekPosition>(piece.offset_type));
    m_isBroken = m_fWrite.write(piece.data_pointer, piece.data_size) != piece.data_size ||
                 !m_fWrite.handOver();
}

bool FileOutput::beginNext() {
    const std::string path = m_saveFile + "_" + std::to_string(++m_nFileCount) + m_extName;
    if (!m_fWrite.open(path.c_str(), CLfsFile::modeWrite | CLfsFile::modeCreate)) m_isBroken = true;
    return m_fWrite.isOpen();
}

}  // namespace Norvale::Avremux
